import { booleanAttribute, Component, computed, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { type CartLineChip, CartLineComponent } from '../../components/products/cart-line-component';
import { VariantType } from '../../core/app-constants';
import { roundAmount } from '../../core/money/money-helpers';
import { PrecisionMath } from '../../core/money/precision-math';
import { injectCounted } from '../../core/text/counted';
import { injectText } from '../../core/text/inject-text';
import type { CartLine } from '../../sale/cart/cart-line';
import {
  getDiscountDeductedPrice,
  getUndiscountedPrice,
} from '../../sale/cart/totals/discount-deducted-price';

@Component({
  selector: 'app-sale-line',
  template: `
    <app-cart-line
      [name]="line().name"
      [picture]="line().image"
      [quantity]="quantity()"
      [price]="line().price"
      [total]="total()"
      [struckTotal]="struckTotal()"
      [chips]="chips()"
      [extras]="extras()"
      [error]="isRefused() ? ('This price isn’t allowed' | translate) : null"
      (chosen)="chosen.emit()"
    />
  `,
  styles: `
    :host {
      display: block;
      inline-size: 100%;
      min-inline-size: 0;
    }
  `,
  imports: [CartLineComponent, TranslatePipe],
})
export class SaleLineComponent {
  private readonly text = injectText();
  private readonly counted = injectCounted();

  readonly line = input.required<CartLine>();
  /**
   * Whether the price of the line isn't allowed, for example because it is below cost. The customer can't pay until the
   * cashier has changed the price.
   */
  readonly isRefused = input(false, { transform: booleanAttribute });
  readonly chosen = output();

  /** The quantity with at most three decimals. A weight that was calculated from a price can have many more. */
  protected readonly quantity = computed(() => Number(this.line().quantity.toFixed(3)));
  protected readonly total = computed(() => getDiscountDeductedPrice(this.line()));
  protected readonly struckTotal = computed(() => {
    const undiscounted = getUndiscountedPrice(this.line());
    return roundAmount(undiscounted) > roundAmount(this.total()) ? undiscounted : null;
  });
  protected readonly chips = computed<CartLineChip[]>(() => {
    const { promotion, variant } = this.line();
    const chips: CartLineChip[] = promotion ? [{ text: promotion }] : [];
    if (variant.type !== VariantType.Package) return chips;
    const items = this.counted(variant.VariantToPackages?.[0]?.rate ?? 0, 'item', 'Items');
    return [{ text: `${items} / ${this.text('Pack')}`, tone: 'neutral' }, ...chips];
  });
  /**
   * The extras of all units in this line together. For three burgers with two slices of cheese each, the result is six
   * slices and their price.
   */
  protected readonly extras = computed(() => {
    const { extras, quantity: units } = this.line();
    return extras.map(({ name, price, quantity }) => {
      const count = PrecisionMath.multiply(quantity, units);
      return { name, quantity: count, amount: PrecisionMath.multiply(price, count) };
    });
  });
}
