/*
 * Checks the figures on receipts for sales and returns from both APIs. `older` fills in an invoice
 * and converts it with `receiptOfInvoice`, while `newer` sends a cart line through the cart
 * calculation and the snapshot service before `receiptOfSnapshot` converts it. A table pairs each
 * receipt with the figures expected on it. The receipts are functions, so that each is built
 * inside its own test. Several cases share the same fixtures, which are copied by spreading and
 * must not be changed.
 */
import { expect, it } from 'vitest';
import { buildSellCart, type SellCartLine } from '../../calc/pos-core/cart/build-sell-cart';
import { extraOf, promotionOf, variantOf } from '../../calc/pos-core/cart/cart-data.testing';
import { invoiceSnapshotService } from '../../calc/pos-core/snapshot/invoice-snapshot-service';
import { TaxationType } from '../../core/app-constants';
import { receiptOfInvoice } from './from-older-invoice';
import { receiptOfSnapshot } from './from-snapshot';
import type { LegacyInvoiceLine, LegacyPosInvoice } from './legacy-pos-invoice';
import type { SaleReceipt } from './sale-receipt';

const merchant = { id: 1, email: '', name: 'Huda', companyName: 'Corner shop', schemaName: 'demo' };
/**
 * The tax and its only part have different names on purpose. `taxRows` prefers the name of the
 * part, so a test can tell from "Value Added Tax" that the row came from `TaxLines`.
 */
const vat = { id: 1, name: 'VAT', rate: 15, TaxLines: [{ name: 'Value Added Tax', rate: 15 }] };

/**
 * Creates an invoice in the format of the older API, and returns its receipt. `lines` and `fields` contain only the
 * values that matter for the test. All other values have defaults.
 */
function older(lines: readonly Partial<LegacyInvoiceLine>[], fields: Partial<LegacyPosInvoice>): SaleReceipt {
  // `taxJson` is a string, because the tax is stored as JSON in the line.
  const product = { productVariantId: 8, sku: '8', name: 'Tea', quantity: 1, taxJson: JSON.stringify(vat) };
  const amounts = { costExclusive: 0, totalExclusive: 0, totalInclusive: 0 };
  // The values of a test are spread last, so they replace the defaults. The copy is shallow: a
  // test that passes `PayableInvoice` or `VariantToInvoices` replaces the whole value.
  return receiptOfInvoice(
    {
      id: 1,
      type: 'POSSale',
      invoiceNumber: 1,
      createdAt: '2024-03-05T11:05:09.120Z',
      totalTaxInclusive: 0,
      PayableInvoice: {},
      VariantToInvoices: lines.map((line, index) => ({ sno: index + 1, ...product, ...amounts, ...line })),
      ...fields,
    },
    merchant,
  );
}

/**
 * A cart line with two teas for 100 SAR each. Each tea has an extra for 2 SAR. A promotion takes 20 % off the teas, but
 * not off the extras.
 */
function honeyTea(): SellCartLine {
  // The promotion takes 40 off the two teas. The extras add 2 × 2 = 4, so the line comes to 200 −
  // 40 + 4 = 164 without tax.
  const promotions = [promotionOf({ name: 'Eid', amount: 20 })];
  // The id 500 must match the id in `extras` of the cart line below. The quantity 1 there is per
  // tea, so the receipt shows 2.
  const variant = variantOf(100, 8, { promotions, extras: [extraOf(2, 500)] });
  return { variant, quantity: 2, extras: [{ id: 500, quantity: 1 }] };
}

/**
 * Creates the receipt of a sale with one cart line. `invoiceDiscount` is a fraction, so 0.1 means
 * 10 %. `shelfPrices` decides whether the saved amount is shown with or without tax.
 */
function newer(line: SellCartLine, invoiceDiscount = 0, shelfPrices?: TaxationType): SaleReceipt {
  const settings = { allowInsufficientStock: true, allowCostGreaterThanPrice: true, discountLimit: 1 };
  const cart = buildSellCart(
    {
      priceMode: 'Retail',
      taxMode: 'Exclusive',
      validationSettings: settings,
      invoiceDiscount,
    },
    [line],
  );
  // The debit of 50 is fixed and doesn't depend on the total of the cart. The first case expects
  // it unchanged in `totalDebitAmount`, beside a total of 169.74.
  const payments = [{ type: 'Debit', amount: 50 }];
  const snapshot = invoiceSnapshotService.createInvoiceSnapshot(
    { cart, payments, templateSettings: {} },
    {
      invoiceNumber: 'S20240306-5E812A-16',
      merchant: { id: 1, name: 'Corner shop' },
      merchantLocation: { id: 2, name: 'Olaya', address: '', registerId: 3, registerName: 'Till 1' },
      templateVersionNumber: 2,
      userId: 4,
      username: 'Huda',
      payments: [],
    },
  );
  return receiptOfSnapshot(snapshot, shelfPrices);
}

/** Creates the receipt of a sale with seven bottles for 10 SAR each. Because of a promotion, two of them are free. */
function newerWithFreeUnits(invoiceDiscount = 0, shelfPrices?: TaxationType): SaleReceipt {
  // One more bottle is free for every two that are paid. Seven bottles contain two complete groups
  // of three, so two are free and five cost 10 SAR each.
  const y = { quantity: 1, isAll: 0, itemType: 'product', itemIds: [9] } as const;
  const offer = promotionOf({ type: 'conditional', amount: 100, quantity: 2, itemIds: [9], y });
  return newer(
    { variant: variantOf(10, 9, { promotions: [offer] }), quantity: 7 },
    invoiceDiscount,
    shelfPrices,
  );
}

/**
 * The quantity is for the whole line, so the honey adds 2 × 2 = 4 SAR to it.
 */
const extras = [{ name: 'Honey', price: 2, quantity: 2 }];
/**
 * A product for 60 SAR with tax, which is 52.173913 without. A discount of 6 SAR on the whole sale
 * leaves 54, or 46.96 without tax. Adding the rounded amounts 46.96 and 5.22 gives 52.18, one
 * halala more than the exact 52.17.
 */
const wallClock = {
  costExclusive: 52.173913,
  extrasDiscount: 0,
  totalExclusive: 46.96,
  totalInclusive: 54,
  discount: 5.22,
};
/**
 * The 6 SAR include tax. Without 15 % tax, they are 6 / 1.15 = 5.22, the discount in `wallClock`.
 */
const sixOff = { discountType: 'fixed', discountAmount: 6, taxation: 'Inclusive' } as const;
/** Two units of a product at 100 SAR each, with a 20 % promotion and then a 10 % discount on the reduced price. */
const promoted = {
  quantity: 2,
  costExclusive: 100,
  costDiscountedTaxExclusive: 72,
  extrasDiscount: 0,
  promotionAmount: 40,
  discount: 16,
  totalExclusive: 144,
  totalInclusive: 165.6,
};
/**
 * Here the discount is in percent, unlike the fraction that `newer` takes.
 */
const tenPercentOff = { discountType: 'percentage', discountAmount: 10 } as const;
/**
 * The rate combines 15 % VAT with a levy of 5 % that is also charged on the VAT: 5 % of 115 is
 * 5.75, and 15 + 5.75 = 20.75. The test adds the levy as `CoumpoundTax`.
 */
const stacked = { id: 2, name: 'City', rate: 20.75, TaxLines: [{ name: 'VAT', rate: 15 }] };

/**
 * `figures` lists only the values that matter for the case. The names say which API the invoice
 * comes from, because both paths must lead to the same kind of receipt.
 */
const cases: { name: string; receipt: () => SaleReceipt; figures: object }[] = [
  {
    name: 'counts each kind of discount once (newer API)',
    // The 10 % discount applies after the promotion: 10 % of 164 is 16.4. Tax is 15 % of the
    // remaining 147.6, which is 22.14. The promotion must not appear again in `otherDiscounts`.
    receipt: () => newer(honeyTea(), 0.1, TaxationType.EXCLUSIVE),
    figures: {
      lineItems: [
        {
          price: 100,
          priceAfterPromoOrDiscount: 80,
          taxRate: 15,
          totalTaxExc: 164,
          extras: [{ quantity: 2 }],
        },
      ],
      summary: {
        subtotal: 204,
        promotions: 40,
        otherDiscounts: 16.4,
        saved: 16.4,
        taxes: [{ name: 'VAT', rate: 15, amount: 22.14 }],
        totalTax: 22.14,
        total: 169.74,
        totalDebitAmount: 50,
      },
    },
  },
  {
    name: 'shows the full unit price if only some units are free (newer API)',
    receipt: newerWithFreeUnits,
    figures: { lineItems: [{ price: 10, priceAfterPromoOrDiscount: 10, totalTaxExc: 50, total: 57.5 }] },
  },
  {
    name: 'includes the units that aren’t free in the discount on the whole sale (newer API)',
    // Of the 70 SAR, 20 are free, and 10 % of the other 50 is 5. Tax on 45 is 6.75, which gives
    // 51.75.
    receipt: () => newerWithFreeUnits(0.1, TaxationType.EXCLUSIVE),
    figures: {
      summary: { subtotal: 70, promotions: 20, otherDiscounts: 5, saved: 5, totalTax: 6.75, total: 51.75 },
    },
  },
  {
    name: 'shows the full unit price if only some units are free (older API)',
    // A reduction of 10 on all seven units would be 70, but the promotion takes off only 20. So
    // the reduced price of 0 doesn't apply to every unit, and the full price is expected.
    receipt: () =>
      older([{ quantity: 7, costExclusive: 10, costDiscountedTaxExclusive: 0, promotionAmount: 20 }], {}),
    figures: { lineItems: [{ price: 10, priceAfterPromoOrDiscount: 10 }] },
  },
  {
    name: 'rounds the rows so that they add up to the total (newer API)',
    // The discount is shown as 0.18 instead of 0.17, so that the rows of the receipt add up to the total of 3.80. With
    // every row rounded separately, the sum would be 3.81: 3.48 for the product, minus 0.17 for the discount, plus 0.50
    // for the tax.
    receipt: () => newer({ variant: variantOf(3.47826087), quantity: 1 }, 0.05),
    figures: { summary: { subtotal: 3.48, otherDiscounts: 0.18, totalTax: 0.5, total: 3.8 } },
  },
  {
    name: 'shows the saved amount with tax if the shop’s prices include tax (newer API)',
    // The price is 60 SAR with tax, and a sixth of it is 10. Without tax the saved amount would be
    // 8.70.
    receipt: () => newer({ variant: variantOf(52.17391304), quantity: 1 }, 1 / 6),
    figures: { lineItems: [{ total: 60 }], summary: { saved: 10, totalTax: 6.52, total: 50 } },
  },
  {
    name: 'rounds the total of a line as the cart does, and calculates the line’s tax from rounded totals (newer API)',
    // Half of 0.47826087 is 0.2391, printed as 0.24. With tax it is 0.275, printed as 0.28. The
    // tax is the difference of the printed totals, 0.04.
    receipt: () => {
      const variant = variantOf(0.47826087, 1, { promotions: [promotionOf({ amount: 50 })] });
      return newer({ variant, quantity: 1 });
    },
    figures: { lineItems: [{ totalTaxExc: 0.24, taxAmount: 0.04, total: 0.28 }] },
  },
  {
    name: 'doesn’t add extras again to a line that the back end has calculated (older API)',
    // The total already contains everything: 2 × 35 − 10 + 4 for the honey = 64. Adding the extras
    // again would give 68. Each product contains two mugs, so two products show four.
    receipt: () =>
      older(
        [
          {
            quantity: 2,
            costExclusive: 35,
            costDiscountedTaxExclusive: 30,
            discount: 10,
            extrasDiscount: 0,
            totalExclusive: 64,
            totalInclusive: 73.6,
            VariantToInvoiceExtras: extras,
            CompositeVariantToInvoiceParts: [{ name: 'Mug', rate: 2 }],
          },
        ],
        { version: 2 },
      ),
    figures: {
      lineItems: [
        {
          ...{ price: 35, priceAfterPromoOrDiscount: 30, totalTaxExc: 64, total: 73.6 },
          ...{ extras, composites: [{ name: 'Mug', quantity: 4 }] },
        },
      ],
    },
  },
  {
    name: 'adds extras and discount to a line that the device has calculated (older API)',
    // Here `costExclusive` is already reduced, and the total lacks the honey. The price before the
    // discount is 30 + 10 / 2 = 35, and the total becomes 60 + 4 = 64.
    receipt: () =>
      older(
        [
          {
            quantity: 2,
            costExclusive: 30,
            discount: 10,
            totalExclusive: 60,
            totalInclusive: 69,
            VariantToInvoiceExtras: extras,
          },
        ],
        { version: 2 },
      ),
    figures: { lineItems: [{ price: 35, priceAfterPromoOrDiscount: 30, totalTaxExc: 64, total: 73.6 }] },
  },
  {
    name: 'shows the exact prices before a discount on the whole sale (older API)',
    // The line shows 60 as if there were no discount, and the summary then subtracts it. `saved`
    // includes tax, but `otherDiscounts` doesn't.
    receipt: () => older([wallClock], { version: 2, totalDiscountExclusive: 5.22, PayableInvoice: sixOff }),
    figures: {
      lineItems: [{ discountAmount: 0, taxAmount: 7.83, totalTaxExc: 52.17, total: 60 }],
      summary: { otherDiscounts: 5.22, saved: 6 },
    },
  },
  {
    name: 'rounds the total of a line as the cart does, even if the back end has rounded it down (older API)',
    // The stored total of 0.27 is not used as it stands. The expected 0.28 follows from the
    // unrounded price, as in the same case for the newer API.
    receipt: () =>
      older(
        [
          {
            costExclusive: 0.4782608696,
            extrasDiscount: 0,
            promotionAmount: 0.23913044,
            totalExclusive: 0.24,
            totalInclusive: 0.27,
          },
        ],
        { version: 2 },
      ),
    figures: { lineItems: [{ totalTaxExc: 0.24, taxAmount: 0.04, total: 0.28 }] },
  },
  {
    name: 'shows the unit price after a promotion, even if the whole sale has a discount, too (older API)',
    // The price is 80 and not 72, because the 10 % belong to the whole sale. The line total is
    // therefore 144 + 16 = 160.
    receipt: () => older([promoted], { version: 2, PayableInvoice: tenPercentOff }),
    figures: { lineItems: [{ price: 100, priceAfterPromoOrDiscount: 80, totalTaxExc: 160, total: 184 }] },
  },
  {
    name: 'calculates a missing subtotal so that the rows add up to the total (older API)',
    // The stored subtotal of 144 is already reduced, so both discounts are added back: 144 + 16 +
    // 40 = 200.
    receipt: () => older([promoted], { subTotalTaxExclusive: 144, totalTax: 21.6, totalTaxInclusive: 165.6 }),
    figures: {
      summary: { subtotal: 200, promotions: 40, otherDiscounts: 16, totalTax: 21.6, total: 165.6 },
    },
  },
  {
    name: 'shows the prices before a discount as negative amounts on a return (older API)',
    // The unit price stays positive, while the quantity and totals are negative. The internal note
    // must not be printed, and a return shows no saved amount.
    receipt: () =>
      older([{ ...wallClock, quantity: -1, totalExclusive: -46.96, totalInclusive: -54, discount: -5.22 }], {
        type: 'POSReturn',
        notes: 'Not for the customer',
        PayableInvoice: sixOff,
      }),
    figures: {
      type: 'creditNote',
      note: '',
      lineItems: [{ quantity: -1, totalTaxExc: -52.17, total: -60 }],
      summary: { saved: 0 },
    },
  },
  {
    name: 'shows 0 for a returned product that was free because of a promotion (older API)',
    // Quantity and promotion are both negative: −1 × 10 − (−10) = 0.
    receipt: () =>
      older([{ quantity: -1, costExclusive: 10, extrasDiscount: 0, promotionAmount: -10 }], {
        type: 'POSReturn',
        PayableInvoice: tenPercentOff,
      }),
    figures: { lineItems: [{ totalTaxExc: 0, total: 0 }] },
  },
  {
    name: 'splits a combined tax into its parts, and lists VAT only once (older API)',
    // The 20.75 splits into 15 for VAT and 5.75 for the levy. The other 6.5 of VAT joins the first
    // row, because name and rate are equal.
    receipt: () =>
      older([], {
        taxCategories: [
          { ...vat, TaxLines: stacked.TaxLines, totalAmount: 6.5, taxableAmount: 43.33 },
          { ...stacked, CoumpoundTax: { name: 'Levy', rate: 5 }, totalAmount: 20.75, taxableAmount: 100 },
        ],
      }),
    figures: {
      summary: {
        taxes: [
          { name: 'VAT', rate: 15, amount: 21.5 },
          { name: 'Levy', rate: 5, amount: 5.75 },
        ],
      },
    },
  },
  {
    name: 'rounds the taxes so that they add up to the total tax (older API)',
    // The rounded rows, 19.76 and 1.43, add up to 21.19. The missing 0.01 goes to the highest tax,
    // which becomes 19.77.
    receipt: () =>
      older([], {
        totalTax: 21.197,
        taxCategories: [
          { ...vat, totalAmount: 19.7636, taxableAmount: 131.76 },
          { id: 3, name: 'Excise', rate: 17.3, totalAmount: 1.4334, taxableAmount: 8.29 },
        ],
      }),
    figures: {
      summary: {
        totalTax: 21.2,
        taxes: [
          { name: 'Excise', amount: 1.43 },
          { name: 'Value Added Tax', amount: 19.77 },
        ],
      },
    },
  },
  {
    name: 'shows a payment once if the invoice contains it twice (older API)',
    // The cash payment of 19 is in both lists, but only the second has its number. The debit is
    // the unpaid rest, 69 − 19 = 50.
    receipt: () =>
      older([], {
        totalTaxInclusive: 69,
        payments: [{ amount: 19, PaymentMethod: { id: 1, name: 'Cash', type: 'Cash' } }],
        PayableInvoice: {
          debitAmount: 50,
          payableInvoices: [{ Payment: { paymentMethod: 'Cash', paidAmount: 19, invoiceNumber: 'Pay-1' } }],
        },
      }),
    figures: {
      payments: [{ methodName: 'Cash', paymentAmount: 19, paymentNumber: 'Pay-1' }],
      summary: { totalDebitAmount: 50 },
    },
  },
];

it.each(cases)('the receipt $name', ({ receipt, figures }) => {
  // `toMatchObject` ignores properties that `figures` doesn't mention, but arrays must have the
  // same length. Numbers must be exactly equal, so leftover fractions of a halala fail the test.
  expect(receipt()).toMatchObject(figures);
});
