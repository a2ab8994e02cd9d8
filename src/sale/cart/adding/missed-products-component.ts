import { Component, inject, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { closeOutline } from 'ionicons/icons';
import { dropSecondTap } from '../../../components/overlays/drop-second-tap';
import { type MissedProduct, PendingProducts } from './pending-products';

/**
 * Lists the products that couldn't be added to the cart. Other messages disappear after a few seconds, but this list
 * stays, because a cashier who is scanning may not be looking at the screen. The list is below the products, so that
 * the products don't move when the list appears.
 */
@Component({
  selector: 'app-missed-products',
  template: `
    @if (pendingProducts.missedProducts().length > 0) {
      <div role="alert" data-buttons>
        <p>
          <span>{{ 'Not in the cart' | translate }}:</span>
          @for (product of pendingProducts.missedProducts(); track product.name) {
            <button type="button" (click)="chosen.emit(product)">
              @if (product.quantity !== 1) {
                {{ product.quantity }} ×
              }
              <bdi>{{ product.name }}</bdi> {{ product.reason }}
            </button>
          }
        </p>
        <ion-button
          class="icon-button"
          fill="clear"
          color="danger"
          [attr.aria-label]="'Close' | translate"
          (click)="pendingProducts.forgetMissed()"
        >
          <ion-icon slot="icon-only" [icon]="closeIcon" aria-hidden="true" />
        </ion-button>
      </div>
    }
  `,
  styles: `
    div {
      display: flex;
      align-items: start;
      padding-inline-start: var(--till-space-4);
      background: var(--till-danger-soft);
      color: var(--till-danger);
    }
    p {
      display: flex;
      flex: 1;
      flex-wrap: wrap;
      column-gap: var(--till-space-4);
      min-inline-size: 0;
      /* At this height, the last visible line is cut in half, to show that the list can be scrolled. */
      max-block-size: 7rem;
      margin: 0;
      padding-block: var(--till-space-2);
      overflow-y: auto;
      line-height: 1.75;
    }
    bdi {
      font-weight: 600;
      overflow-wrap: anywhere;
      text-decoration: underline;
    }
    button {
      position: relative;
      padding: 0;
      background: none;
      color: inherit;
      font: inherit;
      text-align: start;
    }
    button::after {
      content: '';
      position: absolute;
      inset: calc(-1 * var(--till-space-2));
    }
  `,
  imports: [IonButton, IonIcon, TranslatePipe],
  host: { '(click)': 'dropSecondTap($event)' },
})
export class MissedProductsComponent {
  protected readonly pendingProducts = inject(PendingProducts);
  protected readonly closeIcon = closeOutline;
  /**
   * Ignores the second tap of a double tap. After a tap on a product or on "Close", the next product or a line of the
   * cart appears below the finger, and the second tap would press this product or line.
   */
  protected readonly dropSecondTap = dropSecondTap;

  /** Emits a product that the cashier has tapped, to add it after all. */
  readonly chosen = output<MissedProduct>();
}
