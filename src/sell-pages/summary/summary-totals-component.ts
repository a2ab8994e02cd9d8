import { booleanAttribute, Component, computed, inject, input } from '@angular/core';
import { TotalsComponent } from '../../components/products/totals-component';
import { totalsRows } from '../../components/products/totals-rows';
import { PermissionKey } from '../../core/app-constants';
import { PermissionService } from '../../core/permissions/permission-service';
import { injectText } from '../../core/text/inject-text';
import { SaleCartService } from '../../sale/cart/sale-cart-service';
import { GeneralDiscountComponent } from './general-discount-component';

/** Shows how the total of the cart is calculated. Has a field for a discount on the whole cart. */
@Component({
  selector: 'app-summary-totals',
  template: `
    <app-totals [rows]="rows()" [withoutTotal]="withoutTotal()">
      @if (mayDiscount) {
        <app-general-discount />
      }
    </app-totals>
  `,
  styles: `
    :host {
      display: block;
    }
    app-general-discount {
      padding-block: var(--till-space-1);
    }
  `,
  imports: [GeneralDiscountComponent, TotalsComponent],
})
export class SummaryTotalsComponent {
  private readonly cart = inject(SaleCartService);
  private readonly text = injectText();

  /** Hides the total. Set this if the page already shows the total in another place. */
  readonly withoutTotal = input(false, { transform: booleanAttribute });

  protected readonly mayDiscount = inject(PermissionService).has(PermissionKey.EDIT_PRICE_AND_DISCOUNT);
  protected readonly rows = computed(() => {
    const totals = this.cart.totals();
    const promotions = totals.promotionRows.map(({ promotion, calculatedPromotionAmount: amount }) => ({
      label: promotion,
      amount,
      tone: 'neutral' as const,
    }));
    const rows = totalsRows(totals, this.text, promotions);
    return this.withoutTotal() ? rows.slice(0, -1) : rows;
  });
}
