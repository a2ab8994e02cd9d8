import { promotionOf } from '../../calc/pos-core/cart/cart-data.testing';
import type { Promotion } from '../../calc/pos-core/promotion/promotion-types';
import { SellType, TaxationType } from '../../core/app-constants';
import { ProductType } from '../../core/app-enums';
import { findLineChanges } from '../edit-line/find-line-changes';
import { withTypedDiscount, withTypedPrice } from '../edit-line/typed-price';
import type { SellItem } from './adding/sell-item';
import { rules, sellItem } from './cart-data.testing';
import type { CartLine, ExtraEntry } from './cart-line';
import { type CartChange, changeCart } from './change-cart';
import { type CartRules, emptyCart, type SaleCart } from './sale-cart';
import { withOwnDiscount } from './totals/general-discount';

/*
 * Example sales with totals that were calculated by hand. The tests compare these totals with the totals in the cart
 * and with the totals that the back end stores. The back end has an older and a newer API. The app calculates sales
 * differently for each API, so the tests check both.
 */

export interface CartSequence {
  readonly name: string;
  readonly taxation: TaxationType;
  readonly steps: readonly Step[];
  /** The expected total of the cart after the last step. */
  readonly total: number;
  readonly totals?: Partial<SaleCart['totals']>;
}

/**
 * A change to the cart, or a function that creates the change. A function is needed if the change depends on the
 * current cart, for example on the ID of a line.
 */
export type Step = CartChange | ((cart: SaleCart) => CartChange);

/**
 * Applies all steps of the sequence to an empty cart, and returns the resulting cart. The back end has an older and a
 * newer API, and `isPosReborn` says whether to calculate the cart for the newer one.
 */
export function playSequence({ steps, taxation }: CartSequence, isPosReborn: boolean): SaleCart {
  const context = rulesFor(taxation, isPosReborn);
  return steps.reduce(
    (cart, step) => changeCart(cart, typeof step === 'function' ? step(cart) : step, context).cart,
    emptyCart(),
  );
}

export function rulesFor(taxation: TaxationType, isPosReborn: boolean): CartRules {
  return {
    ...rules,
    isPosReborn,
    priceConfiguration: { sellTaxStatus: taxation, costTaxStatus: taxation },
    taxConfiguration: { sellTaxation: taxation, costTaxation: taxation },
  };
}

/* The products in the example sales, and the IDs of their categories. The tax on all products is 15 %. */

const DRINKS = 7;
const BAKERY = 8;

function product(
  id: number,
  price: number,
  offer?: Promotion,
  fields: Partial<SellItem> = {},
  categoryId = DRINKS,
): SellItem {
  const Product = { id, name: `Product ${id}`, type: ProductType.SIMPLE, categoryId };
  return sellItem(id, price, fields, { promotion: offer, Product });
}

const tea = product(1, 100, undefined, { wholeSalePrice: 80 });
const coffee = product(2, 20);
const pizza = product(3, 100, promotionOf({ id: 1, amount: 25 }));
const cheese: ExtraEntry = { id: 50, name: 'Cheese', price: 4, quantity: 1, extra: {} };
const sale = product(4, 115, promotionOf({ id: 2, discountType: 'fixed', amount: 5 }));
const cookie = product(5, 5);
/** A product with a promotion: customers who buy two juices get a cookie for half its usual price. */
const juice = product(
  6,
  10,
  promotionOf({
    id: 3,
    type: 'conditional',
    amount: 50,
    quantity: 2,
    itemIds: [6],
    y: { quantity: 1, isAll: 0, itemType: 'product', itemIds: [5] },
  }),
);
/** Customers who buy two bottles of water get another bottle free. */
const water = product(
  7,
  10,
  promotionOf({
    id: 4,
    type: 'conditional',
    amount: 100,
    quantity: 2,
    itemIds: [7],
    y: { quantity: 1, isAll: 0, itemType: 'product', itemIds: [7] },
  }),
);
/** A promotion for customers who buy any two drinks: they get another drink free. */
const anyDrink = promotionOf({
  id: 5,
  type: 'conditional',
  amount: 100,
  quantity: 2,
  itemType: 'category',
  itemIds: [DRINKS],
  y: { quantity: 1, isAll: 0, itemType: 'category', itemIds: [DRINKS] },
});

/** A promotion for customers who buy any ten products: they get another product free. */
const anything = promotionOf({
  id: 6,
  type: 'conditional',
  amount: 100,
  quantity: 10,
  isAll: 1,
  y: { quantity: 1, isAll: 1, itemType: 'product', itemIds: [] },
});
const pencil = product(21, 0.5, anything);
const mug = product(22, 20, anything);
const clock = product(23, 60, anything);
const apples = sellItem(24, 8, {}, { promotion: anything, isWeightedScale: true });
const machine = product(25, 3000, promotionOf({ id: 7, discountType: 'fixed', amount: 5 }));
/** Coffee filters with a promotion: customers who buy a pack of filters get a pencil at half price. */
const filters = product(
  26,
  10,
  promotionOf({
    id: 8,
    type: 'conditional',
    amount: 50,
    quantity: 1,
    itemIds: [26],
    y: { quantity: 1, isAll: 0, itemType: 'product', itemIds: [21] },
  }),
);

/** A promotion for customers who buy any two bakery products: they get another bakery product free. */
const baked = promotionOf({
  ...anyDrink,
  id: 9,
  itemIds: [BAKERY],
  y: { quantity: 1, isAll: 0, itemType: 'category', itemIds: [BAKERY] },
});
const cake = product(31, 33, baked, {}, BAKERY);
const pie = product(32, 20, baked, {}, BAKERY);
const muffin = product(33, 11, baked, {}, BAKERY);

/* These functions create the steps of the example sales. */

const add = (item: SellItem, quantity = 1, ...extras: ExtraEntry[]): CartChange => ({
  type: 'add',
  item: { ...item, quantity, extras },
});

function lineOf(cart: SaleCart, { variant }: SellItem): CartLine {
  const line = cart.lines.find((other) => other.variant.id === variant.id);
  if (!line) throw new Error(`The cart has no line with ${variant.name}.`);
  return line;
}

/** Creates a step in which the cashier edits the line of `item` in a dialog. `change` returns the edited line. */
const edit =
  (item: SellItem, change: (line: CartLine) => CartLine): Step =>
  (cart) => {
    const line = withOwnDiscount(lineOf(cart, item));
    return { type: 'edit', line: findLineChanges(change(line), line) };
  };

const discount = (item: SellItem, percent: number): Step =>
  edit(item, (line) => withTypedDiscount(line, percent));

const raise = (item: SellItem, price: number): Step => edit(item, (line) => withTypedPrice(line, price));

const setQuantity = (item: SellItem, quantity: number): Step => edit(item, (line) => ({ ...line, quantity }));

const remove =
  (item: SellItem): Step =>
  (cart) => ({ type: 'delete', cartToken: lineOf(cart, item).cartToken });

const sellAt = (priceMode: SellType): CartChange => ({ type: 'priceMode', priceMode });

const generalDiscount = (type: 'fixed' | 'percentage', amount: number): CartChange => ({
  type: 'generalDiscount',
  discount: { type, amount },
});

const { EXCLUSIVE, INCLUSIVE } = TaxationType;

export const cartSequences: readonly CartSequence[] = [
  // Total: 10 teas at 100, plus 15 % tax.
  {
    name: 'a product that is tapped ten times',
    taxation: EXCLUSIVE,
    steps: Array.from({ length: 10 }, () => add(tea)),
    total: 1150,
  },
  {
    name: 'a product with and without extras',
    taxation: EXCLUSIVE,
    // Total: 2 teas with cheese at 104 and 1 tea at 100, plus 15 % tax.
    steps: [add(tea, 2, cheese), add(tea)],
    total: 354.2,
    totals: { subtotal: 308, tax: 46.2, itemCount: 3 },
  },
  {
    name: 'a line discount stays when more units are added',
    taxation: EXCLUSIVE,
    // Total: 2 teas at 75 (100 less 25 %) and 1 coffee at 20, plus 15 % tax.
    steps: [add(tea), discount(tea, 25), add(coffee), add(tea)],
    total: 195.5,
    totals: { subtotal: 220, discount: 50, tax: 25.5 },
  },
  {
    name: 'a discount on a price that the cashier has raised',
    taxation: EXCLUSIVE,
    // Total: 2 teas at 108 (120 less 10 %), plus 15 % tax.
    steps: [add(tea), raise(tea, 120), discount(tea, 10), add(tea)],
    total: 248.4,
  },
  {
    name: 'a switch to wholesale prices removes typed prices and discounts',
    taxation: EXCLUSIVE,
    // Total: 1 tea at its wholesale price of 80 and 1 coffee at 20, plus 15 % tax. The switch to wholesale prices has
    // removed the typed price and the discount.
    steps: [add(tea), add(coffee), raise(tea, 120), discount(coffee, 10), sellAt(SellType.Wholesale)],
    total: 115,
  },
  {
    name: 'a promotion applies after a switch from wholesale to retail',
    taxation: EXCLUSIVE,
    // Total: 1 pizza at 75 (100 less the promotion of 25 %), plus 15 % tax.
    steps: [sellAt(SellType.Wholesale), add(pizza), sellAt(SellType.Retail)],
    total: 86.25,
    totals: { subtotal: 100, promotions: 25, discount: 0 },
  },
  {
    name: 'a promotion doesn’t apply to extras',
    taxation: EXCLUSIVE,
    // Total: 2 pizzas at 75 (100 less the promotion of 25 %), each with cheese for 4, plus 15 % tax.
    steps: [add(pizza, 2, cheese)],
    total: 181.7,
    totals: { subtotal: 208, promotions: 50, tax: 23.7 },
  },
  {
    name: 'a fixed cart discount together with a promotion',
    taxation: EXCLUSIVE,
    // Total: 1 pizza at 75 (100 less the promotion of 25 %), less the discount of 10, plus 15 % tax.
    steps: [add(pizza), generalDiscount('fixed', 10)],
    total: 74.75,
    totals: { subtotal: 100, promotions: 25, discount: 10, tax: 9.75, discountBase: 75 },
  },
  {
    name: 'a fixed cart discount stays the same when more units are added',
    taxation: EXCLUSIVE,
    // Total: 4 teas at 100, less the discount of 30, plus 15 % tax.
    steps: [add(tea, 3), generalDiscount('fixed', 30), add(tea)],
    total: 425.5,
  },
  {
    name: 'a percentage off the cart doesn’t apply if the line discounts take more off',
    taxation: EXCLUSIVE,
    // Total: 1 tea at 50 (100 less 50 %) and 1 coffee at 20, plus 15 % tax. The discount of 10 % on the whole cart
    // would save less, so it doesn't apply.
    steps: [add(tea), add(coffee), discount(tea, 50), generalDiscount('percentage', 10)],
    total: 80.5,
    totals: { discount: 50 },
  },
  {
    name: 'a percentage off the cart replaces lower line discounts',
    taxation: EXCLUSIVE,
    // Only the larger of the two discounts applies: 10 % off the whole cart saves 12, but 50 % off the coffee saves
    // only 10. Total: 1 tea at 100 and 1 coffee at 20, less 10 %, plus 15 % tax.
    steps: [add(tea), add(coffee), discount(coffee, 50), generalDiscount('percentage', 10)],
    total: 124.2,
  },
  {
    name: 'line discounts apply again when the cart discount is removed',
    taxation: EXCLUSIVE,
    // Total: 1 tea at 100 and 1 coffee at 10 (20 less 50 %), plus 15 % tax.
    steps: [
      add(tea),
      add(coffee),
      discount(coffee, 50),
      generalDiscount('percentage', 10),
      generalDiscount('percentage', 0),
    ],
    total: 126.5,
  },
  {
    name: 'a percentage off the cart stays when a quantity changes',
    taxation: EXCLUSIVE,
    // Total: 2 teas at 100 and 1 coffee at 20, less 10 %, plus 15 % tax.
    steps: [add(tea), add(coffee), generalDiscount('percentage', 10), setQuantity(tea, 2)],
    total: 227.7,
  },
  {
    name: 'a new price on a line removes the cart discount',
    taxation: EXCLUSIVE,
    // Raising a price removes the discount on the whole cart. The total is 1 tea at 110 and 1 coffee at 20, plus 15 %
    // tax.
    steps: [add(tea), add(coffee), generalDiscount('percentage', 10), raise(tea, 110)],
    total: 149.5,
    totals: { discount: 0 },
  },
  {
    name: 'a fixed cart discount is removed if it is higher than the remaining total',
    taxation: EXCLUSIVE,
    // Total: 1 coffee at 20, plus 15 % tax. The discount of 50 is more than the coffee costs, so the discount is
    // removed.
    steps: [add(tea), add(coffee), generalDiscount('fixed', 50), remove(tea)],
    total: 23,
  },
  {
    name: 'the cart discount is removed when the cart becomes empty',
    taxation: EXCLUSIVE,
    steps: [add(tea), generalDiscount('percentage', 50), remove(tea), add(coffee)],
    total: 23,
  },
  {
    name: 'an offer “buy two, get one free”',
    taxation: EXCLUSIVE,
    // Total: 5 bottles at 10, plus 15 % tax. The other 2 bottles are free.
    steps: [add(water, 7)],
    total: 57.5,
    totals: { subtotal: 70, promotions: 20 },
  },
  {
    name: 'an offer doesn’t replace a higher line discount',
    taxation: EXCLUSIVE,
    // Total: 2 juices at 10 and 1 cookie at 2 (5 less 60 %), plus 15 % tax. There is a promotion: customers who buy two
    // juices get a cookie at half the price. But the cashier's discount of 60 % saves more, so the discount stays.
    steps: [add(cookie), discount(cookie, 60), add(juice, 2)],
    total: 25.3,
  },
  {
    name: 'an offer replaces a lower line discount',
    taxation: EXCLUSIVE,
    // The promotion replaces the cashier's discount of 40 %, because it saves more: customers who buy two juices get a
    // cookie at half price. The total is 2 × 10 + 2.50, plus 15 % tax = 25.875, rounded up.
    steps: [add(cookie), discount(cookie, 40), add(juice, 2)],
    total: 25.88,
  },
  {
    name: 'a line discount applies again when the offer no longer does',
    taxation: EXCLUSIVE,
    // The cashier's 40 % discount comes back when the promotion no longer applies. With two juices, the cookie is half
    // price instead of 40 % off. With one juice, it is 40 % off again. Total: 1 juice at 10 and 1 cookie at 3 (5 less
    // 40 %), plus 15 % tax.
    steps: [add(cookie), discount(cookie, 40), add(juice, 2), setQuantity(juice, 1)],
    total: 14.95,
  },
  {
    name: 'a higher line discount stays when another product makes the line qualify for an offer',
    taxation: INCLUSIVE,
    // Total: 10 mugs at 16 (20 less 20 %) and 1 clock at 60. The prices include tax.
    steps: [add(mug, 10), discount(mug, 20), add(clock)],
    total: 220,
  },
  {
    name: 'an offer no longer applies after its products are deleted from the cart',
    taxation: EXCLUSIVE,
    // Total: 1 cookie at its full price of 5, plus 15 % tax. The cookie was only cheaper while the juices were in the
    // cart.
    steps: [add(cookie), add(juice, 2), remove(juice)],
    total: 5.75,
    totals: { promotions: 0 },
  },
  {
    name: 'an offer that makes every third product of a category free',
    taxation: EXCLUSIVE,
    steps: [
      add(product(10, 30, anyDrink)),
      add(product(11, 20, anyDrink), 2),
      add(product(12, 10, anyDrink), 3),
    ],
    // Sorted by price, the drinks cost 30, 20, 20, 10, 10 and 10. Every third drink is free, so the others cost 70.
    // Adding 15 % tax gives the total.
    total: 80.5,
  },
  {
    name: 'an offer never makes a more expensive product free',
    taxation: INCLUSIVE,
    steps: [add(pencil, 10), add(machine)],
    total: 3000,
  },
  {
    name: 'a cake, a pie and a muffin, of which the muffin is free',
    taxation: INCLUSIVE,
    steps: [add(cake), add(pie), add(muffin)],
    total: 53,
  },
  {
    name: 'a cake and two muffins, of which one muffin is free',
    taxation: INCLUSIVE,
    steps: [add(muffin, 2), add(cake)],
    total: 44,
  },
  {
    name: 'three cakes and a muffin, of which one cake is free',
    taxation: INCLUSIVE,
    steps: [add(cake, 3), add(muffin)],
    total: 77,
  },
  {
    name: 'an offer makes only its own products cheaper',
    taxation: INCLUSIVE,
    steps: [add(filters, 2), add(pencil), add(clock)],
    total: 80.25,
  },
  {
    name: 'a product that qualifies for two offers gets the one that saves more',
    taxation: INCLUSIVE,
    // A pencil costs 0.50 and a pack of filters 10. The 11th pencil qualifies for two promotions: "buy 10, get 1 free",
    // and half price with a pack of filters. The free pencil saves the customer more, so the total is 10 pencils and
    // the filters: 5 + 10 = 15.
    steps: [add(pencil, 11), add(filters)],
    total: 15,
  },
  {
    name: 'an offer doesn’t add up pieces and kilograms',
    taxation: INCLUSIVE,
    steps: [add(mug, 9), add(apples, 2.25)],
    total: 198,
  },
  {
    name: 'a product with an extra at prices that include tax',
    taxation: INCLUSIVE,
    steps: [add(product(8, 115), 2, { ...cheese, price: 11.5 })],
    total: 253,
    totals: { subtotal: 220, tax: 33 },
  },
  {
    name: 'a fixed cart discount on prices with tax',
    taxation: INCLUSIVE,
    steps: [add(product(8, 115)), generalDiscount('fixed', 10)],
    total: 105,
    totals: { subtotal: 100, discount: 8.7 },
  },
  {
    name: 'a fixed promotion on a price with tax',
    taxation: INCLUSIVE,
    steps: [add(sale)],
    total: 110,
  },
  {
    name: 'a line discount on a price with tax',
    taxation: INCLUSIVE,
    // Total: 115 less 25 %. The price includes tax.
    steps: [add(product(8, 115)), discount(product(8, 115), 25)],
    total: 86.25,
    totals: { subtotal: 100, discount: 25, tax: 11.25 },
  },
  {
    name: 'the discount is rounded so that all amounts add up to the total',
    taxation: INCLUSIVE,
    // The exact discount is 0.174. If it were rounded to 0.17, the amounts would add up to 3.48 − 0.17 + 0.50 = 3.81,
    // which is more than the total. So the discount is shown as 0.18.
    steps: [add(product(8, 4)), generalDiscount('percentage', 5)],
    total: 3.8,
    totals: { subtotal: 3.48, discount: 0.18, tax: 0.5 },
  },
  {
    name: 'a total slightly below half a halala is rounded down',
    taxation: EXCLUSIVE,
    // Total: 7 products at 135.43913043, plus 15 % tax. This is 1090.28499996 and has to be rounded down.
    steps: [add(product(8, 135.43913043), 7)],
    total: 1090.28,
  },
  {
    name: 'a typed price that the cart stores as a percentage discount',
    taxation: EXCLUSIVE,
    // The cashier types 291.55 as the price. Two products at exactly this price would cost 670.565 with 15 % tax,
    // rounded up to 670.57. But the cart stores the typed price as a discount of 22.998706 % on 378.63. This discount
    // makes the products slightly cheaper, so the total is rounded down.
    steps: [add(product(8, 378.63), 2), edit(product(8, 378.63), (line) => withTypedPrice(line, 291.55))],
    total: 670.56,
    totals: { tax: 87.46 },
  },
];
