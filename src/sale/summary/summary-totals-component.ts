/*
 * Turns the totals of the cart into labelled rows and hands them to `app-totals` for display. The
 * rows are computed from the cart's `totals` signal, so they follow each change of it. The
 * discount control is placed inside the same element, if the user has the permission for it.
 */
import { booleanAttribute, Component, computed, inject, input } from '@angular/core';
import { type TotalsRow, TotalsComponent } from '../../components/goods/totals-component';
import { CommonService } from '../../core/common-service';
import { injectText } from '../../core/text/inject-text';
import { SaleCartService } from '../cart/sale-cart-service';
import { GeneralDiscountComponent } from './general-discount-component';

/** How the total of the cart comes about, and the discount on all of it. */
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

  /** The total itself stands elsewhere. */
  readonly withoutTotal = input(false, { transform: booleanAttribute });

  /**
   * Read once, when the component is created. The template tests it as a plain value.
   */
  protected readonly mayDiscount = inject(CommonService).checkPermission(
    'pos.sales_screen.edit_price_/_discount',
  );
  protected readonly rows = computed<TotalsRow[]>(() => {
    const { subtotal, discount, promotions, promotionRows, tax, total } = this.cart.totals();
    // The order here is the order of the rows passed on. Each promotion gets its own row between
    // the sum of the promotions and the tax, so two promotions make six rows, or seven with the
    // total.
    const rows: TotalsRow[] = [
      { label: this.text('Subtotal'), note: this.text('Tax Exclusive'), amount: subtotal },
      { label: this.text('Discount'), amount: discount },
      { label: this.text('Promotions'), amount: promotions },
      ...promotionRows.map(({ promotion, calculatedPromotionAmount }) => ({
        label: promotion,
        amount: calculatedPromotionAmount,
        tone: 'neutral' as const,
      })),
      { label: this.text('Tax'), amount: tax },
    ];
    return this.withoutTotal()
      ? rows
      : [...rows, { label: this.text('Total'), note: this.text('Tax Inclusive'), amount: total }];
  });
}
