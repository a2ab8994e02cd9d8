/*
 * Checks the way from a cart to a quotation and back with real calculations instead of mocks.
 * `wished` describes products as a bare quotation, `buy` turns a quotation into a cart, and
 * `quote` builds on both to produce a stored quotation. The tests then compare its fields, the
 * amounts that `amountsOnPaper` reads from the printed HTML, and the totals of a cart that `buy`
 * creates from it.
 */
import { expect, it } from 'vitest';
import { promotionOf } from '../calc/pos-core/cart/cart-data.testing';
import type { Promotion } from '../calc/pos-core/promotion/promotion-types';
import {
  DiscountType,
  PosSettingKey,
  SellType,
  SETTING_VALUE_OFF,
  TaxationType,
  VariantType,
} from '../core/app-constants';
import { ProductType } from '../core/app-enums';
import { roundAmount } from '../core/money/money-helpers';
import { ELSEWHERE, HERE, productVariant, stockRow } from '../products/variant-data.testing';
import type { ProductVariant } from '../products/variant-types';
import { createLines } from '../sale/cart/adding/add-item';
import { rulesFor } from '../sale/cart/cart-sequences.testing';
import { changeCart } from '../sale/cart/change-cart';
import {
  nextCart,
  type CartRules,
  emptyCart,
  type GeneralDiscount,
  noGeneralDiscount,
} from '../sale/cart/sale-cart';
import { mapQuotationLines } from './conversion/map-quotation-lines';
import { quotedDiscount } from './conversion/quoted-discount';
import { quotationPayload } from './create/quotation-payload';
import { quotedRows } from './details/quoted-rows';
import { buildQuotationHtml } from './document/quotation-document';
import type { Quotation } from './quotation';

/*
 * These tests create a quotation from a cart, and later put the quotation into a new cart to sell it. If no price has
 * changed in the meantime, the quotation and both carts must have the same amounts.
 */

const { EXCLUSIVE, INCLUSIVE } = TaxationType;

/**
 * For three units of product 1, two are paid for and the third is free. The distant end date keeps
 * the promotion from expiring while the tests are in use.
 */
const buyTwoGetOne = promotionOf({
  id: 4,
  type: 'conditional',
  amount: 100,
  quantity: 2,
  itemIds: [1],
  y: { quantity: 1, isAll: 0, itemType: 'product', itemIds: [1] },
  endDate: '2999-12-31',
});

/** Creates a product variant for a quotation. `retailPrice` is without tax, as in the data from the back end. */
function product(id: number, retailPrice: number, fields: Partial<ProductVariant> = {}): ProductVariant {
  // The wholesale price is half the retail price, which makes the two price modes easy to tell
  // apart. `fields` comes last, so a test can replace the stock or any other default.
  return productVariant(id, {
    productId: id,
    Product: { id, name: `Product ${id}`, type: ProductType.SIMPLE },
    ProductVariantToStockLocations: [
      stockRow({ productVariantId: id, quantity: 10, cost: 0, retailPrice, wholeSalePrice: retailPrice / 2 }),
    ],
    ...fields,
  });
}

const cheese = {
  id: 1,
  extraId: 50,
  stockLocationId: HERE,
  productVariantId: 2,
  price: 5,
  Extra: { id: 50, name: 'Cheese' },
};
const catalogue = [product(1, 100), product(2, 20, { VariantExtraLocations: [cheese] })];

/**
 * `extras` is the number of cheese slices for one unit of the product. Without it, the line has no
 * extras.
 */
interface Wish {
  readonly id: number;
  readonly quantity: number;
  readonly extras?: number;
}

/**
 * Without tax, this is 3 × 100 + 2 × (20 + 5) = 350. `buyTwoGetOne` takes off 100, which leaves
 * 250. With `tenPercent` another 25 goes, and 15% tax on 225 is 33.75, so the total is 258.75.
 */
const example: readonly Wish[] = [
  { id: 1, quantity: 3 },
  { id: 2, quantity: 2, extras: 1 },
];
const tenPercent: GeneralDiscount = { type: DiscountType.PERCENTAGE, amount: 10 };

/** Creates a cart with the products of a quotation. `offer` is the promotion that applies in this cart. */
function buy(
  quotation: Pick<Quotation, 'VariantToQuotations'>,
  rules: CartRules,
  discount: GeneralDiscount,
  priceMode: SellType = SellType.Retail,
  offer: Promotion = buyTwoGetOne,
) {
  // Products can drop out at two stages: `mapQuotationLines` reports `problems` for those it can't
  // map, and `createLines` returns `refusals` for those it doesn't accept. The tests check the two
  // lists separately.
  const { items, problems } = mapQuotationLines(quotation, rules);
  const offered = items.map((item) => {
    // The promotion is matched by variant ID. This works because `product` uses the same number
    // for the product and its variant. Variants outside the offer lose any promotion they had.
    const promotion = offer.itemIds.includes(item.variant.id) ? offer : undefined;
    return { ...item, variant: { ...item.variant, promotion } };
  });
  const lined = createLines(offered, priceMode, rules);
  const contents = { lines: lined.lines, priceMode, generalDiscount: discount, customer: null };
  const { cart } = changeCart(emptyCart(), { type: 'loadQuotation', contents }, rules);
  return { cart, problems, refusals: [...lined.refusals.values()] };
}

/**
 * The quoted amounts can be 0 because the cart takes its prices from `ProductVariant`. An ID that
 * isn't in `variants` gets no `ProductVariant`, just like a product that has been deleted.
 */
function wished(wishes: readonly Wish[], variants = catalogue): Pick<Quotation, 'VariantToQuotations'> {
  return {
    VariantToQuotations: wishes.map(({ id, quantity, extras }) => ({
      productVariantId: id,
      quantity,
      priceTaxExclusive: 0,
      discount: 0,
      totalTaxExclusive: 0,
      tax: 0,
      totalPriceTaxInclusive: 0,
      taxJson: '{}',
      promotionsJson: '{}',
      VariantToQuotationToExtras: extras
        ? [
            {
              extraId: 50,
              name: 'Cheese',
              quantity: extras,
              priceTaxExclusive: 5,
              price: 5,
              tax: 0,
              totalPrice: 5,
            },
          ]
        : [],
      ProductVariant: variants.find((variant) => variant.id === id),
    })),
  };
}

/** Puts the products in `wishes` into a cart, and converts this cart to a quotation in the format of the back end. */
function quote(
  wishes: readonly Wish[],
  rules: CartRules,
  discount = noGeneralDiscount,
  variants = catalogue,
  offer = buyTwoGetOne,
): Quotation {
  const { cart } = buy(wished(wishes, variants), rules, discount, SellType.Retail, offer);
  const payload = quotationPayload(
    { ...cart, saleId: 'quoted', rules },
    { stockLocationId: HERE, registerId: 1, merchantId: 1, salesmanId: null },
    {
      expiryDay: '2024-06-05',
      terms: '<b>Soon</b>\nor later',
      customer: undefined,
      openedAt: new Date('2024-03-05'),
    },
  );
  // The detour through JSON gives the fields the form they have after a request: dates become
  // strings and undefined fields disappear. The lines are then set again from the payload, with
  // the product data that a stored quotation contains but a new one doesn't.
  return {
    ...(JSON.parse(JSON.stringify(payload)) as typeof payload),
    id: 57,
    VariantToQuotations: payload.VariantToQuotations.map((line) => ({
      ...line,
      ProductVariant: variants.find(({ id }) => id === line.productVariantId),
    })),
  };
}

function amountsOnPaper(quotation: Quotation) {
  const paper = new DOMParser().parseFromString(buildQuotationHtml(quotation), 'text/html');
  // Reads just a `bdi` that is a direct child, so amounts nested deeper in the cell don't get
  // mixed in. The comma is removed because `Number('1,234.50')` would be NaN. A missing element
  // also gives NaN, which makes the comparison fail.
  const amount = (element: Element | null | undefined) =>
    Number(element?.querySelector(':scope > bdi')?.textContent.replace(',', ''));
  return {
    lines: [...paper.querySelectorAll('.lines tbody .total')].map(amount),
    struck: [...paper.querySelectorAll('.lines .price s')].map(amount),
    sums: ['.subtotal', '.discount', '.promotions', '.tax-sum', '.grand-total'].map((row) =>
      amount(paper.querySelector(`${row} td`)),
    ),
    terms: paper.querySelector('.terms')?.innerHTML,
  };
}

// The expected totals are the same in all four cases, because the catalogue's prices are without
// tax in each of them.
it.each([
  [EXCLUSIVE, false],
  [EXCLUSIVE, true],
  [INCLUSIVE, false],
  [INCLUSIVE, true],
])(
  'a quotation has the same amounts in the cart, on paper and in the later sale (tax: %s, newer API: %s)',
  (taxation, isNewer) => {
    const rules = rulesFor(taxation, isNewer);
    const quotation = quote(example, rules, tenPercent);
    expect(quotation).toMatchObject({
      totalPriceTaxInclusive: 258.75,
      totalTax: 33.75,
      totalDiscount: 25,
      subtotalTaxExclusive: 250,
      expiryDate: '2024-06-05T00:00:00.000Z',
    });

    const paper = amountsOnPaper(quotation);
    // In order: 350 before any reduction, the discount of 25, the promotion of 100, the tax and
    // the total. Just the line with the promotion has a unit price struck through. The line totals
    // below include tax: 200 × 1.15 = 230 and 50 × 1.15 = 57.5.
    expect(paper.sums).toEqual([350, 25, 100, 33.75, 258.75]);
    expect(paper.struck).toEqual([100]);
    // The discount on the whole quotation is printed in its own row, so it isn't subtracted from the lines.
    expect(paper.lines).toEqual([230, 57.5]);
    // Markup in the terms must appear as text, and a line break in them becomes `<br>`.
    expect(paper.terms).toBe('<bdi>&lt;b&gt;Soon&lt;/b&gt;</bdi><br><bdi>or later</bdi>');
    const rows = quotedRows(quotation);
    const prices = [...rows, ...rows.flatMap(({ extras }) => extras)].map(({ price }) => roundAmount(price));
    // The free unit is spread over the line: 200 / 3 = 66.67, or 76.67 with tax. The other prices
    // are those of product 2 and its cheese.
    expect(prices).toEqual(taxation === INCLUSIVE ? [76.67, 23, 5.75] : [66.67, 20, 5]);

    // `buy` applies the same promotion again, so equal totals also show that the promotion isn't
    // deducted twice.
    const bought = buy(quotation, rules, quotedDiscount(quotation, rules.priceConfiguration));
    expect(bought.cart.totals).toMatchObject({ total: 258.75, tax: 33.75, discount: 25, promotions: 100 });
    expect(bought.cart.lines.map(({ variant }) => variant.id)).toEqual([1, 2]);
  },
);

it('a quotation spreads the discount of a promotion evenly over all units of a line', () => {
  const offer = { ...buyTwoGetOne, discountType: 'percentage', amount: 50, quantity: 3 } as const;
  // Whoever buys three units gets two more at half price. Five units at 20 cost 100, and the
  // promotion saves 2 × 10 = 20. That is 4 for each of the five units, so each costs 16, and 80 ×
  // 1.15 = 92.
  const halfOffTwo = { ...offer, y: { quantity: 2, isAll: 0, itemType: 'product', itemIds: [1] } } as const;
  const rules = rulesFor(EXCLUSIVE, false);
  const quotation = quote([{ id: 1, quantity: 5 }], rules, noGeneralDiscount, [product(1, 20)], halfOffTwo);
  expect(quotation.VariantToQuotations).toMatchObject([
    { discount: 4, priceTaxExclusive: 16, totalPriceTaxInclusive: 92 },
  ]);
  expect(quotation.VariantToQuotations?.[0]?.promotionsJson).toContain('"discountApplied":20');
  expect(amountsOnPaper(quotation)).toMatchObject({ struck: [20], lines: [92], sums: [100, 0, 20, 12, 92] });
});

it('a printed quotation rounds the amounts as the cart does, and its taxes add up to the total tax', () => {
  // With 15% tax this price is 0.55. Half of it is 0.275, which has to be printed as 0.28.
  const pencil = product(1, 0.47826087);
  const halfPrice = promotionOf({ id: 5, amount: 50, itemIds: [1] });
  const quotation = quote(
    [{ id: 1, quantity: 1 }],
    rulesFor(INCLUSIVE, true),
    undefined,
    [pencil],
    halfPrice,
  );
  expect(amountsOnPaper(quotation).lines).toEqual([0.28]);

  // Rounded one by one, the taxes would be 19.76 and 1.43, which is 21.19 and not 21.20. The first
  // tax therefore carries the missing 0.01.
  const taxes = [19.7636, 1.4334].map((value, code) => ({ code: `Tax ${code}`, rate: 15, value }));
  const taxed = { ...quotation, totalTax: 21.2, taxJson: JSON.stringify(taxes) };
  const paper = new DOMParser().parseFromString(buildQuotationHtml(taxed), 'text/html');
  const parts = [...paper.querySelectorAll('.tax-sum td small')].map(({ textContent }) => textContent);
  expect(parts).toEqual(['19.77', '1.43']);
});

it('a sale from a quotation keeps the quoted discount, but is recalculated with today’s prices and tax settings', () => {
  const withTax = rulesFor(INCLUSIVE, false);
  // Five units cost 100 without tax. The discount of 11.50 includes tax and is worth 10 without
  // it, so the total is 90 × 1.15 = 103.50.
  const quotation = quote([{ id: 2, quantity: 5 }], withTax, { type: DiscountType.FIXED, amount: 11.5 });
  expect(quotation.totalPriceTaxInclusive).toBe(103.5);

  const withoutTax = rulesFor(EXCLUSIVE, false);
  const discount = quotedDiscount(quotation, withoutTax.priceConfiguration);
  expect(discount).toEqual({ type: DiscountType.FIXED, amount: 10 });
  expect(buy(quotation, withoutTax, discount).cart.totals.total).toBe(103.5);
  // The opposite direction: the same 11.50 now counts as an amount without tax, and 11.50 × 1.15 =
  // 13.225 is rounded to 13.23.
  const back = { ...quotation, priceConfigurationJson: withoutTax.priceConfiguration };
  expect(quotedDiscount(back, withTax.priceConfiguration).amount).toBe(13.23);

  // The product now costs 30 instead of 20, while the discount stays at 10: (150 − 10) × 1.15 =
  // 161.
  const dearer = wished([{ id: 2, quantity: 5 }], [product(2, 30)]);
  expect(buy(dearer, withoutTax, discount).cart.totals.total).toBe(161);
});

it.each([
  [EXCLUSIVE, 25, EXCLUSIVE, 5],
  [INCLUSIVE, 28.75, INCLUSIVE, 5.75],
  [INCLUSIVE, 28.75, EXCLUSIVE, 5],
])(
  'reduces a fixed discount if some of the quoted products can’t be sold any more (quoted: %s %d, now: %s %d)',
  (then, quoted, now, amount) => {
    const quotation = quote(example, rulesFor(then, false), { type: DiscountType.FIXED, amount: quoted });
    // Drops product 1, so that 50 of the quoted 250 are left. A fixed discount of 25 shrinks in
    // the same proportion to 5, or 5.75 with tax, and the total is 45 × 1.15 = 51.75.
    const left = quotation.VariantToQuotations?.slice(1);
    const rules = rulesFor(now, false);
    const discount = quotedDiscount(quotation, rules.priceConfiguration, left);
    expect(discount).toEqual({ type: DiscountType.FIXED, amount });
    expect(buy({ VariantToQuotations: left }, rules, discount).cart.totals.total).toBe(51.75);
  },
);

it('a quoted product that can’t be sold any more is not added to the cart, but reported with the reason', () => {
  // Selling below zero is switched off, so the stock limits what the cart accepts.
  const rules = {
    ...rulesFor(EXCLUSIVE, false),
    posSettings: [{ settingName: PosSettingKey.SellOnQuantityLtZero, settingValue: SETTING_VALUE_OFF }],
  };
  // One pack contains 6 of these units. With 11 in stock, one pack can be sold but two, which need
  // 12, can't.
  const unit = product(7, 2, { ProductVariantToStockLocations: [stockRow({ quantity: 11 })] });
  const pack = {
    type: VariantType.Package,
    VariantToPackages: [{ packageVariantId: 8, productVariantId: 7, rate: 6, ProductVariant: unit }],
  };
  const elsewhere = [stockRow({ stockLocationId: ELSEWHERE })];
  const variants = [
    product(1, 100),
    product(2, 20),
    product(3, 5, { isSellable: false }),
    product(4, 5, { trackType: 'serial' }),
    product(5, 5, { ProductVariantToStockLocations: elsewhere }),
    product(8, 10, pack),
  ];
  // Product 2 is wanted with cheese, which this variant no longer offers, and 99 doesn't exist;
  // both are reported as deleted. Product 5 has stock only elsewhere and is refused as sold out.
  // The refused two packs use up no stock, so the later single pack still fits, and 10 units of
  // product 1 are exactly what is there.
  const wishes = [
    { id: 8, quantity: 2 },
    { id: 2, quantity: 1, extras: 1 },
    ...[3, 4, 5, 99].map((id) => ({ id, quantity: 1 })),
    { id: 8, quantity: 1 },
    { id: 1, quantity: 10 },
  ];
  const { cart, problems, refusals } = buy(wished(wishes, variants), rules, noGeneralDiscount);
  expect(cart.lines.map(({ variant, quantity }) => [variant.id, quantity])).toEqual([
    [8, 1],
    [1, 10],
  ]);
  expect(problems).toEqual([
    { reason: 'deleted' },
    { reason: 'unsellable', name: 'Variant 3' },
    { reason: 'tracked', name: 'Variant 4' },
    { reason: 'deleted' },
  ]);
  expect(refusals).toMatchObject([{ reason: 'moreThanAvailable' }, { reason: 'soldOut' }]);
});

it('uses wholesale prices only for the cart of a wholesale quotation, not for the next cart', () => {
  const rules = rulesFor(EXCLUSIVE, false);
  const { cart } = buy(wished(example), rules, noGeneralDiscount, SellType.Wholesale);
  // Promotions don't apply to wholesale prices. Three units of product 1 cost 3 × 50, and two units of product 2 with
  // cheese cost 2 × (10 + 5).
  expect(cart.totals.subtotal).toBe(180);
  // The wholesale mode came with the quotation, so it ends with this cart. Below, the mode is
  // chosen through a `priceMode` change instead, and the next cart keeps it.
  expect(nextCart(cart).priceMode).toBe(SellType.Retail);
  const chosen = changeCart(cart, { type: 'priceMode', priceMode: SellType.Retail }, rules).cart;
  const again = changeCart(chosen, { type: 'priceMode', priceMode: SellType.Wholesale }, rules).cart;
  expect(nextCart(again).priceMode).toBe(SellType.Wholesale);
});
