/*
 * Shows a notice while the cart is in wholesale mode and renders nothing in any other mode. The
 * component has no state of its own: it derives its visibility from the price mode in
 * `SaleCartService`.
 */
import { Component, computed, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { pricetagsOutline } from 'ionicons/icons';
import { SellType } from '../core/app-constants';
import { SaleCartService } from './cart/sale-cart-service';

/** A strip below the page header that tells the cashier that the cart uses wholesale prices. */
@Component({
  selector: 'app-wholesale-sign',
  template: `
    @if (isWholesale()) {
      <p role="status">
        <ion-icon [icon]="icon" aria-hidden="true" />
        {{ 'Wholesale' | translate }}
      </p>
    }
  `,
  styles: `
    p {
      display: flex;
      align-items: center;
      gap: var(--till-space-3);
      margin: 0;
      padding: var(--till-space-1) var(--till-space-4);
      background: var(--till-accent-soft);
      color: var(--till-accent-strong);
      font-size: var(--till-text-sm);
      font-weight: 600;
    }
    ion-icon {
      font-size: 1.25rem;
    }
  `,
  imports: [IonIcon, TranslatePipe],
})
export class WholesaleSignComponent {
  private readonly cart = inject(SaleCartService);

  /**
   * The template binds the icon's data itself, so the icon doesn't have to be registered under a
   * name first.
   */
  protected readonly icon = pricetagsOutline;
  /**
   * Follows the `priceMode` signal, so the strip comes and goes when the mode changes during a
   * sale.
   */
  readonly isWholesale = computed(() => this.cart.priceMode() === SellType.Wholesale);
}
