/*
 * Converts stored invoices to the response formats of the older API. `olderInvoice` builds the
 * complete record, and `olderPayments` supplies its nested payment part. `olderPaymentLines`
 * builds a separate, flat list from the same stored payments. Names of users, locations and
 * registers are looked up in the merchant's current data, so they can differ from those at the
 * time of the sale.
 */
import { payableInvoice } from '../../src/calc/service-common/pos-invoice/payable-invoice';
import { registerRecord } from '../registers/registers';
import type { Merchant } from '../state';
import type { StoredInvoice } from './invoice-book';

/** Converts an invoice to the format of the older API, even if the sale was made with the newer API. */
export function olderInvoice(merchant: Merchant, invoice: StoredInvoice) {
  const { id, number, customer, totals, salesman, orderNumber, lines } = invoice;
  const location = merchant.locations.find((candidate) => candidate.id === invoice.locationId);
  // If the register isn't found, `registerJson` becomes `undefined`, because
  // `JSON.stringify(undefined)` returns `undefined` and not a string. `registerId` is still sent.
  const register = merchant.registers.find((candidate) => candidate.id === invoice.registerId);
  const completedAt = invoice.completedAt.toISOString();
  // The two `saleInvoice` fields are added only if this lookup finds an invoice. An invoice
  // without a `saleId` looks up ID 0.
  const sale = merchant.invoices.get(invoice.saleId ?? 0);
  // The two invoice numbers differ if `storedReceipt` had to renumber an offline sale:
  // `invoiceNumber` is then the newly assigned number, and `displayInvoiceNumber` the one on the
  // customer's printed receipt.
  return {
    id,
    type: invoice.type,
    status: merchant.invoices.isAwaitingCharge(invoice) ? 'Pending' : 'Completed',
    ...(invoice.isFromBeforeTemplates
      ? { templateVersionNumber: 1 }
      : { version: 2, templateVersionNumber: 2 }),
    invoiceNumber: number,
    displayInvoiceNumber: invoice.printedNumber ?? number,
    ...(orderNumber !== undefined && { orderNumber }),
    ...(sale && { saleInvoiceId: sale.id, saleInvoiceNumber: sale.number }),
    shiftId: invoice.shiftId,
    isOfflineFirst: invoice.isOfflineFirst,
    createdAt: completedAt,
    completeDate: completedAt,
    supplyDate: invoice.supplyDate,
    registerId: invoice.registerId,
    registerJson: JSON.stringify(register && registerRecord(merchant, register)),
    stockLocationId: invoice.locationId,
    stockLocationName: location?.name,
    userId: invoice.userId,
    userName: nameOf(merchant, invoice.userId),
    ...(salesman && { salesmanId: salesman.id, salesmanUsername: salesman.name }),
    ...(customer && {
      customerId: customer.id,
      customerName: customer.name,
      customerVatNumber: customer.vatNumber,
      Customer: customer,
    }),
    settings: invoice.receiptSettings,
    notes: invoice.notes,
    CustomFieldsData: [],
    sellType: invoice.sellType,
    subtotalExclusive: totals.subtotal,
    subTotalTaxExclusive: totals.withoutTax,
    totalDiscountExclusive: totals.discounts,
    totalPromotionsAmount: totals.promotions,
    totalTax: totals.tax,
    totalTaxInclusive: totals.total,
    taxCategories: invoice.taxes,
    promotionGroups: invoice.promotionGroups,
    PayableInvoice: olderPayments(merchant, invoice),
    VariantToInvoices: lines.map(({ productType, soldLineId: _, ...line }) => ({
      ...line,
      Product: { type: productType },
      WeightedVariantToInvoice: line.WeightedVariantToInvoice ?? null,
    })),
  };
}

/**
 * Builds both the list of payment records and the payment summary, which `payableInvoice`
 * calculates from the terms, the total and whether there is a customer.
 */
function olderPayments(merchant: Merchant, invoice: StoredInvoice) {
  const { payments, totals, customer, discount, taxation, change } = invoice;
  // These records keep payments of 0, unlike `paid` below. With payments of 50 and 0, there are
  // two records, but only the 50 goes into the summary.
  const records = payments.map((payment) => ({
    userName: nameOf(merchant, invoice.userId),
    returnInvoicePaidAmount: payment.settledByReturns,
    Payment: {
      paymentMethod: payment.method.name,
      paidAmount: payment.amount,
      debitAmount: payment.owedAfter,
      invoiceNumber: payment.number,
      invoiceId: invoice.id,
      createdAt: payment.paidAt.toISOString(),
      transactionId: payment.transactionId,
      receiptId: payment.receiptId,
    },
  }));
  // Leave out payments of 0. Such a payment only records that a return has lowered the customer's debt.
  const paid = payments
    .filter(({ amount }) => amount !== 0)
    .map(({ amount, method }) => ({ amount, PaymentMethod: method }));
  const madeAt = invoice.completedAt.toISOString();
  const terms = { taxation, payments: paid, restForCustomer: change, paymentDueDate: madeAt };
  const discounted = { generalDiscountAmount: discount.amount, generalDiscountType: discount.type };
  // The order matters: "Paid" comes after the spread, so that for a return it replaces any status
  // from `payableInvoice`.
  return {
    createdAt: madeAt,
    ...payableInvoice({ ...terms, ...discounted }, totals.total, customer !== undefined),
    ...(invoice.type === 'POSReturn' && { paymentStatus: 'Paid' }),
    // Some pages of the app read these records as `payableInvoices`, others as `PaymentToPayableInvoices`.
    payableInvoices: records,
    PaymentToPayableInvoices: records,
  };
}

/**
 * Returns an empty string for an unknown user, so that an invoice can still be shown if its user
 * isn't in the staff list.
 */
export function nameOf({ staff }: Merchant, userId: number): string {
  return staff.find(({ id }) => id === userId)?.name ?? '';
}

/**
 * Returns the payments of an invoice in the format that the app expects after it has sent a new sale. All other
 * responses use a different format.
 */
export function olderPaymentLines({ payments }: StoredInvoice) {
  // `isDefault` is derived from the method's type and replaces any stored value. Payments of 0
  // aren't filtered out here.
  return payments.map(({ amount, method, number, owedAfter }) => ({
    amount,
    PaymentMethod: { ...method, isDefault: method.type === 'Cash' },
    paymentNumber: number,
    displayPaymentNumber: number,
    debitAmount: owedAfter,
  }));
}
