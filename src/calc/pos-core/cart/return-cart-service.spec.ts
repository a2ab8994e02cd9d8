/*
 * Tests how return lines are built from the lines of an earlier invoice and how they are merged
 * again. Each test passes `sold`, or a changed copy of it, to `addReturnLineItem` and hands the
 * resulting cart to the next call. New lines go to the front, so `lineItems[0]` is the latest one.
 */
import { expect, it } from 'vitest';
import { emptyCart, vat } from './cart-data.testing';
import type { InvoiceVariant } from './cart-types';
import { returnCartService as returns } from './return-cart-service';

const sold: InvoiceVariant = {
  name: 'Phone',
  sku: 'phone',
  variantId: 5,
  taxConfig: { ...vat, taxLines: [...vat.taxLines, { id: 2, rate: 0.1, type: 'Compound' }] },
  sellPrice: 100,
  quantity: 3,
  discounts: [
    { name: '', rate: '0.1', amountType: 'Percentage', type: 'Product', unitAmount: '10', total: '20' },
  ],
  meta: {
    productId: 50,
    trackType: 'serial',
    trackDetails: ['A', 'B'].map((trackNo, id) => ({ id, trackNo, availableQuantity: 1, quantity: 0 })),
  },
};

it('a refund is reduced by the discount of the original sale, even if the discount is stored as a string', () => {
  const cart = returns.addReturnLineItem(emptyCart(), { ...sold, meta: {} }, 2);
  expect(cart.lineItems[0]).toMatchObject({
    availableQuantity: 3,
    discounts: [{ type: 'Product', rate: 0.1, unitAmount: 10, total: 20 }],
    totalWithoutTax: 180,
  });

  // The unit joins the existing line, which keeps its `id`. The discount grows with the quantity:
  // 300 - 3 × 10 = 270.
  const more = returns.addReturnLineItem(cart, { ...sold, meta: {} }, 1);
  expect(more.lineItems).toMatchObject([{ id: cart.lineItems[0]?.id, quantity: 3, totalWithoutTax: 270 }]);
});

it('a product can be returned even if its invoice has no data about discounts or serial numbers', () => {
  const line = { ...sold, meta: undefined, discounts: null };
  const cart = returns.addReturnLineItem(emptyCart(), line, 2);
  // The second call passes no quantity and adds one unit.
  expect(returns.addReturnLineItem(cart, line).lineItems).toMatchObject([
    { quantity: 3, totalWithoutTax: 300, trackDetails: [] },
  ]);
});

it('combines the lines of a return that belong to the same line of the original invoice', () => {
  let cart = returns.addReturnLineItem(emptyCart(), sold, 1, true, '12', ['A']);
  // The lower price keeps this unit on a separate line with the same id, so there is something to
  // merge.
  cart = returns.addReturnLineItem(cart, { ...sold, sellPrice: 80 }, 1, false, '12', ['B']);
  cart = returns.addReturnLineItem(cart, { ...sold, sku: 'case', variantId: 6, meta: {} }, 1, true, 'x');
  cart = returns.addReturnLineItem(cart, { ...sold, sku: 'cable', variantId: 7, meta: {} }, 1, true, '7');
  expect(cart.lineItems.map(({ id }) => id)).toEqual(['7', 'x', '12', '12']);

  const merged = returns.getMergedLineItems(cart);
  // Ids that look like whole numbers come first in ascending order, as with the keys of a
  // JavaScript object.
  expect(merged.map(({ id }) => id)).toEqual(['7', '12', 'x']);
  // The two lines cost 90 and 72 after 10 % off, together 162. The simple tax is 162 × 0.15 =
  // 24.3, and the compound tax is (162 + 24.3) × 0.1 = 18.63. The unit price of 72 is that of the
  // line added last.
  expect(merged[1]).toMatchObject({
    quantity: 2,
    totalWithoutTax: 162,
    totalDiscount: 18,
    priceTaxExclusive: { final: 72 },
    tax: { total: 42.93, taxLines: [{ total: 24.3 }, { total: 18.63 }] },
    trackDetails: [{ quantity: 1 }, { quantity: 1 }],
    discounts: [{ total: 18 }],
  });
});

it('a return line has only the serial numbers of its own invoice line, even if another line has the same product', () => {
  const trackDetails = [{ id: 9, trackNo: 'C', availableQuantity: 1, quantity: 0 }];
  const other = { ...sold, meta: { ...sold.meta, trackDetails } };
  const cart = returns.addReturnLineItem(emptyCart(), sold, 1, true, '12', ['A']);

  expect(returns.addReturnLineItem(cart, other, 1, false, '13', ['C']).lineItems[0]).toMatchObject({
    id: '13',
    trackDetails: [{ trackNo: 'C', quantity: 1 }],
  });
});
