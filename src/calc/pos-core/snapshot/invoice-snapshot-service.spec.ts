/*
 * Checks that a cart and its sale data turn into the right receipt snapshot. Most tests build cart
 * lines with the real `sellCartService`, so they also cover the agreement between the cart's
 * calculations and the fields of the snapshot. `payloadOf` and `lineOf` supply the input, and each
 * test passes only the values that matter to it. The later tests cover empty fields, addresses and
 * the choice of the receipt type.
 */
import { describe, expect, it } from 'vitest';
import { emptyCart, extraOf, promotionOf, variantOf } from '../cart/cart-data.testing';
import type { Cart, CartVariant, ContainedVariant } from '../cart/cart-types';
import { sellCartService } from '../cart/sell-cart-service';
import { invoiceSnapshotService } from './invoice-snapshot-service';
import type { InvoiceSnapshotOptions, SnapshotPayload } from './invoice-snapshot-types';

const options: InvoiceSnapshotOptions = {
  invoiceNumber: 'S20240306-5E812A-16',
  merchant: { id: 1, name: 'Corner shop' },
  merchantLocation: { id: 2, name: 'Olaya', address: '7 Olaya', registerId: 3, registerName: 'Till 1' },
  templateVersionNumber: 2,
  userId: 4,
  username: 'Huda',
  payments: [],
};

/**
 * Fills in a sale with no payments, customer or notes; `changes` come last and therefore override
 * these defaults.
 */
function payloadOf(cart: Cart, changes: Partial<SnapshotPayload> = {}): SnapshotPayload {
  return { cart, payments: [], customer: '', notes: '', templateSettings: {}, ...changes };
}

/**
 * Sends one variant with a price of 10 through the cart's own mapping and returns its snapshot
 * line. The result can be `undefined` for the type checker, because it is read by index.
 */
function lineOf(variant: Partial<CartVariant>, quantity = 1) {
  const line = sellCartService.mapVariantToLineItem(variantOf(10, 1, variant), 'Retail', { quantity });
  return invoiceSnapshotService.mapLineItems([line])[0];
}

describe('InvoiceSnapshotService', () => {
  it('the snapshot of an invoice contains the same totals, taxes and discounts as the cart', () => {
    // Each of the 2 units costs 100 and loses 20 to the promotion. The 10% discount below is also
    // taken from the full 100, not from 80, so a unit ends at 70 and the line at 140 before tax.
    const variant = variantOf(100, 8, { promotions: [promotionOf({ id: 5, name: 'Eid', amount: 20 })] });
    let cart = sellCartService.addSellLineItem(emptyCart(), variant, 2);
    // Index 0 is the only line at this point. The line added next takes position 0, which is why
    // the discounted line is `lineItems[1]` in the checks below.
    cart = sellCartService.updateLineItemDiscount(cart, 0.1, 'Percentage', { index: 0 });
    cart = sellCartService.addSellLineItem(cart, variantOf(40, 9));

    const payments = [
      { type: 'Debit', amount: 30 },
      { type: 'Cash', amount: 177 },
      { type: 'Debit', amount: 0.5 },
    ];
    const { summary, lineItems } = invoiceSnapshotService.createInvoiceSnapshot(
      payloadOf(cart, { payments }),
      options,
    );

    // Subtotal 240 is 200 + 40 before discounts. Tax is 21 + 6 = 27, and the total is 161 + 46 =
    // 207. Both debit payments count towards 30.5, but the cash doesn't. `totalDiscount` stays 0
    // because nothing was taken off the invoice as a whole, and `totalItems` is 2 lines although 3
    // units were sold.
    expect(summary).toEqual({
      subtotal: 240,
      total: 207,
      totalTax: 27,
      totalDiscount: 0,
      discounts: { Invoice: 0, Product: 20, Promotion: 40 },
      taxes: [{ id: 1, name: 'VAT', rate: 0.15, amount: 27 }],
      totalDebitAmount: 30.5,
      totalItems: 2,
    });
    expect(lineItems[1]).toMatchObject({
      id: 8,
      quantity: 2,
      price: 100,
      priceAfterPromoOrDiscount: 70,
      discountAmount: 60,
      discountRate: 0.1,
      promotion: { id: 5, name: 'Eid', amount: 40 },
      subtotal: 200,
      totalTaxExc: 140,
      taxAmount: 21,
      taxRate: 0.15,
      total: 161,
    });
    expect(lineItems[0]).toMatchObject({ id: 9, discountRate: 0, weighted: '' });
    expect(lineItems[0]?.promotion).toBeUndefined();
  });

  it('the snapshot of an invoice lists only those serial numbers, batches and gift card codes that were sold', () => {
    const part: ContainedVariant = {
      ...{ id: 7, productId: 1, variantId: 70, name: 'Bottle', sku: 'b', type: 'child' },
      ...{ availableQuantity: 50, rate: 2 },
    };
    const track = { availableQuantity: 1, quantity: 1 };

    // Each sold unit contains 2 bottles (`rate`), so 3 units give a quantity of 6.
    expect(lineOf({ composites: [part], packs: [part], unit: 'kg' }, 3)).toMatchObject({
      composites: [{ id: 7, name: 'Bottle', quantity: 6 }],
      packs: [{ id: 7, name: 'Bottle', quantity: 6, rate: 2 }],
      weighted: { id: 0, unit: 'kg' },
    });
    // One unit is sold, so only the first of the three codes remains. The number S2 has quantity 0
    // and is left out, and `sno` is counted after that, so S3 gets 2. Serials and batches are both
    // filled from the same `trackDetails`.
    expect(
      lineOf({
        eCards: ['A', 'B', 'C'].map((code, id) => ({ id, code })),
        trackDetails: [
          { id: 1, trackNo: 'S1', ...track },
          { id: 2, trackNo: 'S2', ...track, quantity: 0 },
          { id: 3, trackNo: 'S3', ...track },
        ],
      }),
    ).toMatchObject({
      eCards: [{ id: 0, code: 'A' }],
      serials: [
        { id: 1, sno: 1, trackNo: 'S1' },
        { id: 3, sno: 2, trackNo: 'S3' },
      ],
      batches: [
        { id: 1, sno: 1, trackNo: 'S1', quantity: 1 },
        { id: 3, sno: 2, trackNo: 'S3', quantity: 1 },
      ],
    });
    // The subtotal 10 and total 11.5 (10 plus 15% tax) belong to the line, not to the extra, whose
    // own price is 2.
    expect(lineOf({ extras: [extraOf(2, 500)] })?.extras).toMatchObject([
      { id: 500, price: 2, sno: 1, subtotal: 10, total: 11.5 },
    ]);
  });

  it('the snapshot of a sale without a customer, a note or a date of supply leaves these fields empty', () => {
    const snapshot = invoiceSnapshotService.createInvoiceSnapshot(payloadOf(emptyCart()), options);

    expect(snapshot).toMatchObject({ note: '', customFields: [], commentImageUrl: '' });
    expect(snapshot.customer).toBeUndefined();
    expect(snapshot.dateOfSupply).toBeUndefined();
  });

  it('the snapshot of an invoice has the address of the customer on one line', () => {
    const customer = {
      id: 6,
      name: 'Sami',
      mobileNumber: '0500000000',
      commercialRegisterNumber: '1010101010',
      nationalId: 1000000001,
      address: { buildingNumber: '12', streetName: 'King Fahd', city: 'Riyadh', countryKey: 'SA' },
    };
    // The missing district leaves no double space here, unlike in a shop's address. The numeric
    // national ID becomes a string.
    expect(invoiceSnapshotService.mapCustomer(customer)).toEqual({
      id: 6,
      name: 'Sami',
      phoneNumber: '0500000000',
      commercialNumber: '1010101010',
      nationalId: '1000000001',
      address: '12 King Fahd Riyadh SA',
      customField: [],
    });
  });

  // The last row has both `sellOnB2B` and a return, and shows that the return decides.
  it.each([
    [{}, false, 'simpleTaxableInvoice'],
    [{ sellOnB2B: true }, false, 'taxableInvoice'],
    [{ sellOnB2B: true }, true, 'creditNote'],
  ])(
    'chooses the type of an invoice by its template settings %o and isReturn %s: %s',
    (templateSettings, isReturn, type) => {
      const payload = payloadOf(emptyCart(), { templateSettings });
      expect(invoiceSnapshotService.createInvoiceSnapshot(payload, { ...options, isReturn }).type).toBe(type);
    },
  );

  it('a shop’s address keeps an extra space for each missing part, because the back end writes the address the same way', () => {
    const location = { buildingNo: '12', streetName: 'King Fahd', city: null, countryKey: 'SA' };
    // District and city are both missing, so three separators stand between "King Fahd" and "SA".
    // With no parts at all, the four separators between the five parts remain.
    expect(invoiceSnapshotService.getMerchantAddress(location)).toBe('12 King Fahd   SA');
    expect(invoiceSnapshotService.getMerchantAddress({})).toBe('    ');
  });
});
