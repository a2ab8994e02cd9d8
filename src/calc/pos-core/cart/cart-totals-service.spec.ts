/*
 * Checks with worked numbers how prices, taxes, extras, promotions and discounts become the
 * amounts of a cart line and of the whole cart. Carts are built through the cart service, whose
 * methods return the changed cart, so a test has to go on with the returned value. Where a test
 * needs exact promotion details or discounts, it puts them on the lines by hand and calls a single
 * calculation step. The newest line comes first, which decides the order of the expected lists.
 * `toMatchObject` ignores fields that aren't listed, but arrays must have the same length.
 */
import { describe, expect, it } from 'vitest';
import { emptyCart, extraOf, promotionOf, variantOf, vat } from './cart-data.testing';
import type { Cart, CartDiscount, Tax } from './cart-types';
import { sellCartService as carts } from './sell-cart-service';

/**
 * Finds by position, for both a line and an extra of a line. After another product is added,
 * position 0 is the newer line.
 */
const first = { index: 0 };

/**
 * `changes` are applied before the line is added, so that a tax mode passed here already holds
 * when the line is calculated.
 */
function cartOf(price: number, quantity: number, changes: Partial<Cart> = {}): Cart {
  return carts.addSellLineItem(emptyCart(changes), variantOf(price), quantity);
}

/**
 * `quantity` counts the extras on one unit of the line, not on the whole line. The variant must
 * have been created with at least one entry in `extras`.
 */
function withExtra(cart: Cart, quantity: number): Cart {
  return carts.updateLineItemExtraQuantity(cart, first, first, quantity);
}

describe('the amounts of a cart line', () => {
  it('a discount on a cart line lowers the unit price, the tax and the total of this line', () => {
    const cart = carts.updateLineItemDiscount(cartOf(100, 2), 0.1, 'Percentage', first);

    // Each unit costs 100 - 10 = 90, and its tax is 90 × 0.15 = 13.5. For two units, that makes
    // 180 + 27 = 207. Both subtotals ignore the discount.
    expect(cart.lineItems[0]).toMatchObject({
      discounts: [{ type: 'Product', rate: 0.1, unitAmount: 10, total: 20 }],
      priceTaxExclusive: { base: 100, final: 90 },
      priceTaxInclusive: { base: 115, final: 103.5 },
      subtotal: 200,
      subtotalWithTax: 230,
      totalWithoutTax: 180,
      tax: { unitAmount: 13.5, total: 27 },
      totalTax: 27,
      total: 207,
      totalDiscount: 20,
    });
  });

  it('cart lines keep their unrounded amounts, so that rounding errors don’t add up in the total', () => {
    expect(cartOf(9.99, 3).lineItems[0]).toMatchObject({
      subtotal: 29.97,
      subtotalWithTax: 34.4655,
      tax: { unitAmount: 1.4985 },
      totalTax: 4.4955,
    });
  });

  // The simple tax is 100 × 0.05 = 5, and the compound tax is (100 + 5) × 0.1 = 10.5. The
  // calculated tax lines must keep the order in which they were listed, because `sumTaxes` matches
  // them by position.
  it('a compound tax is charged on the price plus the simple taxes, even if it is listed before them', () => {
    const simple = { id: 1, rate: 0.05, type: 'Simple' } as const;
    const compound = { id: 2, rate: 0.1, type: 'Compound' } as const;
    const taxed = (taxLines: Tax['taxLines']) =>
      carts.addSellLineItem(emptyCart(), variantOf(100, 1, { tax: { ...vat, taxLines } })).lineItems[0];

    expect(taxed([compound, simple])).toMatchObject({
      tax: { taxLines: [{ total: 10.5 }, { total: 5 }] },
      totalTax: 15.5,
    });
    // Without `taxLines`, no tax is charged. `priceTaxInclusive` still includes tax, because it is calculated from the
    // overall `rate` of the tax.
    expect(taxed([])).toMatchObject({ totalTax: 0, priceTaxInclusive: { base: 115 } });
  });

  it('the subtotal, the tax and the total of a cart line include its extras', () => {
    const variant = variantOf(20, 1, { extras: [extraOf(5)] });
    const cart = withExtra(carts.addSellLineItem(emptyCart(), variant, 2), 1);

    // The line has two units at 20 + 5, which gives 50 before tax. The amounts of the extra itself
    // are for one unit of the line, so its subtotal is 5 and not 10.
    expect(cart.lineItems[0]).toMatchObject({
      priceTaxExclusive: { extrasTotal: 5 },
      priceTaxInclusive: { extrasTotal: 5.75 },
      subtotal: 50,
      subtotalWithTax: 57.5,
      totalWithoutTax: 50,
      totalTax: 7.5,
      total: 57.5,
      extras: [{ subtotal: 5, subtotalWithTax: 5.75, total: 5.75 }],
    });
  });

  it('a fixed discount on each unit of a cart line can’t be higher than the unit price', () => {
    const cart = carts.updateLineItemDiscount(cartOf(20, 1), 30, 'Fixed', first);
    // The first rate still comes from the typed amount: 30 / 20 = 1.5. Only the capped 20 is
    // stored as the amount, so recalculating the cart gives 20 / 20 = 1.
    expect(cart.lineItems[0]?.discounts[0]).toMatchObject({ unitAmount: 20, rate: 1.5 });

    const again = carts.calculateCart(cart);
    expect(again.lineItems[0]?.discounts[0]).toMatchObject({ unitAmount: 20, rate: 1 });
  });

  it('a promotion that applies to two of three units lowers the price of only those two units', () => {
    // The promotion details are set by hand and passed straight to `calculateLineItems`, because
    // `calculateCart` would choose the promotions again and replace them.
    const { lineItems, discount } = cartOf(50, 3);
    const promotionDetails = [{ ...promotionOf(), type: 'simple' as const, applicableQuantity: 2 }];
    const lines = lineItems.map((line) => ({ ...line, promotionDetails }));

    // Two units cost 40 and one costs 50, which gives 130 before tax. `final` shows the price of a
    // discounted unit, although the third unit is sold at the full price.
    expect(carts.calculateLineItems(lines, discount, 'Retail')[0]).toMatchObject({
      discounts: [{ type: 'Promotion', rate: 0.2, unitAmount: 10, total: 20 }],
      priceTaxExclusive: { final: 40 },
      totalWithoutTax: 130,
      totalTax: 19.5,
      total: 149.5,
    });
    // Promotions don't apply to wholesale prices, so the same lines cost the full 150 × 1.15 =
    // 172.5.
    expect(carts.calculateLineItems(lines, discount, 'Wholesale')[0]).toMatchObject({
      discounts: [],
      total: 172.5,
    });
  });
});

describe('the invoice discount', () => {
  it('the invoice discount lowers the totals of the cart, but not the totals of its lines', () => {
    const cart = carts.updateInvoiceDiscount(cartOf(100, 2), 0.05, 'Percentage');

    // The line records its share of the discount, 5 for each unit, but its total stays 230.
    // `calculateSummaries` takes the 5 % off the summed totals: 230 × 0.95 = 218.5.
    // `taxableAmount` is the amount before the invoice discount, so it remains 200.
    expect(cart).toMatchObject({
      lineItems: [{ total: 230, discounts: [{ type: 'Invoice', unitAmount: 5, total: 10 }] }],
      discount: { rate: 0.05, unitAmount: 10, total: 10 },
      amountSummary: {
        subtotal: 200,
        subtotalWithTax: 230,
        totalWithoutTax: 190,
        totalTax: 28.5,
        total: 218.5,
        totalDiscounts: 10,
      },
      discountSummary: { Invoice: 10, Product: 0, Promotion: 0 },
      taxSummary: [{ total: 28.5, taxableAmount: 200 }],
    });
  });

  // In the first case, the typed 10 includes tax and becomes 10 / 1.15, stored as 8.695652.
  // Because of these six decimals, the total is 220.0000002 instead of 220. In the second case,
  // 29.97 × 0.07 = 2.0979 is kept with all its decimals.
  it.each<[string, Cart, Partial<Cart['amountSummary']>]>([
    [
      'an amount that includes tax',
      carts.updateInvoiceDiscount(cartOf(100, 2, { taxMode: 'Inclusive' }), 10, 'Fixed'),
      { totalWithoutTax: 191.304348, totalTax: 28.6956522, total: 220.0000002, totalDiscounts: 8.695652 },
    ],
    [
      'a percentage',
      carts.updateInvoiceDiscount(cartOf(9.99, 3), 0.07, 'Percentage'),
      { totalWithoutTax: 27.8721, totalTax: 4.180815, total: 32.052915, totalDiscounts: 2.0979 },
    ],
  ])('the cart totals stay unrounded after an invoice discount: %s', (_, cart, amounts) => {
    expect(cart.amountSummary).toMatchObject(amounts);
  });

  it('a fixed invoice discount can’t be higher than the subtotal of the cart', () => {
    const cart = carts.updateInvoiceDiscount(cartOf(100, 2), 500, 'Fixed');
    expect(cart).toMatchObject({
      lineItems: [{ discounts: [{ rate: 2.5, unitAmount: 100, total: 200 }] }],
      discount: { unitAmount: 200, rate: 2.5 },
      amountSummary: { subtotal: 200, total: 0, totalWithoutTax: 0, totalTax: 0 },
    });

    // The cart keeps the capped amount of 200, not the typed 500. With the new product the
    // subtotal is 250, so the rate becomes 200 / 250 = 0.8.
    const later = carts.addSellLineItem(cart, variantOf(50, 2));
    expect(later.discount).toMatchObject({ unitAmount: 200, rate: 0.8 });
  });

  it('a percentage discount that is set on an empty cart applies to products that are added later', () => {
    // A fixed discount is capped at the subtotal, which is 0 here, so nothing is left of it for
    // later products. The rate must be 0 as well, and not the result of dividing by 0.
    const fixed = carts.updateInvoiceDiscount(emptyCart(), 10, 'Fixed');
    expect(fixed.discount).toMatchObject({ unitAmount: 0, rate: 0, total: 0 });

    const percentage = carts.updateInvoiceDiscount(emptyCart(), 0.1, 'Percentage');
    expect(carts.addSellLineItem(percentage, variantOf(100)).amountSummary.total).toBe(103.5);
  });

  it('a fixed invoice discount stays the same amount when an extra is added to the cart', () => {
    const variant = variantOf(20, 1, { extras: [extraOf(5)] });
    const discounted = carts.updateInvoiceDiscount(
      carts.addSellLineItem(emptyCart(), variant, 2),
      10,
      'Fixed',
    );
    const cart = withExtra(discounted, 1);

    // The extra raises the subtotal from 40 to 50, so the rate falls from 0.25 to 10 / 50 = 0.2.
    // The total is 50 × 0.8 × 1.15 = 46.
    expect(cart).toMatchObject({ discount: { rate: 0.2 }, amountSummary: { total: 46, totalDiscounts: 10 } });
    // Calculating a finished cart again must change nothing. Otherwise its amounts would drift
    // with every later update.
    expect(carts.calculateCart(cart)).toEqual(cart);
  });
});

describe('the summaries of a cart', () => {
  it('the tax summary of a cart shows how much of each tax is due after the invoice discount', () => {
    // The overall rate matches the two tax lines: 0.05 + 1.05 × 0.1 = 0.155.
    const tax: Tax = {
      id: 7,
      rate: 0.155,
      taxLines: [
        { id: 1, rate: 0.05, type: 'Simple' },
        { id: 2, rate: 0.1, type: 'Compound' },
      ],
    };
    let cart = carts.addSellLineItem(emptyCart(), variantOf(40, 3));
    cart = carts.addSellLineItem(cart, variantOf(10, 2, { tax }), 3);
    cart = carts.addSellLineItem(cart, variantOf(100, 1, { tax }));
    cart = carts.updateInvoiceDiscount(cart, 0.1, 'Percentage');

    // Tax 7 comes first because its lines were added last. It is charged on 100 + 30 = 130: the
    // simple part is 6.5 and the compound part is 136.5 × 0.1 = 13.65. The invoice discount of 10
    // % lowers them to 5.85 and 12.285.
    expect(cart.taxSummary).toMatchObject([
      { id: 7, total: 18.135, taxableAmount: 130, taxLines: [{ total: 5.85 }, { total: 12.285 }] },
      { id: 1, total: 5.4, taxableAmount: 40 },
    ]);
    expect(cart.amountSummary).toMatchObject({ totalTax: 23.535, total: 176.535 });
  });

  it('if a promotion applies to two cart lines, the promotion summary adds up the discounts of both lines', () => {
    const promotions = [promotionOf({ id: 8, discountType: 'fixed', amount: 5 })];
    let cart = carts.addSellLineItem(emptyCart(), variantOf(20, 2, { promotions }));
    cart = carts.addSellLineItem(cart, variantOf(50, 1, { promotions }));
    // `sumPromotions` gets the full prices back by dividing each discount by its rate: 5 / 0.25 =
    // 20 and 5 / 0.1 = 50. The combined rate is therefore 10 / 70. `unitAmount` isn't added up but
    // taken from the first line.
    expect(cart.promotionSummary).toMatchObject([{ id: 8, total: 10, rate: 0.14285714, unitAmount: 5 }]);

    // For a promotion of 0 %, the summary must show the rate 0, and not `NaN` from dividing 0 by 0.
    const free = [promotionOf({ id: 8, amount: 0 })];
    let freeCart = carts.addSellLineItem(emptyCart(), variantOf(20, 2, { promotions: free }));
    freeCart = carts.addSellLineItem(freeCart, variantOf(50, 1, { promotions: free }));
    expect(freeCart.promotionSummary).toMatchObject([{ total: 0, rate: 0 }]);
  });

  it('the total discount of a cart is the sum of its invoice and promotion discounts, and rounding it is up to the caller', () => {
    const discounts: CartDiscount[] = [
      { name: '', rate: 0.1, amountType: 'Percentage', type: 'Invoice', unitAmount: 0.1, total: 0.1 },
      { name: '', rate: 0.1, amountType: 'Percentage', type: 'Promotion', unitAmount: 0.2, total: 0.2 },
    ];
    const { lineItems, discount } = cartOf(1, 1);
    const lines = lineItems.map((line) => ({ ...line, discounts }));
    // `toBe` compares exactly, so this fails as soon as the sum of 0.1 and 0.2 is rounded.
    // `calculateSummaries` reads the discounts from the lines as they are, which is why they can
    // be set by hand.
    expect(carts.calculateSummaries(lines, discount).amountSummary.totalDiscounts).toBe(0.30000000000000004);
  });
});

describe('promotions', () => {
  // The two units to buy and the discounted unit in `y` come from the same category, so one set
  // takes three units.
  const offer = promotionOf({
    type: 'conditional',
    quantity: 2,
    itemType: 'category',
    itemIds: [9],
    y: { quantity: 1, isAll: 0, itemType: 'category', itemIds: [9] },
  });

  it('a "buy 2, get 20% off the third" promotion lowers the price of the cheapest of three units', () => {
    // The price also serves as the variant ID, which makes the three products different variants.
    const cart = [10, 20, 30].reduce(
      (sum, price) =>
        carts.addSellLineItem(sum, variantOf(price, price, { categoryIds: [9], promotions: [offer] })),
      emptyCart(),
    );

    expect(cart.lineItems.map((line) => line.priceTaxExclusive.base)).toEqual([30, 20, 10]);
    expect(cart.lineItems.map((line) => line.promotionType)).toEqual([undefined, undefined, 'conditional']);
    expect(cart.lineItems).toMatchObject([
      { promotionDetails: [] },
      { promotionDetails: [] },
      { promotionDetails: [{ applicableQuantity: 1 }], totalDiscount: 2 },
    ]);
  });

  it.each([
    { taxMode: 'Inclusive', discountType: 'fixed', total: 110 },
    { taxMode: 'Inclusive', discountType: 'amount', total: 110 },
    { taxMode: 'Exclusive', discountType: 'amount', total: 109.25 },
  ] as const)(
    'a fixed promotion lowers the shown price by its whole amount (tax mode $taxMode, discount type $discountType)',
    (modes) => {
      const promotions = [promotionOf({ discountType: modes.discountType, amount: 5 })];
      const cart = carts.addSellLineItem(
        emptyCart({ taxMode: modes.taxMode }),
        variantOf(100, 1, { promotions }),
      );
      // Prices shown with tax fall from 115 to 110. Without tax, 100 falls to 95, and 95 × 1.15 =
      // 109.25. The comparison allows a tiny difference, because 5 / 1.15 has no exact decimal
      // value.
      expect(cart.amountSummary.total).toBeCloseTo(modes.total, 6);
    },
  );

  it('if a product is on two lines of a cart, its promotion lowers the price of both lines', () => {
    const variant = variantOf(10, 1, { extras: [extraOf(5)], promotions: [promotionOf()] });
    const cart = carts.addSellLineItem(carts.addSellLineItem(emptyCart(), variant, 1), variant, 3);

    // The newer line with three units comes first: 3 × 2 = 6, then 1 × 2 = 2.
    // `applyPromotionsToLineItems` passes the lines through `getUniqueLineItems` before the
    // promotions are chosen, and still both lines must get their discount.
    expect(cart.lineItems.map((line) => line.totalDiscount)).toEqual([6, 2]);
  });
});
