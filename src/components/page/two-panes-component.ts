import { NgTemplateOutlet } from '@angular/common';
import { Component, contentChild, input, TemplateRef } from '@angular/core';

/**
 * Divides the space between the header and the footer of a page. On a tablet, the template `beside` is shown next to
 * the content. On a phone, the template isn't created. Each side is laid out like a page, so its `ion-content` scrolls
 * and its `ion-footer` stays in place.
 *
 *     <app-two-panes [isTablet]="isTablet">
 *       <app-goods />
 *       <ng-template #beside><app-cart /></ng-template>
 *     </app-two-panes>
 */
@Component({
  selector: 'app-two-panes',
  template: `
    <div class="pane"><ng-content /></div>
    @if (isTablet()) {
      <aside class="pane beside"><ng-container [ngTemplateOutlet]="beside()" /></aside>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex: 1;
      min-block-size: 0;
    }
    .pane {
      position: relative;
      display: flex;
      flex: 1;
      flex-direction: column;
      min-inline-size: 0;
    }
    .beside {
      flex: 0 0 var(--beside-width, clamp(20rem, 32%, 30rem));
      border-inline-start: 1px solid var(--till-border);
    }
  `,
  imports: [NgTemplateOutlet],
})
export class TwoPanesComponent {
  /** The result of `isTablet()`. The page calls this function once, when the page is created. */
  readonly isTablet = input.required<boolean>();
  protected readonly beside = contentChild.required('beside', { read: TemplateRef });
}
