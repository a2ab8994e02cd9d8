import { NgTemplateOutlet } from '@angular/common';
import { Component, contentChild, input, TemplateRef } from '@angular/core';

/**
 * Shows two columns on a tablet. A phone shows only the first column, which contains the goods in this example:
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
  /**
   * Whether to show two columns. The page sets this input only once, so that the layout doesn't change when the device
   * is turned.
   */
  readonly isTablet = input.required<boolean>();
  protected readonly beside = contentChild.required('beside', { read: TemplateRef });
}
