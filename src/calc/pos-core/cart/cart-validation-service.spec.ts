/*
 * Tests how a calculated cart reports broken shop rules: discounts above the limit, prices below
 * cost and missing stock. Most tests build a cart with `cartOf`, may change it through
 * `sellCartService`, and then read `validationErrors`, so the errors come from the full
 * calculation and not from a direct call of `validateCart`. `lineItemErrors` has one entry per
 * line in cart order, and `{}` stands for a line without errors. The check for sellable variants
 * at the end takes a single variant and needs no cart.
 */
import { describe, expect, it } from 'vitest';
import { emptyCart, extraOf, variantOf } from './cart-data.testing';
import type { Cart, CartPack, CartVariant, ValidationSettings } from './cart-types';
import { cartValidationService } from './cart-validation-service';
import { noChecks } from './new-cart';
import { sellCartService as carts } from './sell-cart-service';

/** Creates a cart with a line for each variant. The number after a variant is its quantity. */
function cartOf(settings: Partial<ValidationSettings>, ...items: [CartVariant, number][]): Cart {
  // New lines go to the front of the cart, so the variants are added from last to first. The line
  // indexes in the tests then match the order of the arguments.
  const cart = items.reduceRight(
    (sum, [variant, quantity]) => carts.addSellLineItem(sum, variant, quantity),
    emptyCart(),
  );
  // The settings are replaced after the lines were added, so the cart must be calculated again
  // before its errors reflect them. `noChecks` switches off the rules that a test doesn't set.
  return carts.calculateCart({ ...cart, validationSettings: { ...noChecks, ...settings } });
}

describe('the discount limit', () => {
  const items: [CartVariant, number][] = [
    [variantOf(100, 1), 1],
    [variantOf(100, 2), 1],
  ];
  const cart = cartOf({ discountLimit: 0.2 }, ...items);
  const tooHigh = { discount: 0.3, discountLimit: 0.2 };

  it('a too high discount is reported for the whole cart if it is on the invoice or the first line, otherwise for its line', () => {
    // A too high invoice discount skips the check of the lines, so both entries stay empty.
    expect(carts.updateInvoiceDiscount(cart, 0.3, 'Percentage').validationErrors).toEqual({
      lineItemErrors: [{}, {}],
      DiscountLimitExceeded: tooHigh,
    });
    expect(carts.updateLineItemDiscount(cart, 0.3, 'Percentage', { index: 0 }).validationErrors).toEqual({
      lineItemErrors: [{ DiscountLimitExceeded: tooHigh }, {}],
      DiscountLimitExceeded: tooHigh,
    });
    // 30 off a price of 100 gives a rate of 0.3, so a fixed amount is compared with the limit like
    // a percentage.
    expect(carts.updateLineItemDiscount(cart, 30, 'Fixed', { index: 1 }).validationErrors).toEqual({
      lineItemErrors: [{}, { DiscountLimitExceeded: tooHigh }],
    });
  });

  it.each([1, NaN])(
    'every discount is allowed if there is no limit or the limit is the full price (limit: %d)',
    (discountLimit) => {
      // A limit of 1 fails `discountLimit < 1` and `NaN` fails `Number.isFinite`, so even 100 %
      // off passes.
      const free = carts.updateInvoiceDiscount(cartOf({ discountLimit }, ...items), 1, 'Percentage');
      expect(free.validationErrors).toEqual({ lineItemErrors: [{}, {}] });
    },
  );
});

it('a cart line has an error if its price after all discounts is lower than the cost of the product', () => {
  const cart = cartOf(
    { allowCostGreaterThanPrice: false },
    [variantOf(100, 1, { cost: 95 }), 1],
    [variantOf(100, 2), 1],
  );
  expect(cart.validationErrors.lineItemErrors).toEqual([{}, {}]);
  // The price falls from 100 to 90, which is below the cost of 95.
  expect(carts.updateInvoiceDiscount(cart, 0.1, 'Percentage').validationErrors.lineItemErrors).toEqual([
    { CostGreaterThanPrice: { cost: 95, price: 90 } },
    {},
  ]);
});

describe('the stock check', () => {
  const stock = (availableQuantity: number, changes: Partial<CartVariant> = {}) =>
    variantOf(10, 1, { availableQuantity, ...changes });
  // The content is variant 1, the same one that `stock` creates, so packed and single units add up
  // to one demand.
  const contained = (id: number, rate: number): CartPack => ({
    id,
    productId: 1,
    variantId: 1,
    availableQuantity: 15,
    name: '',
    rate,
    sku: '',
    type: 'simple',
  });
  // Without `isPartOfOtherProduct`, the stock check would skip this extra.
  const extra = { ...extraOf(5), variantId: 1, isPartOfOtherProduct: true, availableQuantity: 15 };

  // The expected sums are 3 + 4 = 7, 2 × 6 + 5 = 17 and 1 × 2 × 4 + 8 = 16. In the third case, the
  // pack's `id` 30 matches the part's `variantId`, which supplies the factor 2. The check doesn't
  // read `manageStockLevel`, and a gift card counts its single code instead of the 100 in
  // `availableQuantity`.
  it.each<[string, [CartVariant, number][], object[]]>([
    [
      'two lines with the same variant',
      [
        [stock(5, { extras: [extraOf(1)] }), 3],
        [stock(5, { extras: [extraOf(1)] }), 4],
      ],
      [
        { quantity: 7, availableQuantity: 5 },
        { quantity: 7, availableQuantity: 5 },
      ],
    ],
    [
      'units inside packages',
      [
        [variantOf(50, 2, { type: 'package', packs: [contained(30, 6)] }), 2],
        [stock(15), 5],
      ],
      [{}, { quantity: 17, availableQuantity: 15 }],
    ],
    [
      'units inside packages of a composite product',
      [
        [
          variantOf(50, 2, {
            composites: [{ ...contained(40, 2), variantId: 30 }],
            packs: [contained(30, 4)],
          }),
          1,
        ],
        [stock(15), 8],
      ],
      [{}, { quantity: 16, availableQuantity: 15 }],
    ],
    [
      'a variant whose stock is not tracked',
      [[stock(0, { manageStockLevel: false }), 1]],
      [{ quantity: 1, availableQuantity: 0 }],
    ],
    [
      'a gift card with too few unsold codes',
      [[stock(100, { productType: 'ecard', eCards: [{ id: 1, code: 'A' }] }), 2]],
      [{ quantity: 2, availableQuantity: 1 }],
    ],
  ])('a line has an error if the cart needs more units than are in stock (%s)', (_, items, expected) => {
    const { lineItemErrors } = cartOf({ allowInsufficientStock: false }, ...items).validationErrors;
    expect(lineItemErrors.map((errors) => errors.InsufficientStock ?? {})).toEqual(expected);
  });

  it('the stock check multiplies the number of extras per unit by the quantity of the cart line', () => {
    const cart = cartOf(
      { allowInsufficientStock: false },
      [variantOf(50, 2, { extras: [extra] }), 4],
      [stock(15), 5],
    );
    // 4 units with 3 extras each need 12, and the 5 single units bring the sum to 17.
    const withExtras = carts.updateLineItemExtraQuantity(cart, { index: 0 }, { index: 0 }, 3);
    expect(withExtras.validationErrors.lineItemErrors).toEqual([
      {},
      { InsufficientStock: { quantity: 17, availableQuantity: 15 } },
    ]);
  });
});

it.each<[boolean, Partial<CartVariant>]>([
  [true, {}],
  [false, { isSellable: false }],
  [true, { extras: [extraOf(1)] }],
  [
    false,
    { extras: [extraOf(1)], trackDetails: [{ id: 1, trackNo: 'A', availableQuantity: 1, quantity: 0 }] },
  ],
])('a variant with extras can be sold, unless it also has serial numbers: %s for %o', (expected, changes) => {
  expect(cartValidationService.isSellable(variantOf(1, 1, { isSellable: true, ...changes }))).toBe(expected);
});
