/*
 * Holds sales as plain data: the prices, discounts and promotions that go in, and the totals that
 * must come out. Nothing is calculated here, so the expected totals don't depend on the code that
 * they are compared with. The first sales show one effect each, and later ones combine several,
 * such as a promotion with extras and an invoice discount. In each sale, `withoutTax` plus `tax`
 * gives exactly `total`.
 */
import type { TaxTypeConstant } from '../../shared-types/tax-type-constant';

/*
 * Sales with totals worked out by hand, in riyals and halalas. Whatever prices a sale, on the till or on
 * the server, has to come to the same ones.
 */

export interface WorkedSale {
  readonly title: string;
  /** Whether the prices include tax. */
  readonly taxation: TaxTypeConstant;
  /**
   * Lines of one sale can have different tax rates, so tax can't be taken from the sum of the
   * prices. In the mixed sale, 3 is free of tax and 11.50 contains 1.50, which gives 13 without
   * tax.
   */
  readonly lines: readonly WorkedLine[];
  /** Off the whole invoice: percent, or money as the prices are. */
  readonly discount?: { readonly type: 'percentage' | 'fixed'; readonly amount: number };
  /** After all discounts. */
  readonly expected: { readonly withoutTax: number; readonly tax: number; readonly total: number };
}

/**
 * One product of a sale, with everything that changes its price before the invoice discount. The
 * amounts of money follow the sale's `taxation`: in an "Inclusive" sale, the prices of extras and
 * a fixed promotion include tax too.
 */
export interface WorkedLine {
  /**
   * Can be a fraction for weighed goods, such as 1.25.
   */
  readonly quantity: number;
  /**
   * The price of one unit, before the discount and promotion of the line and without its extras.
   */
  readonly price: number;
  /** Percent; 15 when missing. */
  readonly taxRate?: number;
  /**
   * Percent off the unit price, but not off the extras. With 20%, 115 becomes 92, so three units
   * with an extra of 11.50 each cost 3 × 92 + 3 × 11.50 = 310.50.
   */
  readonly discountPercentage?: number;
  /** `units` of the line get it, all when missing. */
  readonly promotion?: {
    /**
     * Decides how `amount` is read. "fixed" takes off money, so 5 off 115 leaves 110. "percentage"
     * takes off a share, so 50 off 115 leaves 57.50. The "free_product" example has an amount of
     * 100, and its promoted unit costs 0.
     */
    readonly discountType: 'fixed' | 'percentage' | 'free_product';
    /**
     * Can be higher than the price, but the line then stops at 0. Taking 10 off a pen for 4 must
     * not lower the other line of 100.
     */
    readonly amount: number;
    /**
     * The remaining units keep their full price. With 1 of 3 units at half price, the line is 115
     * + 115 + 57.50 = 287.50.
     */
    readonly units?: number;
  };
  /** For each unit of the line. */
  readonly extras?: readonly { readonly price: number; readonly quantity: number }[];
}

/**
 * Where the invoice discount comes off depends on `taxation`. With tax in the prices, 23 off 253
 * leaves 230, which contains 30 of tax. Without it, 50 off 250 leaves 200, and the tax of 30 is
 * added afterwards. A discount above the total gives 0, not a negative amount. Expected amounts
 * are rounded to 2 decimals: 110 / 1.15 = 95.652 becomes 95.65, and 14.35 remains as tax.
 */
export const workedSales: readonly WorkedSale[] = [
  {
    title: 'prices with tax',
    taxation: 'Inclusive',
    lines: [{ quantity: 2, price: 115 }],
    expected: { withoutTax: 200, tax: 30, total: 230 },
  },
  {
    title: 'prices without tax',
    taxation: 'Exclusive',
    lines: [{ quantity: 2, price: 100 }],
    expected: { withoutTax: 200, tax: 30, total: 230 },
  },
  {
    title: 'goods with and without tax on them',
    taxation: 'Inclusive',
    lines: [
      { quantity: 1, price: 3, taxRate: 0 },
      { quantity: 1, price: 11.5 },
    ],
    expected: { withoutTax: 13, tax: 1.5, total: 14.5 },
  },
  {
    // 1.25 × 8.50 = 10.625, and half a halala counts as one
    title: 'a weighed quantity',
    taxation: 'Inclusive',
    lines: [{ quantity: 1.25, price: 8.5 }],
    expected: { withoutTax: 9.24, tax: 1.39, total: 10.63 },
  },
  {
    // 3 × (20 + 2 × 5)
    title: 'extras on every unit',
    taxation: 'Exclusive',
    lines: [{ quantity: 3, price: 20, extras: [{ price: 5, quantity: 2 }] }],
    expected: { withoutTax: 90, tax: 13.5, total: 103.5 },
  },
  {
    // 3 × 92; the extra of 11.50 has no share in the line's discount
    title: 'a line discount beside an extra',
    taxation: 'Inclusive',
    lines: [{ quantity: 3, price: 115, discountPercentage: 20, extras: [{ price: 11.5, quantity: 1 }] }],
    expected: { withoutTax: 270, tax: 40.5, total: 310.5 },
  },
  {
    // 250 − 25
    title: 'ten percent off the invoice',
    taxation: 'Exclusive',
    lines: [
      { quantity: 2, price: 100 },
      { quantity: 1, price: 50 },
    ],
    discount: { type: 'percentage', amount: 10 },
    expected: { withoutTax: 225, tax: 33.75, total: 258.75 },
  },
  {
    // 2 × 115 + 2 × 11.50 − 23
    title: 'money off an invoice with extras, prices with tax',
    taxation: 'Inclusive',
    lines: [{ quantity: 2, price: 115, extras: [{ price: 11.5, quantity: 1 }] }],
    discount: { type: 'fixed', amount: 23 },
    expected: { withoutTax: 200, tax: 30, total: 230 },
  },
  {
    // 250 − 50
    title: 'money off an invoice, prices without tax',
    taxation: 'Exclusive',
    lines: [{ quantity: 1, price: 250 }],
    discount: { type: 'fixed', amount: 50 },
    expected: { withoutTax: 200, tax: 30, total: 230 },
  },
  {
    title: 'more money off than there is to pay',
    taxation: 'Inclusive',
    lines: [{ quantity: 1, price: 20 }],
    discount: { type: 'fixed', amount: 25 },
    expected: { withoutTax: 0, tax: 0, total: 0 },
  },
  {
    // 115 − 5
    title: 'five riyals off a price with tax',
    taxation: 'Inclusive',
    lines: [{ quantity: 1, price: 115, promotion: { discountType: 'fixed', amount: 5 } }],
    expected: { withoutTax: 95.65, tax: 14.35, total: 110 },
  },
  {
    // the pen is free, not better than free
    title: 'a promotion above the price',
    taxation: 'Exclusive',
    lines: [
      { quantity: 2, price: 4, promotion: { discountType: 'fixed', amount: 10 } },
      { quantity: 1, price: 100 },
    ],
    expected: { withoutTax: 100, tax: 15, total: 115 },
  },
  {
    // 11.50 + 11.50 + 0
    title: 'buy 2, get 1 free',
    taxation: 'Inclusive',
    lines: [{ quantity: 3, price: 11.5, promotion: { discountType: 'free_product', amount: 100, units: 1 } }],
    expected: { withoutTax: 20, tax: 3, total: 23 },
  },
  {
    // (115 + 115 + 57.50) × 0.9
    title: 'one of three units promoted, under an invoice discount',
    taxation: 'Inclusive',
    lines: [{ quantity: 3, price: 115, promotion: { discountType: 'percentage', amount: 50, units: 1 } }],
    discount: { type: 'percentage', amount: 10 },
    expected: { withoutTax: 225, tax: 33.75, total: 258.75 },
  },
  {
    // 2 × 90 + 50 + 20 = 250, less 25
    title: 'promotion, extras and money off together',
    taxation: 'Exclusive',
    lines: [
      { quantity: 2, price: 100, promotion: { discountType: 'percentage', amount: 10 } },
      { quantity: 1, price: 50, extras: [{ price: 10, quantity: 2 }] },
    ],
    discount: { type: 'fixed', amount: 25 },
    expected: { withoutTax: 225, tax: 33.75, total: 258.75 },
  },
];
