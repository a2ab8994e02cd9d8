/*
 * Checks the figures that end up on an invoice, on the customer's copy and in stock counts. Most
 * tests build a sale request and its variants with the shared helpers, run them through the
 * services and compare only the fields they name. The stock and price tests call the calculation
 * service directly. Many expected numbers rest on the helpers' default line: one unit at 100 plus
 * 15 % tax, so 115.
 */
import { describe, expect, it } from 'vitest';
import { exampleSales } from './example-sales.testing';
import { posInvoiceCalculationService } from './pos-invoice-calculation-service';
import { posInvoiceService } from './pos-invoice-service';
import {
  invoiceOf,
  lineOf,
  requestOf,
  rowsOf,
  stockRow,
  taxes,
  variantOf,
  vat,
  exampleRequest,
} from './sale-data.testing';
import type { SalePayment } from './sale-request';

it.each(exampleSales.map((sale) => [sale.title, sale] as const))(
  'calculates the totals of an invoice: %s',
  (_, sale) => {
    const { request, variants } = exampleRequest(sale);
    const invoice = invoiceOf(request, variants);
    const { withoutTax, tax, total } = sale.expected;
    expect(invoice).toMatchObject({
      subTotalTaxExclusive: withoutTax,
      totalTax: tax,
      totalTaxInclusive: total,
    });

    // The customer's copy is derived from the finished invoice, so its tax and total must come out
    // the same.
    const forCustomer = posInvoiceService.createMappedCustomerInvoice(invoice, {});
    expect(forCustomer).toMatchObject({ totalTax: tax, totalTaxInclusive: total });
    const { subtotalExclusive, totalDiscountExclusive, totalPromotionsAmount } = forCustomer;
    // The copy shows discounts and promotions as separate amounts, and taking both off its
    // subtotal must lead back to the invoice's net amount. The parts are rounded, so a difference
    // below 0.05 is accepted.
    expect(subtotalExclusive - totalDiscountExclusive - totalPromotionsAmount).toBeCloseTo(withoutTax, 1);
  },
);

describe('rows of an invoice', () => {
  const promotion = { id: 5, type: 'simple', discountType: 'fixed', amount: 10 };

  it('a promotion that was not applied in the cart does not lower the price on the invoice', () => {
    // The first line has promotion 5 but was sold with promotionId 6, so the ids don't match and
    // the price stays 100. The second line has no promotion and takes the variant's, but without a
    // promotionId it also keeps its price: 2 × 100 = 200.
    const products = [lineOf('1', { promotion, promotionId: 6 }), lineOf('2', { quantity: 2 })];
    const invoice = invoiceOf(requestOf(products), [variantOf('1'), variantOf('2', { promotion })]);
    expect(invoice.VariantToInvoices).toMatchObject([
      { promotion, totalExclusive: 100 },
      { promotion, totalExclusive: 200 },
    ]);
    // The mapping writes the variant's promotion onto the line object of the request itself, so
    // the caller sees its input changed.
    expect(products[1]?.promotion).toBe(promotion);
    expect(posInvoiceService.createMappedCustomerInvoice(invoice, {}).totalPromotionsAmount).toBe(0);
  });

  it('a promotion never applies to more units than were sold', () => {
    // The 50 promoted units are capped at the 1 unit sold, which costs 100 - 10 = 90. Without the
    // cap the total would be 50 × 90 - 49 × 100 = -400.
    const line = lineOf('1', { promotion, promotionId: 5, promotionQuantity: 50 });
    expect(rowsOf(requestOf([line]), [variantOf('1')])).toMatchObject([
      { totalExclusive: 90, promotionQuantity: 1 },
    ]);
  });

  it('an invoice lists a sold pack’s batches and serial numbers, whether stored under the pack’s SKU or its contents’ SKU', () => {
    const tracks = [6, 8].map((quantity, id) => ({ id: id + 1, trackNo: `B${id + 1}`, quantity }));
    const unit = (trackType: string) =>
      variantOf('1', {
        trackType,
        packSku: '2',
        packId: 2,
        VariantToPackages: [{ rate: 5, packageVariantId: 2, parentSku: '2' }],
        ProductVariantToStockLocations: [stockRow({ VariantToTracks: tracks })],
      });
    const pack = (trackType: string) =>
      variantOf('2', { type: 'package', trackType, children: [unit(trackType)] });
    const batches = [{ trackNo: 'B1' }, { trackNo: 'B2' }];

    // Two packs of 5 need 10 units. Batch B1 holds only 6, so B2 supplies the other 4 of its 8.
    // The pack cost covers one pack, not both: 5 units at 8 each.
    const sold = lineOf('2', { quantity: 2, childrens: [{ sku: '2', batches }] });
    expect(rowsOf(requestOf([sold]), [pack('batch')])).toMatchObject([
      {
        packCost: 40,
        VariantToInvoicePacks: [{ sku: '1', rate: 5, parentSku: '2' }],
        VariantToInvoiceTracks: [
          { trackNo: 'B1', quantity: 6, variantToTrackId: 1 },
          { trackNo: 'B2', quantity: 4, variantToTrackId: 2 },
        ],
      },
    ]);
    // A serial number that isn't in stock stays on the invoice, but without the id of a stock
    // track.
    const bySerial = lineOf('2', { childrens: [{ sku: '1', serials: ['B1', 'X'] }] });
    expect(rowsOf(requestOf([bySerial]), [pack('serial')])[0]?.VariantToInvoiceTracks).toMatchObject([
      { trackNo: 'B1', variantToTrackId: 1 },
      { trackNo: 'X', variantToTrackId: undefined },
    ]);
  });

  it('adds up the units of a variant that are sold alone, in packs, in composite products and as extras', () => {
    const unit = variantOf('1', { VariantToPackages: [{ rate: 6 }], VariantToComposites: [{ rate: 2 }] });
    const pack = variantOf('2', { type: 'package', children: [unit], VariantToComposites: [{ rate: 1 }] });
    // As a part of the set, the pack keeps its composite rate of 1, so one set uses one pack of 6
    // plus 2 single units.
    const packPart = { ...pack, VariantToPackages: [{ rate: 6, ProductVariant: unit }] };
    const set = variantOf('3', { type: 'composite', children: [packPart, unit] });
    const extra = { hasOtherProduct: true, rate: 0.5, ProductVariant: unit };
    const burger = variantOf('4', { VariantExtraLocations: [{ extraId: 7, Extra: extra }] });
    const variants = [unit, pack, set, burger];
    const lines = [
      lineOf('1', { quantity: 3 }),
      lineOf('2', { quantity: 2 }),
      lineOf('3', { quantity: 1 }),
      lineOf('4', { quantity: 2, extras: [{ id: 7, price: 1, quantity: 3 }] }),
    ];
    // A pack counts as itself as well as through its content. Variant 2 therefore reaches 3: 2
    // sold alone and 1 inside the set.
    const used = posInvoiceService.getAllUsedVariants(variants, rowsOf(requestOf(lines), variants));
    // 26 units of variant 1: 3 alone, 2 packs of 6, 8 in the composite product, and 6 extras with half a unit each.
    expect(used.map(({ sku, requiredQuantity }) => [sku, requiredQuantity])).toEqual([
      ['1', 26],
      ['2', 3],
      ['3', 1],
      ['4', 2],
    ]);
  });
});

describe('stock and prices of a variant', () => {
  // The quantity doubles as the retail price, so the same helper serves the price test below.
  // Without a rate, one unit goes into each composite product.
  const stocked = (quantity: number, rate?: number, manageStockLevel = true) =>
    variantOf('1', {
      manageStockLevel,
      VariantToComposites: [{ rate }],
      ProductVariantToStockLocations: [stockRow({ quantity, retailPrice: quantity })],
    });

  // The scarcest part decides, rounded down: 7 / 2 = 3.5 and 10 / 3 = 3.33 give 3. In the third
  // case the untracked part counts as unlimited despite its quantity of 0, and 0.3 / 0.1, which is
  // 2.9999999999999996 in floating point, must still give 3.
  it.each([
    [[stocked(0), stocked(10)], 0],
    [[stocked(7, 2), stocked(10, 3)], 3],
    [[stocked(0, 1, false), stocked(0.3, 0.1)], 3],
    [[], 0],
  ])(
    'calculates how many composite products can be made from the parts in stock (case %#)',
    (parts, expected) => {
      expect(posInvoiceCalculationService.calculateMaxToSell(parts)).toBe(expected);
    },
  );

  it('the price of a composite product is the sum of the prices of its parts', () => {
    // The parts cost 10 × 2 + 4 × 1 = 24. The tax is then taken out once, at the rate of the set
    // itself: 24 / 1.15, kept to 8 decimals.
    const set = variantOf('9', { type: 'composite', children: [stocked(10, 2), stocked(4)] });
    expect(posInvoiceCalculationService.calculateVariantPrice(set)).toBe(24);
    expect(posInvoiceCalculationService.calculateExclusivePrice(set, { sellTaxStatus: 'Inclusive' })).toBe(
      20.86956522,
    );
  });
});

describe('the payment status of an invoice', () => {
  const cash = (amount: number): SalePayment => ({ amount, PaymentMethod: { id: 1, name: 'Cash' } });
  const customer = { id: 4, name: 'Layla' };
  it.each([
    ['in part', [cash(50)], customer, 'PayLater', 'Cash, PostPay', 'PartiallyPaidDebtor', 65, 1],
    ['in full', [cash(115)], null, 'PayNow', 'Cash', 'Paid', 0, 1],
    ['later', [], customer, 'PayLater', 'PostPay', 'NotPaidDebtor', 115, undefined],
    ['in two parts', [cash(60), cash(55)], customer, 'PayNow', 'Cash, Cash', 'Paid', 0, undefined],
  ])(
    'an invoice has the right payment status and debt if it is paid %s',
    (_, payments, payer, paymentOption, paymentMethod, paymentStatus, debitAmount, id) => {
      const { PayableInvoice } = invoiceOf(requestOf([lineOf('1')], { payments }), [variantOf('1')], payer);
      expect(PayableInvoice).toMatchObject({
        paymentOption,
        paymentMethod,
        paymentStatus,
        debitAmount,
        totalBeforePayment: 115,
      });
      // PostPay is listed as a method but isn't a payment, so a part payment still has its
      // method's id. Two payments leave the id undefined, even with the same method.
      expect(PayableInvoice.paymentMethodId).toBe(id);
    },
  );

  it('each payment of an invoice shows how much the customer still owes after this payment', () => {
    // The array is kept in a variable because the service writes the display number onto these
    // payment objects.
    const payments = [cash(60), cash(55)];
    const location = { id: 12 };
    const request = requestOf([lineOf('1')], { payments });
    const numbering = { nextInvoiceNumber: 16, nextPaymentNumber: 41 };
    const rows = rowsOf(request, [variantOf('1')]);
    const invoice = posInvoiceService.createPosInvoice(
      request,
      null,
      location,
      { id: 3 },
      rows,
      {},
      numbering,
    );
    expect(invoice.displayInvoiceNumber).toMatch(/^S20\d{6}-[0-9A-F]{1,6}-16$/);
    // The debt falls from 115 to 55 and then to 0. Both payments share number 42, one above the
    // given 41, whereas the invoice uses its given 16 unchanged.
    expect(invoice.payments).toMatchObject([
      { paymentNumber: 42, debitAmount: 55 },
      { paymentNumber: 42, debitAmount: 0 },
    ]);
    expect(payments[1]?.displayPaymentNumber).toMatch(/^PayS20\d{6}-12-3-42$/);
  });
});

it('the customer’s copy of an invoice shows the total of each tax', () => {
  const variants = [
    variantOf('1', { ProductVariantToStockLocations: [stockRow({ taxId: 2 })] }),
    variantOf('2'),
  ];
  // Variant 2 is taxed at 15 % on 2 × 100, which gives 30. The tax of variant 1 amounts to 0 but
  // must still be listed with its taxable 100.
  const invoice = invoiceOf(requestOf([lineOf('1'), lineOf('2', { quantity: 2 })]), variants);
  const unnumbered = posInvoiceService.createMappedCustomerInvoice(invoice, { isPayingUsingSoftPos: true });
  expect(unnumbered.taxCategories).toEqual([
    { ...vat, totalAmount: 30, taxableAmount: 200 },
    { ...taxes[1], totalAmount: 0, taxableAmount: 100 },
  ]);
  expect(() => posInvoiceService.createCustomerInvoice(unnumbered)).toThrow(
    expect.objectContaining({ status: 400 }),
  );
  // Only the invoice number is added, which shows that its absence caused the error with status
  // 400 above.
  const numbered = { ...unnumbered, invoiceNumber: 'S20240305-1' };
  expect(posInvoiceService.createCustomerInvoice(numbered)).toMatchObject({
    status: 'Pending',
    isReturnInvoice: false,
  });
});
