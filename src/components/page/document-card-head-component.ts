import { Component, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { printOutline, shareSocialOutline } from 'ionicons/icons';
import { HeaderActionComponent } from './header-action-component';

/**
 * The top of the card for a document such as an invoice, with buttons to print and share the document. The heading is
 * passed as content.
 */
@Component({
  selector: 'app-document-card-head',
  template: `
    <h2 dir="ltr"><ng-content /></h2>
    <app-header-action
      class="print"
      [icon]="icons.print"
      [label]="('Print' | translate) + ' ' + number()"
      [disabled]="isPrinting()"
      (click)="printed.emit()"
    />
    <app-header-action
      class="share"
      [icon]="icons.share"
      [label]="('Share' | translate) + ' ' + number()"
      [disabled]="isSharing()"
      (click)="shared.emit()"
    />
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      margin-inline-end: calc(-1 * var(--till-space-3));
    }
    h2 {
      /* With a large font, the document's number fills the whole line, and the buttons move below it. */
      flex: 1 1 8em;
      min-inline-size: 0;
      margin: 0;
      overflow: hidden;
      font-size: var(--till-text-lg);
      font-weight: 600;
      text-align: start;
      text-overflow: ellipsis;
    }
    :host-context([dir='rtl']) h2 {
      text-align: end;
    }
    /*
     * If the card can be opened, a tap area covers the whole card. Keep these buttons above the tap area, so that the
     * user can tap them.
     */
    app-header-action {
      position: relative;
      z-index: 1;
    }
  `,
  imports: [HeaderActionComponent, TranslatePipe],
})
export class DocumentCardHeadComponent {
  protected readonly icons = { print: printOutline, share: shareSocialOutline };

  /** The number of the document. Screen readers read it together with the name of each button. */
  readonly number = input.required<string>();
  readonly isPrinting = input(false);
  readonly isSharing = input(false);

  readonly printed = output();
  readonly shared = output();
}
