/*
 * Runs the cart operations on small hand-built carts and compares the returned cart with amounts
 * worked out by hand. Most tests chain calls: each operation takes the cart that the previous one
 * returned, so the order of the calls decides line positions, chosen serial numbers and batch
 * quantities. New lines go to the top of a cart, which is why the product added last is at index
 * 0. The last test freezes its input and compares object identities, to prove that results share
 * nothing with the old cart.
 */
import { describe, expect, it } from 'vitest';
import { emptyCart, extraOf, promotionOf, variantOf } from './cart-data.testing';
import type { Cart, CartVariant, TrackDetail } from './cart-types';
import { noChecks } from './new-cart';
import { returnCartService } from './return-cart-service';
import { sellCartService as carts } from './sell-cart-service';

const first = { index: 0 };

/**
 * Builds track records in the order of the keys, with nothing taken yet. The order matters for
 * batches, because units are taken from the front of the list.
 */
function tracksOf(available: Record<string, number>): TrackDetail[] {
  return Object.entries(available).map(([trackNo, availableQuantity], i) => ({
    id: i + 1,
    trackNo,
    availableQuantity,
    quantity: 0,
  }));
}
const serials: Partial<CartVariant> = { trackType: 'serial', trackDetails: tracksOf({ A: 1, B: 1, C: 1 }) };
const batches: Partial<CartVariant> = { trackType: 'batch', trackDetails: tracksOf({ X: 3, Y: 2, Z: 5 }) };

/**
 * Looks at the first line only and gives its quantities in track order, so [1, 0, 1] for the
 * serial numbers A, B and C means that A and C are chosen.
 */
const takenOf = (cart: Cart) => cart.lineItems[0]?.trackDetails.map(({ quantity }) => quantity);

describe('adding to a cart', () => {
  it('adding a product that is already in the cart raises the quantity of its cart line', () => {
    let cart = carts.addSellLineItem(emptyCart(), variantOf(10, 1), 2);
    cart = carts.addSellLineItem(cart, variantOf(20, 2));
    // Product 2 went on top, so product 1 is now at index 1. Its ID is saved before the next call,
    // to show that the same line grows from 2 to 3 units and keeps its place.
    const id = cart.lineItems[1]?.id;
    cart = carts.addSellLineItem(cart, variantOf(10, 1));

    expect(cart.lineItems).toMatchObject([{ variantId: 2 }, { variantId: 1, id, quantity: 3 }]);
  });

  it('a cart line has the retail or the wholesale price, depending on the price mode of the cart', () => {
    const variant = variantOf(10, 1, { wholesalePrice: 8 });
    const cart = carts.addSellLineItem(emptyCart({ priceMode: 'Wholesale' }), variant);
    const prices = { base: 8, final: 8, retail: 10, wholesale: 8 };
    expect(cart.lineItems[0]?.priceTaxExclusive).toMatchObject(prices);

    // The line stores both list prices, so the switch needs no product data: the base price goes
    // from 8 back to 10, and one unit gives a subtotal of 10.
    const retail = carts.updatePriceMode(cart, 'Retail');
    expect(retail).toMatchObject({ priceMode: 'Retail', amountSummary: { subtotal: 10 } });
  });

  it('a product that offers extras gets a new cart line each time it is added to the cart', () => {
    // The second extra has different values for its ID and its variant ID, so mixing up the two
    // fields would make the test fail.
    const variant = variantOf(10, 1, { extras: [extraOf(5, 7), { ...extraOf(5, 8), variantId: 80 }] });
    const cart = carts.addSellLineItem(carts.addSellLineItem(emptyCart(), variant, 1), variant, 2);

    expect(cart.lineItems.map(({ quantity }) => quantity)).toEqual([2, 1]);
    // The IDs must differ although the product is the same, because a search by ID stops at the
    // first match and `getMergedLineItems` joins lines with equal IDs.
    expect(cart.lineItems[0]?.id).not.toBe(cart.lineItems[1]?.id);
    expect(cart.lineItems[0]?.extras).toMatchObject([
      { id: 7, variantId: 7, quantity: 0 },
      { id: 8, variantId: 80, quantity: 0 },
    ]);
  });

  it('a product that is out of stock can’t be added to the cart if the app tracks its stock', () => {
    const cart = emptyCart({ validationSettings: { ...noChecks, allowInsufficientStock: false } });
    const soldOut = variantOf(10, 1, { availableQuantity: 0 });
    expect(() => carts.addSellLineItem(cart, soldOut)).toThrow(
      expect.objectContaining({ code: 'out-of-stock', message: 'Product out of stock', status: 400 }),
    );
    const untracked = { ...soldOut, manageStockLevel: false };
    expect(carts.addSellLineItem(cart, untracked).lineItems).toHaveLength(1);
  });
});

describe('serial numbers and batches', () => {
  it('a cart line keeps its serial numbers when a unit with another serial number is added', () => {
    let cart = carts.addSellLineItem(emptyCart(), variantOf(10, 1, serials), 1, ['A']);
    expect(takenOf(cart)).toEqual([1, 0, 0]);

    // The variant passed here has no chosen serial numbers. A stays chosen because the merge
    // starts from the tracks of the line in the cart, and the quantity is then the sum 1 + 0 + 1 =
    // 2.
    cart = carts.addSellLineItem(cart, variantOf(10, 1, serials), 1, ['C']);
    expect(takenOf(cart)).toEqual([1, 0, 1]);
    expect(cart.lineItems[0]?.quantity).toBe(2);

    // Unlike adding, this call replaces the choice: A and C are released, and the quantity drops
    // to 1.
    cart = carts.updateSerialNumbersForLineItems(cart, ['B'], first);
    expect(takenOf(cart)).toEqual([0, 1, 0]);
    expect(cart.lineItems[0]?.quantity).toBe(1);

    expect(() => carts.updateSerialNumbersForLineItems(cart, ['B', 'Z'], first)).toThrow(
      expect.objectContaining({ code: 'invalid-serial-number', data: { serial: 'Z' } }),
    );
  });

  it('takes the units of a cart line from the first batch until it is empty, and then from the next batch', () => {
    let cart = carts.addSellLineItem(emptyCart(), variantOf(10, 1, batches), 4);
    expect(takenOf(cart)).toEqual([3, 1, 0]);

    // The split is worked out again for the total of 4 + 3 = 7 units: 3 from X, 2 from Y and the
    // remaining 2 from Z.
    cart = carts.addSellLineItem(cart, variantOf(10, 1, batches), 3);
    expect(takenOf(cart)).toEqual([3, 2, 2]);

    // Only 10 units are in stock. The last batch takes what is left, 12 - 3 - 2 = 7, although it
    // holds 5, so that the batch quantities still add up to the line quantity.
    cart = carts.updateLineItemQuantity(cart, first, 12);
    expect(takenOf(cart)).toEqual([3, 2, 7]);
    expect(cart.lineItems[0]?.quantity).toBe(12);
  });
});

describe('packages in a cart', () => {
  const numbers = Array.from({ length: 12 }, (_, i) => `N${i}`);
  const content = {
    id: 1,
    productId: 2,
    variantId: 2,
    name: '',
    sku: '',
    type: 'child',
    availableQuantity: 12,
  };
  // The rate is the number of units in one pack. `countContent` multiplies the line quantity by it
  // before units are taken from batches.
  const sixPack = variantOf(600, 1, { type: 'package', packs: [{ ...content, rate: 6 }] });

  it('adding a pack with six serial numbers raises the quantity of its cart line by 1, not by 6', () => {
    const variant: CartVariant = {
      ...sixPack,
      trackType: 'serial',
      trackDetails: tracksOf(Object.fromEntries(numbers.map((trackNo) => [trackNo, 1]))),
    };
    let cart = carts.addSellLineItem(emptyCart(), variant, 1, numbers.slice(0, 6));
    cart = carts.addSellLineItem(cart, variant, 1, numbers.slice(6));
    // The subtotal is 2 packs at 600 each. Taking the quantity from the twelve chosen serial
    // numbers would charge for 12 packs.
    expect(cart).toMatchObject({ lineItems: [{ quantity: 2 }], amountSummary: { subtotal: 1200 } });
    expect(takenOf(cart)).toEqual(numbers.map(() => 1));

    expect(carts.updateSerialNumbersForLineItems(cart, ['N0'], first).lineItems[0]?.quantity).toBe(2);
  });

  it('a cart line with one pack of six units takes six units from the batches in stock', () => {
    const variant = { ...sixPack, ...batches };
    let cart = carts.addSellLineItem(emptyCart(), variant);
    expect(takenOf(cart)).toEqual([3, 2, 1]);

    // Two packs need 2 × 6 = 12 units, split into 3, 2 and 7, while the line quantity counts packs
    // and becomes 2.
    cart = carts.addSellLineItem(cart, variant);
    expect(cart.lineItems[0]?.quantity).toBe(2);
    expect(takenOf(cart)).toEqual([3, 2, 7]);

    // Half a pack is 0.5 × 6 = 3 units, which the first batch covers alone.
    expect(takenOf(carts.updateLineItemQuantity(cart, first, 0.5))).toEqual([3, 0, 0]);
  });
});

describe('prices and discounts', () => {
  // The tests below share this cart of two units at 100. That works because operations return a
  // new cart and leave this one as it is.
  const cart = carts.addSellLineItem(emptyCart(), variantOf(100), 2);

  it('if the cashier lowers the price of a cart line, the difference is stored as a discount', () => {
    const dearer = carts.updateLineItemPrice(cart, 120, first);
    expect(dearer.lineItems[0]).toMatchObject({ priceTaxExclusive: { base: 120 }, discounts: [] });

    // 90 is compared with the retail price, still 100, so it counts as a reduction. The rate is
    // based on the raised base price: 1 - 90 / 120 = 0.25.
    const cheaper = carts.updateLineItemPrice(dearer, 90, first);
    expect(cheaper.lineItems[0]).toMatchObject({
      priceTaxExclusive: { base: 120, final: 90 },
      discounts: [{ type: 'Product', rate: 0.25 }],
    });
  });

  it('if the cashier enters a price that includes tax, the cart line stores the price without the tax', () => {
    // The expected values imply a tax rate of 15%: 92 / 1.15 = 80, and 1 - 80 / 100 gives the
    // discount rate 0.2.
    const withTax = carts.updateLineItemPrice({ ...cart, taxMode: 'Inclusive' }, 92, first);
    expect(withTax.lineItems[0]).toMatchObject({
      priceTaxExclusive: { final: 80 },
      discounts: [{ rate: 0.2 }],
    });
  });

  it('a cart can have an invoice discount or line discounts, but not both: the newer one replaces the other', () => {
    const onInvoice = carts.updateInvoiceDiscount(cart, 0.05, 'Percentage');
    // A fixed line discount applies to each unit, so 10 on two units makes 20. A fixed invoice
    // discount, as set further down, counts once and stays 10.
    const onLine = carts.updateLineItemDiscount(onInvoice, 10, 'Fixed', first);
    expect(onLine).toMatchObject({
      discount: { amountType: 'Fixed', rate: 0, unitAmount: 0, total: 0 },
      discountSummary: { Invoice: 0, Product: 20 },
    });

    const again = carts.updateInvoiceDiscount(onLine, 10, 'Fixed');
    expect(again.discountSummary).toEqual({ Invoice: 10, Product: 0, Promotion: 0 });
  });
});

describe('finding a line', () => {
  const cart = carts.addSellLineItem(carts.addSellLineItem(emptyCart(), variantOf(1, 1)), variantOf(2, 2));

  it('finds a cart line by its position, or by its SKU or variant ID if no position is given', () => {
    // The two search keys disagree on purpose: the SKU belongs to index 0, but a valid index wins.
    expect(carts.getLineItemIndex(cart.lineItems, { index: 1, sku: 'sku-2' })).toBe(1);
    expect(carts.getLineItemIndex(cart.lineItems, { sku: 'sku-2' })).toBe(0);
    // One matching key is enough, so the unknown ID doesn't prevent the match by variant ID.
    expect(carts.getLineItemIndex(cart.lineItems, { id: 'none', variantId: 1 })).toBe(1);
  });

  it('removing or changing a cart line that does not exist throws an error', () => {
    // An index outside the list counts as no index. Without another usable key, the search itself
    // is rejected, which is a different error from a line that isn't found.
    for (const search of [{}, { index: 2 }, { index: -1 }, { sku: '' }]) {
      expect(() => carts.removeLineItem(cart, search)).toThrow(
        expect.objectContaining({ code: 'invalid-search-parameters', data: search }),
      );
    }
    // The line is looked up before the quantity is checked, so even a quantity of 0 throws for an
    // unknown SKU.
    expect(() => carts.updateLineItemQuantity(cart, { sku: 'X' }, 0)).toThrow(
      expect.objectContaining({ code: 'not-found-in-cart', status: 400, data: { sku: 'X' } }),
    );
    // This line has no extras, so the call fails before it searches for one, and the error carries
    // the search for the line.
    expect(() => carts.updateLineItemExtraQuantity(cart, first, first, 1)).toThrow(
      expect.objectContaining({ code: 'not-found-in-cart', data: first }),
    );
  });

  it('removes a cart line when its quantity is set to 0', () => {
    expect(carts.updateLineItemQuantity(cart, { sku: 'sku-2' }, 0).lineItems).toMatchObject([
      { sku: 'sku-1' },
    ]);
  });
});

it('resetting a cart removes its lines, but keeps its tax mode and the merchant’s product categories', () => {
  const cart = carts.addSellLineItem(
    emptyCart({ taxMode: 'Inclusive', categories: [{ id: 1 }] }),
    variantOf(1),
  );
  // A reset cart gets a new ID, so the ID is checked separately and then set to the same value on
  // both sides. Comparing the rest with a fresh cart also reveals leftover lines or amounts.
  const { id, ...reset } = carts.resetCart(cart, { note: 'Next' });

  expect(id).not.toBe(cart.id);
  expect({ ...reset, id: '' }).toEqual(
    emptyCart({ id: '', taxMode: 'Inclusive', categories: [{ id: 1 }], note: 'Next' }),
  );
});

// The app may still show the old cart while it creates the new one, so no operation may change the old cart.
it('each cart operation returns a new cart that shares no objects with the old cart', () => {
  const promotions = [
    promotionOf({
      type: 'conditional',
      quantity: 1,
      itemIds: [1],
      y: { quantity: 1, isAll: 1, itemType: 'product', itemIds: [] },
    }),
  ];
  // Writing to a frozen object throws an error in a module, so an operation that changes its input
  // fails right at that write.
  const variant = deepFreeze(variantOf(10, 1, { ...serials, promotions }));
  const other = deepFreeze(variantOf(10, 2, { ...batches, promotions, extras: [extraOf(5)] }));
  let cart = carts.addSellLineItem(emptyCart({ categories: [{ id: 1 }] }), variant, 1, ['A', 'B']);
  // This line ends up at index 0 and has batches and an extra. The line with serial numbers moves
  // to index 1, which is why the serial number update below uses that position.
  cart = carts.addSellLineItem(cart, other, 4);
  cart = deepFreeze(carts.updateInvoiceDiscount(cart, 5, 'Fixed'));
  const parts = partsOf(cart);

  const results = [
    carts.addSellLineItem(cart, variant, 1, ['C']),
    carts.addSellLineItem(cart, other, 1),
    carts.removeLineItem(cart, first),
    carts.updateLineItemQuantity(cart, first, 9),
    carts.updateLineItemExtraQuantity(cart, first, first, 2),
    carts.updateSerialNumbersForLineItems(cart, ['C'], { index: 1 }),
    carts.updateLineItemDiscount(cart, 0.1, 'Percentage', first),
    carts.updateLineItemPrice(cart, 20, first),
    carts.updateInvoiceDiscount(cart, 0.1, 'Percentage'),
    carts.updatePriceMode(cart, 'Wholesale'),
    carts.updateNote(cart, 'Gift'),
    carts.resetCart(cart),
    carts.getLineItem(cart, first),
    carts.getLineItems(cart),
    carts.getSerials(cart, first),
    returnCartService.getMergedLineItems(cart),
  ];
  for (const [operation, result] of results.entries()) {
    // The set compares objects by identity, so equal copies pass and only reused objects are
    // listed. The operation's position in the list is part of the comparison, so that a failure
    // shows which call caused it.
    const shared = [...partsOf(result)].filter((part) => parts.has(part));
    expect({ operation, shared }).toEqual({ operation, shared: [] });
  }
});

/** Returns the given object and all objects and arrays inside it, at any depth. */
function partsOf(record: unknown, parts = new Set<object>()): Set<object> {
  // The null check is needed because `typeof null` is also 'object'. The recursion passes the same
  // set along and expects data without cycles.
  if (typeof record === 'object' && record !== null) {
    parts.add(record);
    Object.values(record).forEach((part) => partsOf(part, parts));
  }
  return parts;
}

function deepFreeze<T>(record: T): T {
  // `Object.freeze` affects only one level, so each nested object is frozen separately. The given
  // record itself is frozen and returned, not a copy.
  partsOf(record).forEach((part) => Object.freeze(part));
  return record;
}
