/*
 * Checks editing a cart line from the typed price to the changed cart. The carts are built by
 * replaying changes through `changeCart`, so the expected numbers come from the same path that
 * adds and edits lines. Typed prices are tested on a line alone; the preview, the merging of edits
 * and the stock limits are then tested against whole carts. The last test covers how sold units
 * are spread over batches.
 */
import { describe, expect, it } from 'vitest';
import { DiscountType, SellType, TaxationType, TrackType, VariantType } from '../../core/app-constants';
import { roundAmount } from '../../core/money/money-helpers';
import { stockRow } from '../../products/variant-data.testing';
import type { VariantTrack } from '../../products/variant-types';
import { rules, sellItem } from '../cart/cart-data.testing';
import { type CartChange, changeCart } from '../cart/change-cart';
import { type CartRules, emptyCart, noGeneralDiscount, type SaleCart } from '../cart/sale-cart';
import { withOwnDiscount } from '../cart/totals/general-discount';
import { findLineChanges } from './find-line-changes';
import { findShortStock } from './find-short-stock';
import { previewLine } from './preview-line';
import { getProductBatches } from './product-batches';
import { withTypedDiscount, withTypedPrice } from './typed-price';

/**
 * Starts from an empty retail cart and feeds each result into the next change. Refusals are
 * dropped here, so a refused item only shows up as a line that `lineOf` can't find.
 */
function cartOf(changes: readonly CartChange[], by: CartRules = rules): SaleCart {
  return changes.reduce((cart, change) => changeCart(cart, change, by).cart, emptyCart(SellType.Retail));
}

function lineOf(cart: SaleCart, position = 0) {
  const line = cart.lines[position];
  if (!line) throw new Error('The cart has no such line.');
  return line;
}

describe('the cashier can change the price of a cart line or give a discount on it', () => {
  const line = lineOf(cartOf([{ type: 'add', item: sellItem(1, 80) }]));
  // The starting point for the cases in which a second price is typed over a higher one.
  const raised = withTypedPrice(line, 100);

  // Each expected triple is price, discount percentage and price after discount. A typed price
  // below 80 becomes a discount: 60 gives (80 - 60) / 80 = 25 %. A typed price above 80 replaces
  // the price itself, with no discount.
  it.each([
    ['a price below the original one', withTypedPrice(line, 60), [80, 25, 60]],
    ['a price above the original one', raised, [100, 0, 100]],
    ['the original price after a higher one', withTypedPrice(raised, 80), [80, 0, 80]],
    ['a lower price after a higher one', withTypedPrice(raised, 60), [80, 25, 60]],
    ['a lower price and then nothing', withTypedPrice(withTypedPrice(line, 60), null), [80, 0, 80]],
    ['a higher price and then nothing', withTypedPrice(raised, null), [80, 0, 80]],
    ['a price of 0', withTypedPrice(line, 0), [80, 100, 0]],
    ['a discount on a higher price', withTypedDiscount(raised, 10), [100, 10, 90]],
  ])(
    'the price and the discount of a line are right after the cashier typed %s',
    (_, { mainPrice, price, discountPercentage, priceAfterDiscount }, expected) => {
      expect([price, discountPercentage, priceAfterDiscount]).toEqual(expected);
      // The original price has to survive every edit, because a later lower or empty entry goes
      // back to it: after 100, typing 60 is again 25 % off 80, not 40 % off 100.
      expect(mainPrice).toBe(80);
    },
  );
});

describe.each([
  ['the older API', false],
  ['the newer API', true],
])('with %s, the dialog for editing a cart line shows the same total as the cart', (_, isPosReborn) => {
  it.each([TaxationType.INCLUSIVE, TaxationType.EXCLUSIVE])(
    'the preview of an edited line shows the total that the cart will charge (prices are tax-%s)',
    (sellTaxStatus) => {
      const by = {
        ...rules,
        isPosReborn,
        priceConfiguration: { sellTaxStatus, costTaxStatus: sellTaxStatus },
      };
      const cart = cartOf(
        [
          { type: 'add', item: sellItem(1, 12.25) },
          { type: 'generalDiscount', discount: { type: DiscountType.PERCENTAGE, amount: 10 } },
        ],
        by,
      );
      // Half a unit at 11.99 comes to 5.995, which lies between two cents, so differences in the
      // order of rounding can show up here. Both passes edit the same starting cart.
      for (const quantity of [0.5, 3]) {
        const line = { ...withTypedPrice(lineOf(cart), 11.99), quantity };
        const charged = changeCart(cart, { type: 'edit', line }, by).cart.totals;
        expect(roundAmount(previewLine(cart, line, by).total)).toBe(charged.total);
      }
    },
  );
});

describe('changes to the cart aren’t lost while the dialog for editing a line is open', () => {
  const tea: CartChange = { type: 'add', item: sellItem(1, 80) };
  const discount = { type: DiscountType.PERCENTAGE, amount: 10 };
  const cart = cartOf([tea, tea, { type: 'generalDiscount', discount }]);
  // Serves both as the start of each edit and as the baseline it is compared with, so only what
  // the case itself changes counts as a change. Its quantity is 2, from the two teas.
  const opened = withOwnDiscount(lineOf(cart));

  it.each([
    ['nothing', opened, { quantity: 3, price: 80, generalDiscount: discount }],
    [
      'the price',
      withTypedPrice(opened, 100),
      { quantity: 3, price: 100, generalDiscount: noGeneralDiscount },
    ],
    ['the quantity', { ...opened, quantity: 5 }, { quantity: 5, price: 80, generalDiscount: discount }],
  ])(
    'an edit that changes %s doesn’t undo other changes that were made to the cart in the meantime',
    (_, edited, expected) => {
      // A third tea arrives after the editor opened and before the edit is applied. An untouched
      // quantity therefore ends at 3, while a typed 5 stays 5 and isn't raised to 6.
      const edit: CartChange = { type: 'edit', line: findLineChanges(edited, opened) };
      const more = changeCart(cart, tea, rules).cart;
      const after = changeCart(more, edit, rules).cart;
      const { quantity, price } = lineOf(after);
      expect({ quantity, price, generalDiscount: after.generalDiscount }).toEqual(expected);

      // The tea in this cart is a line of its own, added separately, so the edit finds no line to
      // change. It must then leave the cart as it is, without a refusal.
      const without = cartOf([
        tea,
        { type: 'add', item: sellItem(2, 10) },
        { type: 'generalDiscount', discount },
      ]);
      expect(changeCart(without, edit, rules)).toEqual({ cart: without, refusal: undefined });
    },
  );
});

it('the quantity of a cart line is limited to the stock that other lines of the cart don’t use', () => {
  // A pack takes 4 units, and the batches hold 7 + 3 = 10. Two packs need 8 units and three need
  // 12, so the limit is 2 whole packs.
  const tracked = {
    type: VariantType.Package,
    trackType: TrackType.BATCH,
    VariantToPackages: [{ productVariantId: 9, rate: 4 }],
    ProductVariantToStockLocations: [
      stockRow({ VariantToTracks: [7, 3].map((quantity) => ({ trackNo: `B${quantity}`, quantity })) }),
    ],
  };
  const strict = { ...rules, posSettings: [{ settingName: 'sell.on.quantity.lt.zero', settingValue: '0' }] };
  const cheese = { id: 1, name: 'Cheese', price: 1, quantity: 1, extra: {} };
  const pack = lineOf(cartOf([{ type: 'add', item: sellItem(2, 10, {}, tracked) }]));
  const plain = lineOf(cartOf([{ type: 'add', item: sellItem(1, 10, { quantity: 60 }) }]));
  const other = { ...plain, cartToken: 'other', extras: [cheese] };
  // An extra: each unit of the product comes with 3 colas. There are 100 colas in stock.
  const cola = {
    ...cheese,
    quantity: 3,
    extra: { hasOtherProduct: true, ProductVariant: sellItem(3, 10).variant },
  };
  const withColas = { ...plain, extras: [cola] };

  // The line under test keeps the token of a line in the cart, so its own old quantity isn't
  // counted against it. `undefined` means that the stock is enough.
  const short = (line: typeof pack, quantity: number) =>
    findShortStock({ ...line, quantity }, { lines: [pack, plain, other] }, strict)?.available;
  expect([short(pack, 2), short(pack, 3)]).toEqual([undefined, 2]);
  // The other line holds 60 of the 100 units, which leaves 40. Its cheese has no product behind it
  // and doesn't affect the limit.
  expect([short(plain, 40), short(plain, 41)]).toEqual([undefined, 40]);
  // The colas run out first: 33 units need 99 of them, 34 need 102. The limit is given in units of
  // the sold product, not in colas.
  expect([short(withColas, 33), short(withColas, 34)]).toEqual([undefined, 33]);
});

it('takes the sold units from the oldest batches first', () => {
  const batch = (trackNo: string, quantity: number, issueDate: string): VariantTrack => ({
    trackNo,
    quantity,
    issueDate,
  });
  const batches = [
    batch('C', 2, '2026-03-01'),
    batch('A', 5, '2026-01-01'),
    batch('empty', 0, '2025-01-01'),
    batch('B', 10, '2026-02-01'),
  ];
  const taken = (units: number) =>
    getProductBatches(batches, units).map(({ trackNo, quantity }) => `${trackNo}${quantity}`);
  // Zero units still name the oldest batch that has stock, with quantity 0, and the empty batch is
  // skipped despite its earlier date. Asking for 20 yields just the 17 units that exist.
  expect([0, 5, 7, 20].map(taken)).toEqual([['A0'], ['A5'], ['A5', 'B2'], ['A5', 'B10', 'C2']]);
});
