import type { TaxTypeConstant } from '../../shared-types/tax-type-constant';

/* Example sales in SAR with totals that were calculated by hand. Tests check that the code gets the same totals. */

export interface ExampleSale {
  readonly title: string;
  /** Whether the prices include tax. */
  readonly taxation: TaxTypeConstant;
  readonly lines: readonly WorkedLine[];
  /**
   * The discount on the whole invoice: a percentage, or an amount of money. If `taxation` is "Inclusive", this amount
   * includes tax.
   */
  readonly discount?: { readonly type: 'percentage' | 'fixed'; readonly amount: number };
  /** The totals after all discounts. */
  readonly expected: { readonly withoutTax: number; readonly tax: number; readonly total: number };
}

export interface WorkedLine {
  readonly quantity: number;
  readonly price: number;
  /** The tax rate in percent. The default is 15. */
  readonly taxRate?: number;
  readonly discountPercentage?: number;
  /** A promotion for this line. `units` says how many units get the promotion. By default, all units get it. */
  readonly promotion?: {
    readonly discountType: 'fixed' | 'percentage' | 'free_product';
    readonly amount: number;
    readonly units?: number;
  };
  /** The extras on one unit, such as cheese on a burger. `quantity` is for one unit, not for the whole line. */
  readonly extras?: readonly { readonly price: number; readonly quantity: number }[];
}

export const exampleSales: readonly ExampleSale[] = [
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
    title: 'products with and without tax',
    taxation: 'Inclusive',
    lines: [
      { quantity: 1, price: 3, taxRate: 0 },
      { quantity: 1, price: 11.5 },
    ],
    expected: { withoutTax: 13, tax: 1.5, total: 14.5 },
  },
  {
    // 1.25 × 8.50 = 10.625, which is rounded up to 10.63.
    title: 'a weighed quantity',
    taxation: 'Inclusive',
    lines: [{ quantity: 1.25, price: 8.5 }],
    expected: { withoutTax: 9.24, tax: 1.39, total: 10.63 },
  },
  {
    // 3 × (20 + 2 × 5) = 90 without tax.
    title: 'extras on every unit',
    taxation: 'Exclusive',
    lines: [{ quantity: 3, price: 20, extras: [{ price: 5, quantity: 2 }] }],
    expected: { withoutTax: 90, tax: 13.5, total: 103.5 },
  },
  {
    // With its discount of 20 %, the product costs 92. The discount doesn't apply to the extra: 3 × 92 + 3 × 11.50 =
    // 310.50.
    title: 'a line with a discount and an extra',
    taxation: 'Inclusive',
    lines: [{ quantity: 3, price: 115, discountPercentage: 20, extras: [{ price: 11.5, quantity: 1 }] }],
    expected: { withoutTax: 270, tax: 40.5, total: 310.5 },
  },
  {
    // The products cost 2 × 100 + 50 = 250 without tax. After the discount of 10 %, 225 is left.
    title: 'an invoice discount of ten percent',
    taxation: 'Exclusive',
    lines: [
      { quantity: 2, price: 100 },
      { quantity: 1, price: 50 },
    ],
    discount: { type: 'percentage', amount: 10 },
    expected: { withoutTax: 225, tax: 33.75, total: 258.75 },
  },
  {
    // The products and extras cost 2 × 115 + 2 × 11.50 = 253 with tax. After the discount of 23, 230 is left.
    title: 'a fixed invoice discount on a product with extras, prices with tax',
    taxation: 'Inclusive',
    lines: [{ quantity: 2, price: 115, extras: [{ price: 11.5, quantity: 1 }] }],
    discount: { type: 'fixed', amount: 23 },
    expected: { withoutTax: 200, tax: 30, total: 230 },
  },
  {
    // The product costs 250 without tax. After the discount of 50, 200 is left.
    title: 'a fixed invoice discount, prices without tax',
    taxation: 'Exclusive',
    lines: [{ quantity: 1, price: 250 }],
    discount: { type: 'fixed', amount: 50 },
    expected: { withoutTax: 200, tax: 30, total: 230 },
  },
  {
    title: 'an invoice discount that is higher than the total',
    taxation: 'Inclusive',
    lines: [{ quantity: 1, price: 20 }],
    discount: { type: 'fixed', amount: 25 },
    expected: { withoutTax: 0, tax: 0, total: 0 },
  },
  {
    // The price of 115 includes tax. The promotion takes 5 off, so the customer pays 110 including tax.
    title: 'a fixed promotion on a price with tax',
    taxation: 'Inclusive',
    lines: [{ quantity: 1, price: 115, promotion: { discountType: 'fixed', amount: 5 } }],
    expected: { withoutTax: 95.65, tax: 14.35, total: 110 },
  },
  {
    // The first product costs 4. The promotion of 10 makes this product free, but the remaining 6 aren't taken off the
    // second product.
    title: 'a fixed promotion that is higher than the price',
    taxation: 'Exclusive',
    lines: [
      { quantity: 2, price: 4, promotion: { discountType: 'fixed', amount: 10 } },
      { quantity: 1, price: 100 },
    ],
    expected: { withoutTax: 100, tax: 15, total: 115 },
  },
  {
    // 11.50 + 11.50 + 0 = 23 with tax.
    title: 'buy 2, get 1 free',
    taxation: 'Inclusive',
    lines: [{ quantity: 3, price: 11.5, promotion: { discountType: 'free_product', amount: 100, units: 1 } }],
    expected: { withoutTax: 20, tax: 3, total: 23 },
  },
  {
    // One unit is half price. Then the invoice discount takes off 10 %: (115 + 115 + 57.50) × 0.9 = 258.75 with tax.
    title: 'a promotion on one of three units, with an invoice discount',
    taxation: 'Inclusive',
    lines: [{ quantity: 3, price: 115, promotion: { discountType: 'percentage', amount: 50, units: 1 } }],
    discount: { type: 'percentage', amount: 10 },
    expected: { withoutTax: 225, tax: 33.75, total: 258.75 },
  },
  {
    // Two products for 90 each after their promotion, one product for 50, and two extras for 10 each cost 250 without
    // tax. After the invoice discount of 25, 225 is left.
    title: 'a promotion, extras and a fixed invoice discount together',
    taxation: 'Exclusive',
    lines: [
      { quantity: 2, price: 100, promotion: { discountType: 'percentage', amount: 10 } },
      { quantity: 1, price: 50, extras: [{ price: 10, quantity: 2 }] },
    ],
    discount: { type: 'fixed', amount: 25 },
    expected: { withoutTax: 225, tax: 33.75, total: 258.75 },
  },
];
