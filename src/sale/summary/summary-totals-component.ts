import { booleanAttribute, Component, computed, inject, input } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { type TotalsRow, TotalsComponent } from '../../components/goods/totals-component';
import { CommonService } from '../../core/common-service';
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
  private readonly translate = inject(TranslateService);

  /** The total itself stands elsewhere. */
  readonly withoutTotal = input(false, { transform: booleanAttribute });

  protected readonly mayDiscount = inject(CommonService).checkPermission(
    'pos.sales_screen.edit_price_/_discount',
  );
  protected readonly rows = computed<TotalsRow[]>(() => {
    const text = (key: string) => this.translate.instant(key) as string;
    const { subtotal, discount, promotions, promotionRows, tax, total } = this.cart.totals();
    const rows: TotalsRow[] = [
      { label: text('Subtotal'), note: text('Tax Exclusive'), amount: subtotal },
      { label: text('Discount'), amount: discount },
      { label: text('Promotions'), amount: promotions },
      ...promotionRows.map(({ promotion, calculatedPromotionAmount }) => ({
        label: promotion,
        amount: calculatedPromotionAmount,
        tone: 'neutral' as const,
      })),
      { label: text('Tax'), amount: tax },
    ];
    return this.withoutTotal()
      ? rows
      : [...rows, { label: text('Total'), note: text('Tax Inclusive'), amount: total }];
  });
}
