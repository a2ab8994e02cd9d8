/*
 * Checks that building a cart in one step gives the same cart as adding and changing its lines one
 * at a time through `sellCartService`. Two tests build the same cart both ways and compare
 * everything except the random line IDs and, in one of them, the invoice discount. The others
 * check wholesale prices and an extra that the product doesn't offer.
 */
import { describe, expect, it } from 'vitest';
import { buildSellCart, type SellCartInput } from './build-sell-cart';
import { extraOf, promotionOf, variantOf } from './cart-data.testing';
import type { Cart } from './cart-types';
import { sellCartService } from './sell-cart-service';

/**
 * The fixed ID keeps the compared carts from differing in a random one. Without `promotionGroups`,
 * `buildSellCart` chooses the promotions itself.
 */
const input: SellCartInput = {
  priceMode: 'Retail',
  taxMode: 'Exclusive',
  validationSettings: { allowInsufficientStock: true, allowCostGreaterThanPrice: false, discountLimit: 0.3 },
  id: 'cart-1',
};

/** Removes the line IDs, which are random, so that two carts can be compared. */
function withoutLineIds(cart: Cart): unknown {
  return { ...cart, lineItems: cart.lineItems.map((line) => ({ ...line, id: '' })) };
}

function emptyCartOf({ priceMode, taxMode, validationSettings, id }: SellCartInput): Cart {
  return { ...sellCartService.getNewCart(priceMode, taxMode, [], validationSettings), id: id ?? '' };
}

describe('buildSellCart', () => {
  it('a cart that is built in one step is the same as a cart whose lines were added one by one', () => {
    // Two of the products below are in category 7 and carry this promotion, so its units can come
    // from more than one line.
    const offer = promotionOf({
      type: 'conditional',
      quantity: 2,
      itemType: 'category',
      itemIds: [7],
      y: { quantity: 1, isAll: 0, itemType: 'category', itemIds: [7] },
    });
    // Each track has only 2 units, so the line with 3 units of the batch product needs both
    // batches.
    const track = { availableQuantity: 2, quantity: 0 };
    const tracks = [
      { ...track, id: 1, trackNo: 'A' },
      { ...track, id: 2, trackNo: 'B' },
    ];
    const served = variantOf(20, 1, { extras: [extraOf(5, 501), extraOf(3, 502)] });
    // The typed price of 45 is still below this cost, and the discount rate of 0.35 is above the
    // `discountLimit` of 0.3. So the comparison also covers carts that break the validation
    // settings.
    const raised = variantOf(40, 2, { categoryIds: [7], promotions: [offer], cost: 50 });
    const offered = variantOf(30, 3, { categoryIds: [7], promotions: [offer] });
    const batches = variantOf(9.99, 4, { trackType: 'batch', trackDetails: tracks });
    const serials = variantOf(100, 5, { trackType: 'serial', trackDetails: tracks });

    const built = buildSellCart(input, [
      { variant: served, quantity: 2, extras: [{ id: 502, quantity: 3 }] },
      { variant: raised, quantity: 2, price: 45 },
      { variant: offered, quantity: 2 },
      { variant: batches, quantity: 3, discount: { unitAmount: 1.5 } },
      { variant: serials, quantity: 1, serials: ['B'], discount: { rate: 0.35 } },
    ]);

    // `addSellLineItem` puts a new line at the front, so the products are added in reverse order
    // to end up in the order of `built`.
    let cart = emptyCartOf(input);
    cart = sellCartService.addSellLineItem(cart, serials, 1, ['B']);
    cart = sellCartService.addSellLineItem(cart, batches, 3);
    cart = sellCartService.addSellLineItem(cart, offered, 2);
    cart = sellCartService.addSellLineItem(cart, raised, 2);
    // This must happen before `served` is added, because the raised line is at index 0 only until
    // then.
    cart = sellCartService.updateLineItemPrice(cart, 45, { index: 0 });
    cart = sellCartService.addSellLineItem(cart, served, 2);
    cart = sellCartService.updateLineItemExtraQuantity(cart, { index: 0 }, { id: 502 }, 3);
    // All five lines are in place now, so the batch product is at index 3 and the serial product
    // at index 4.
    cart = sellCartService.updateLineItemDiscount(cart, 1.5, 'Fixed', { index: 3 });
    cart = sellCartService.updateLineItemDiscount(cart, 0.35, 'Percentage', { index: 4 });

    // Without this check, the comparison would also pass if neither way had applied the promotion.
    expect(built.promotionGroups).not.toEqual([]);
    // Don't compare the invoice discounts. They are 0 in both carts, but their `amountType` differs: "Percentage" in
    // `built`, and "Fixed" in `cart`.
    expect(withoutLineIds({ ...built, discount: cart.discount })).toEqual(withoutLineIds(cart));
  });

  it('the cart is the same whether the invoice discount is set before or after the products are added', () => {
    const variants = [variantOf(100, 1), variantOf(9.99, 2, { promotions: [promotionOf()] })];
    const built = buildSellCart(
      { ...input, invoiceDiscount: 0.07 },
      variants.map((variant) => ({ variant, quantity: 3 })),
    );

    let cart = emptyCartOf(input);
    // Reversed for the same reason as above: the line added last comes first in the cart.
    for (const variant of variants.toReversed()) cart = sellCartService.addSellLineItem(cart, variant, 3);
    expect(withoutLineIds(built)).toEqual(
      withoutLineIds(sellCartService.updateInvoiceDiscount(cart, 0.07, 'Percentage')),
    );
  });

  it('a cart with wholesale prices has no promotions', () => {
    const variant = variantOf(10, 1, { wholesalePrice: 8, promotions: [promotionOf()] });
    const lines = [
      { variant, quantity: 1 },
      { variant, quantity: 2, price: 12, discount: { rate: 0.5 } },
    ];
    const finalPrices = ({ lineItems }: Cart): unknown =>
      lineItems.map(({ quantity, priceTaxExclusive }) => [quantity, priceTaxExclusive.final]);

    // The first line takes the wholesale price, 8. In the second, the typed price of 12 replaces
    // it, and the discount of 50 % leaves 6.
    const wholesale = buildSellCart({ ...input, priceMode: 'Wholesale' }, lines);
    expect(finalPrices(wholesale)).toEqual([
      [1, 8],
      [2, 6],
    ]);
    // `flatMap` joins the details of both lines, so a promotion on either line would make this
    // fail.
    expect(wholesale.lineItems.flatMap((line) => line.promotionDetails)).toEqual([]);
  });

  it('a cart can’t be built if a line has an extra that isn’t available for the product', () => {
    const line = { variant: variantOf(10), quantity: 1, extras: [{ id: 9, quantity: 1 }] };
    // `chooseExtras` throws while the lines are being built, before the cart is calculated. The
    // call is wrapped in a function so that `expect` can catch the error.
    expect(() => buildSellCart(input, [line])).toThrow('not found');
  });
});
