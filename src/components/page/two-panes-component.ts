import { NgTemplateOutlet } from '@angular/common';
import { Component, contentChild, input, TemplateRef } from '@angular/core';

/**
 * The area between a page's header and footer. In the example below, a tablet shows the goods and the cart side by
 * side. A phone shows only the goods, and the template `beside` isn't created. Each column can have its own
 * `ion-content`, which scrolls, and its own `ion-footer`, which stays in place.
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
