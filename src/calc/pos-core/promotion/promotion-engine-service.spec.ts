/*
 * Checks which units of a cart get a discount, and which units count as bought for it. `offer`
 * builds conditional promotions, and `run` sends short line descriptions through
 * `promotionService` and then the engine, reducing the result to plain objects keyed by line ID. A
 * table of carts is compared with these objects. The last test calls the engine directly, because
 * it needs the unreduced groups for the methods that count units per line.
 */
import { describe, expect, it } from 'vitest';
import { promotionOf } from '../cart/cart-data.testing';
import { promotionEngineService as engine } from './promotion-engine-service';
import { promotionService } from './promotion-service';
import type { LineItemQuantity, Promotion, PromotionLineItem, PromotionYSide } from './promotion-types';

/** A cart line for a test. By default, its line ID and its variant ID are its position in the list, starting from 0. */
type Line = Pick<PromotionLineItem, 'quantity' | 'price'> & Partial<PromotionLineItem>;

/**
 * Creates a promotion "buy x units, get a discount on y units". `ySide` names the variants or categories that get the
 * discount.
 */
function offer(
  x: number,
  y: number,
  ySide: Partial<PromotionYSide>,
  changes: Partial<Promotion> = {},
): Promotion {
  // `ySide` comes last so that it replaces the defaults. With the default empty `itemIds`, no line
  // would qualify, so each offer has to name its variants or categories.
  const side = { quantity: y, isAll: 0, itemType: 'product', itemIds: [], ...ySide } as const;
  return promotionOf({ type: 'conditional', quantity: x, y: side, ...changes });
}

/**
 * An empty list becomes `{}`, which is how a group without discounted units appears in the
 * expected values.
 */
const unitsByLine = (entries: readonly LineItemQuantity[]): Record<number, number> =>
  Object.fromEntries(entries.map(({ lineItemId, quantity }) => [lineItemId, quantity]));

/**
 * Applies the promotions to the lines. In the result, `applied` has the number of discounted units of each line.
 * `groups` has one entry for each "buy x, get y" that was granted: the x units at the full price, and the y units with
 * the discount.
 */
function run(lines: readonly Line[]) {
  // The spread makes a new object for each line. The engine subtracts used units from the lines it
  // receives, so without the copies it would change the quantities in the table.
  const lineItems = lines.map((line, i) => ({ lineItemId: i, variantId: i, categoryIds: [], ...line }));
  const result = engine.applyPromotionsToLineItems(promotionService.getUniqueLineItems(lineItems));
  return {
    applied: Object.fromEntries(
      result.lineItemPromotions.map(({ lineItem, promotionDetails }) => [
        lineItem.lineItemId,
        promotionDetails.applicableQuantity,
      ]),
    ),
    groups: result.promotionGroups.map((group) => [
      unitsByLine(group.xLineItemQuantities),
      unitsByLine(group.yLineItemQuantities),
    ]),
  };
}

// The cases can share these promotions because the engine subtracts units from lines, not from
// promotions, and creates a new `LineItemFinder`, with its cache by promotion ID, on each call.
describe('PromotionEngineService', () => {
  // Variant 0 is the first line by default, so this line both earns and receives the discount. Of
  // 7 units, two full blocks of 3 give 2 discounted units, and the seventh costs the full price.
  const own = offer(2, 1, { itemIds: [0] });
  const category = { itemType: 'category', itemIds: [9] } as const;
  // The first `category` says what gets the discount. The second sets the same fields on the
  // promotion itself, but the engine searches only with those in `y`.
  const shared = offer(2, 1, category, category);
  const inCategory = { categoryIds: [9], promotion: shared };
  const halfOffSecond = offer(1, 1, { itemIds: [1] }, { amount: 50 });
  // The amount decides whether the simple promotion survives. Against `halfOffSecond` on 3 units
  // at 20, which saves 30, 10 percent saves only 6 and is replaced, while 60 percent saves 36 and
  // stays.
  const simple = (amount: number): Promotion => promotionOf({ id: 2, amount });

  it.each<[string, Line[], ReturnType<typeof run>]>([
    ['none if no line has a promotion', [{ quantity: 3, price: 10 }], { applied: {}, groups: [] }],
    [
      'one of three units with "buy 2, get 1"',
      [{ quantity: 3, price: 10, promotion: own }],
      { applied: { 0: 1 }, groups: [[{ 0: 2 }, { 0: 1 }]] },
    ],
    [
      'one of five units with "buy 2, get 1"',
      [{ quantity: 5, price: 10, promotion: own }],
      { applied: { 0: 1 }, groups: [[{ 0: 2 }, { 0: 1 }]] },
    ],
    [
      'two of seven units with "buy 2, get 1"',
      [{ quantity: 7, price: 10, promotion: own }],
      {
        applied: { 0: 2 },
        groups: [
          [{ 0: 2 }, { 0: 1 }],
          [{ 0: 2 }, { 0: 1 }],
        ],
      },
    ],
    [
      'three of seven units with "buy 2, get 1", if the cheapest unit is on another line',
      [
        { quantity: 6, price: 10, categoryIds: [9], promotion: offer(2, 1, category) },
        { quantity: 1, price: 4, categoryIds: [9] },
      ],
      {
        applied: { 1: 1, 0: 2 },
        groups: [
          [{ 0: 2 }, { 1: 1 }],
          [{ 0: 2 }, { 0: 1 }],
          [{ 0: 1 }, {}],
        ],
      },
    ],
    [
      'the six cheapest units with "buy 2, get 3", if four units are bought',
      [
        { quantity: 4, price: 10, promotion: offer(2, 3, { itemIds: [1, 2] }) },
        { quantity: 3, price: 7 },
        { quantity: 6, price: 5 },
      ],
      {
        applied: { 2: 6 },
        groups: [
          [{ 0: 2 }, { 2: 3 }],
          [{ 0: 2 }, { 2: 3 }],
        ],
      },
    ],
    [
      'only 2 of 2.5 kg with "buy 2, get 1", if four units are bought',
      [
        { quantity: 4, price: 10, promotion: offer(2, 1, { itemIds: [1, 2] }) },
        { quantity: 0.5, price: 4 },
        { quantity: 2, price: 5 },
      ],
      {
        applied: { 1: 0.5, 2: 1.5 },
        groups: [
          [{ 0: 2 }, { 1: 0.5, 2: 0.5 }],
          [{ 0: 2 }, { 2: 1 }],
        ],
      },
    ],
    [
      'the cheapest units of a category, not the most expensive ones',
      [
        { quantity: 1, price: 30, ...inCategory },
        { quantity: 2, price: 20, ...inCategory },
        { quantity: 3, price: 10, ...inCategory },
      ],
      {
        applied: { 0: 2 },
        groups: [
          [{ 0: 1, 1: 1 }, { 2: 1 }],
          [{ 1: 1, 2: 1 }, { 2: 1 }],
        ],
      },
    ],
    [
      'a conditional promotion replaces a simple one that takes off less',
      [
        { quantity: 4, price: 10, promotion: halfOffSecond },
        { quantity: 3, price: 20, promotion: simple(10) },
      ],
      {
        applied: { 1: 3 },
        groups: [
          [{ 0: 1 }, { 1: 1 }],
          [{ 0: 1 }, { 1: 1 }],
          [{ 0: 1 }, { 1: 1 }],
        ],
      },
    ],
    [
      'a simple promotion stays if it takes off more',
      [
        { quantity: 4, price: 10, promotion: halfOffSecond },
        { quantity: 3, price: 20, promotion: simple(60) },
      ],
      { applied: { 1: 3 }, groups: [] },
    ],
    [
      'a simple promotion comes first if its line has more units',
      [
        { quantity: 2, price: 10, promotion: halfOffSecond },
        { quantity: 3, price: 20, promotion: simple(10) },
      ],
      { applied: { 1: 3 }, groups: [] },
    ],
    [
      'a conditional promotion on two of three units replaces a simple one on all three',
      [
        {
          quantity: 4,
          price: 10,
          promotion: offer(2, 1, { itemIds: [1] }, { discountType: 'fixed', amount: 5 }),
        },
        { quantity: 3, price: 20, promotion: promotionOf({ id: 2, discountType: 'fixed', amount: 3 }) },
      ],
      {
        applied: { 1: 2 },
        groups: [
          [{ 0: 2 }, { 1: 1 }],
          [{ 0: 2 }, { 1: 1 }],
        ],
      },
    ],
    [
      'none if the promotion does not say how many units to buy',
      [{ quantity: 3, price: 10, promotion: offer(0, 1, { itemIds: [0] }) }],
      { applied: {}, groups: [] },
    ],
  ])('finds the units that get a discount: %s', (_, lines, expected) => {
    // `toEqual` ignores the order of keys, so `{ 1: 1, 0: 2 }` may list lines in any order, but
    // the groups must come in the order in which they were granted.
    expect(run(lines)).toEqual(expected);
  });

  it('with a "buy 2, get 1 at a discount" promotion, four of six units cost the full price and two cost less', () => {
    // The line ID differs from the variant ID on purpose: `own` selects by variant 0, while the
    // counting methods below search the groups by line ID 4.
    const lineItem = { lineItemId: 4, variantId: 0, categoryIds: [], price: 10, quantity: 6, promotion: own };
    // Six units form two groups of 2 bought and 1 discounted. Afterwards `lineItem.quantity` is 0,
    // so the checks have to use the groups.
    const { promotionGroups } = engine.applyPromotionsToLineItems([lineItem]);

    expect(engine.getXPromotionQuantity(4, promotionGroups)).toBe(4);
    expect(engine.getYPromotionQuantity(4, promotionGroups)).toBe(2);
    // The total equals the original quantity, so each unit is counted once, either as bought or as
    // discounted.
    expect(engine.getTotalPromotionQuantity(4, promotionGroups)).toBe(6);
  });
});
