/*
 * Tests which items the cart accepts, how it merges them into lines and which reason it gives for
 * a refusal. Some tests call `addItem` or `checkItem` directly, while others go through
 * `changeCart`, to see the cart that results from one or more changes. The helpers build items
 * with small stocks and costs, so that each limit can be tested with the last number that is
 * accepted and the first that isn't. Two sets of rules are used: `rules` allows sales beyond the
 * stock or below cost, and `strict` forbids both.
 */
import { describe, expect, it } from 'vitest';
import { promotionOf } from '../../../calc/pos-core/cart/cart-data.testing';
import {
  DiscountType,
  PosSettingKey,
  SETTING_VALUE_OFF,
  TrackType,
  VariantType,
} from '../../../core/app-constants';
import { ProductType } from '../../../core/app-enums';
import { mapOfflineProductVariantToVariant } from '../../../offline/catalogue/variants/product-variant-store-service';
import {
  compositeVariant,
  HERE,
  offlineVariant,
  productVariant,
  stockRow,
} from '../../../products/variant-data.testing';
import { applyPriceConfiguration } from '../../../products/variant-functions';
import type { ProductVariant } from '../../../products/variant-types';
import { extraOptions } from '../../choosers/extra-options';
import { rules, sellItem } from '../cart-data.testing';
import { type CartChange, changeCart } from '../change-cart';
import type { Refusal } from '../checks/refusal';
import { checkItem } from '../checks/sale-checks';
import { emptyCart, type SaleCart } from '../sale-cart';
import { addItem } from './add-item';
import type { SellItem } from './sell-item';
import { serialsOf } from './serial-numbers';

/**
 * Replaces the settings in `rules` with two that are switched off: selling more than the stock,
 * and selling below cost.
 */
const strict = {
  ...rules,
  posSettings: [PosSettingKey.SellOnQuantityLtZero, PosSettingKey.SellOnPriceLtCost].map((settingName) => ({
    settingName,
    settingValue: SETTING_VALUE_OFF,
  })),
};

/**
 * Adds the items one by one under the lenient `rules`. A refusal isn't reported here: the item is
 * just not in the resulting cart.
 */
function cartOf(...items: SellItem[]): SaleCart {
  return items.reduce((cart, item) => changeCart(cart, { type: 'add', item }, rules).cart, emptyCart());
}

/**
 * Creates a cart item for phones with the given serial numbers. To create a pack of phones instead of single phones,
 * pass the constant `pack` as `fields`. Packs and single phones have the same SKU.
 */
function phones(
  serials: string[],
  fields: Partial<ProductVariant> = {},
  quantity = serials.length,
): SellItem {
  // Each serial number needs a quantity above 0, because `addItem` refuses it as not available
  // otherwise.
  const VariantToTracks = serials.map((trackNo) => ({ trackNo, quantity: 1 }));
  const ProductVariantToStockLocations = [stockRow({ VariantToTracks })];
  // `fields` comes last, so `pack` can replace the ID and the type. The product ID stays 9 for
  // packs and single phones, and `addItem` looks for serial numbers already in the cart by product
  // ID.
  const tracked = { trackType: TrackType.SERIAL, productId: 9, ProductVariantToStockLocations, ...fields };
  return sellItem(9, 500, { quantity, sku: 'phone' }, tracked);
}

/**
 * The different ID keeps a pack on its own line, because `addItem` finds the line to merge with by
 * variant ID.
 */
const pack = { id: 10, type: VariantType.Package };

describe('adding an item to the cart', () => {
  it('the cart merges units of the same product into one line, but keeps packs on a separate line', () => {
    const { lines } = cartOf(phones(['A']), phones(['B', 'C'], pack, 1), phones(['D']));
    // The pack comes first because new lines go on top. Phone D then joins the line of phone A,
    // which keeps its place.
    expect(
      lines.map((line) => [line.quantity, serialsOf(line.variant, rules.register).map((s) => s.trackNo)]),
    ).toEqual([
      [1, ['B', 'C']],
      [2, ['A', 'D']],
    ]);
  });

  // With 3 units in stock at a cost of 8, 1 + 2 units are accepted and 2 + 2 are refused. A price
  // of 8 is accepted and 7 is refused.
  const scarce = [stockRow({ quantity: 3, cost: 8 })];
  const soap = (quantity: number, price = 10) =>
    sellItem(3, price, { quantity }, { ProductVariantToStockLocations: scarce });
  const code = { id: 1, code: 'X', isSold: true };
  it.each<[string, SaleCart, SellItem, Refusal['reason'] | 'added']>([
    [
      'refuses a serial number that is already in the cart as part of a pack',
      cartOf(phones(['A'], pack, 1)),
      phones(['A']),
      'serialNotAvailable',
    ],
    ['accepts all units in stock', cartOf(soap(1)), soap(2), 'added'],
    ['refuses more units than are in stock', cartOf(soap(2)), soap(2), 'moreThanAvailable'],
    [
      'refuses more units than are in stock, if some of them are on a line with extras',
      cartOf({ ...soap(2), extras: [{ id: 1, name: 'Gift wrap', price: 1, quantity: 1, extra: {} }] }),
      soap(2),
      'moreThanAvailable',
    ],
    ['refuses a quantity of 0', emptyCart(), soap(0), 'quantityNotPositive'],
    ['refuses a product at a price below its cost', emptyCart(), soap(1, 7), 'belowCost'],
    ['accepts a product at a price equal to its cost', emptyCart(), soap(1, 8), 'added'],
    [
      'refuses a product that only other locations sell',
      emptyCart(),
      sellItem(4, 1, {}, { manageStockLevel: false, ProductVariantToStockLocations: [] }),
      'soldOut',
    ],
    [
      'refuses a digital gift card without unsold codes',
      emptyCart(),
      sellItem(5, 1, { type: ProductType.ECARD }, { Ecards: [code] }),
      'soldOut',
    ],
  ])('adds an item only if its stock, quantity and price allow it: %s', (_, cart, item, expected) => {
    // `addItem` returns either an array of lines or a refusal, and only the refusal has a
    // `reason`.
    const result = addItem(cart, item, strict);
    expect('reason' in result ? result.reason : 'added').toBe(expected);
  });

  it('the stock check adds up all units of a product: single, in packs, in composite products and as extras', () => {
    const stocked = { ProductVariantToStockLocations: [stockRow({ quantity: 25 })] };
    const can = productVariant(20, stocked);
    const content = { packageVariantId: 21, productVariantId: 20, rate: 6 };
    const box = productVariant(21, {
      type: VariantType.Package,
      // The 25 cans in stock fill 4 whole boxes of 6 cans.
      ProductVariantToStockLocations: [stockRow({ quantity: 4 })],
      VariantToPackages: [content],
    });
    // One basket uses 8 cans: a box of 6 and 2 single ones.
    const basket = compositeVariant(22, [
      { productVariantId: 21, rate: 1, ProductVariant: box },
      { productVariantId: 20, rate: 2, ProductVariant: can },
    ]);
    const withCan = { id: 1, name: 'Cola', price: 2, quantity: 1 };
    // The burger's own stock isn't managed, so only the can that comes as an extra can cause a
    // refusal.
    const burger = {
      ...sellItem(23, 10, {}, { manageStockLevel: false }),
      extras: [{ ...withCan, extra: { hasOtherProduct: true, ProductVariant: can } }],
    };
    const sold = (variant: ProductVariant, quantity: number) =>
      sellItem(variant.id, 100, { quantity }, variant);
    // A refused item leaves the cart unchanged, so the next item is checked against the items
    // accepted so far.
    const refusals = (...items: SellItem[]) => {
      let cart = emptyCart();
      return items.map((item) => {
        const changed = changeCart(cart, { type: 'add', item }, strict);
        cart = changed.cart;
        return changed.refusal?.reason;
      });
    };
    const tooMany = 'moreThanAvailable';
    // The 4 boxes use 24 of the 25 cans. Two more cans would make 26, one makes 25, and then the
    // can with the burger is one too many.
    expect(refusals(sold(box, 4), sold(can, 2), sold(can, 1), burger)).toEqual([
      undefined,
      tooMany,
      undefined,
      tooMany,
    ]);
    // Four baskets would need 32 cans, but three need 24. The burger's can is the 25th, so a
    // further single can is refused.
    expect(refusals(sold(basket, 4), sold(basket, 3), burger, sold(can, 1))).toEqual([
      tooMany,
      undefined,
      undefined,
      tooMany,
    ]);
  });

  it('a burger can be sold with extra cheese even if the cheese’s stock hasn’t been loaded yet', () => {
    // The extra names variant 99 as its product but has no `ProductVariant` with stock data. The
    // strict stock check has to accept that.
    const cheese = { id: 7, name: 'Cheese', hasOtherProduct: true, productVariantId: 99 };
    const here = { productVariantId: 1, stockLocationId: HERE };
    const last = { ...here, id: 1, quantity: 1, retailPrice: 10, wholeSalePrice: 10, cost: 0, taxId: 1 };
    const burger = mapOfflineProductVariantToVariant(
      offlineVariant(1, {
        productVariantToStockLocations: [last],
        variantExtraLocations: [{ ...here, extraId: 7, price: 2, extra: cheese }],
      }),
    );
    applyPriceConfiguration(burger, [], {}, HERE);
    const extras = extraOptions(burger, rules.register).map((extra) => ({ ...extra, quantity: 1 }));
    // A refusal has no length, so this expectation also fails if the item is refused.
    expect(addItem(emptyCart(), { ...sellItem(1, 10, {}, burger), extras }, strict)).toHaveLength(1);
  });

  it('checks the stock of a composite product’s parts even if the app doesn’t track the product’s own stock', () => {
    const part = productVariant(3, { name: 'Mug', ProductVariantToStockLocations: scarce });
    const set = compositeVariant(24, [{ productVariantId: 3, rate: 2, ProductVariant: part }]);
    const sets = (quantity: number) => sellItem(24, 100, { quantity }, { ...set, manageStockLevel: false });
    expect(addItem(emptyCart(), sets(1), strict)).toHaveLength(1);
    // Each set contains 2 mugs, and 3 are in stock: one set fits, but two need 4. The refusal
    // names the mug, not the set, and says how many are left.
    expect(addItem(emptyCart(), sets(2), strict)).toEqual({
      reason: 'moreThanAvailable',
      name: 'Mug',
      left: 3,
    });
  });

  it('a digital gift card can’t be added to the cart if all of its codes are sold', () => {
    const Product = { id: 5, name: 'Gift card', type: ProductType.ECARD };
    const Ecards = [code, { id: 2, code: 'Y', isSold: false }];
    const cards = sellItem(5, 50, { type: ProductType.ECARD }, { Product, Ecards, manageStockLevel: false });
    // Only code Y is unsold, so the second card is refused, even under the lenient `rules` and
    // without stock management. The line keeps its quantity of 1.
    const { lines } = cartOf(cards, cards);
    expect(lines.map(({ quantity }) => quantity)).toEqual([1]);
  });

  it('the cart accepts products that are out of stock or priced below cost, unless a setting forbids this', () => {
    // Breaks both limits at once: 9 units with 3 in stock, at a price of 1 with a cost of 8.
    expect(cartOf(soap(9, 1)).lines).toHaveLength(1);
    const gone = sellItem(6, 1, {}, { ProductVariantToStockLocations: [stockRow({ quantity: 0 })] });
    expect([checkItem(gone, rules, false), checkItem(gone, strict, false)?.reason]).toEqual([
      undefined,
      'outOfStock',
    ]);
    // This refusal doesn't depend on the two settings: a composite product with serial numbers is
    // refused under the lenient `rules` too.
    const phoneSet = sellItem(7, 1, {}, { type: VariantType.Composite, trackType: TrackType.SERIAL });
    expect(checkItem(phoneSet, rules, false)?.reason).toBe('notSupported');
  });
});

it('if sales below cost are forbidden, the cart refuses a product that a promotion would take below cost', () => {
  const ids = [1];
  const promotion = promotionOf({
    type: 'conditional',
    amount: 50,
    quantity: 2,
    itemIds: ids,
    y: { quantity: 1, isAll: 0, itemType: 'product', itemIds: ids },
  });
  // With 9 units in stock, the third unit can't be refused for lack of stock, so the promotion is
  // the only reason left.
  const stock = [stockRow({ quantity: 9, cost: 8 })];
  const item = sellItem(1, 10, { quantity: 2 }, { promotion, ProductVariantToStockLocations: stock });
  const { cart } = changeCart(emptyCart(), { type: 'add', item }, strict);
  const [line] = cart.lines;
  if (!line) throw new Error('The first two units were not added to the cart.');

  // Includes the cart from before the change, because a refused change must leave it as it was.
  const refused = { cart, refusal: { reason: 'belowCostAfterPromotion', cost: 8 } };
  const more: CartChange = { type: 'add', item: { ...item, quantity: 1 } };
  expect(changeCart(cart, more, strict)).toMatchObject(refused);
  // Raising the quantity on the line itself also leads to 3 units, so it has to be refused like
  // adding a third one.
  const edit: CartChange = { type: 'edit', line: { ...line, quantity: 3 } };
  expect(changeCart(cart, edit, strict)).toMatchObject(refused);
});

it('a discount on the whole cart must not take a price below cost, except with the newer API, which accepts such prices', () => {
  const item = sellItem(1, 10, {}, { ProductVariantToStockLocations: [stockRow({ cost: 8 })] });
  const refusedAt = (amount: number, isPosReborn = false) => {
    const rulesNow = { ...strict, isPosReborn };
    const { cart } = changeCart(emptyCart(), { type: 'add', item }, rulesNow);
    const discount = { type: DiscountType.PERCENTAGE, amount };
    // The discount itself isn't refused. The lines that it takes below cost are listed in the
    // totals instead.
    const { refusedLines } = changeCart(cart, { type: 'generalDiscount', discount }, rulesNow).cart.totals;
    return refusedLines.map(({ refusal }) => refusal.reason);
  };
  // At a price of 10 and a cost of 8, a discount of 20% gives exactly 8, which is accepted, and
  // 21% gives 7.90, which is below cost.
  expect([refusedAt(20), refusedAt(21), refusedAt(21, true)]).toEqual([[], ['belowCost'], []]);
});
