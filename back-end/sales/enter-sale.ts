import { createMappedCustomerInvoice } from '../../src/calc/service-common/pos-invoice/customer-invoice';
import type { PosInvoice } from '../../src/calc/service-common/pos-invoice/pos-invoice';
import type { SalePayment } from '../../src/calc/service-common/pos-invoice/sale-request';
import { round, sum } from '../amounts';
import type { BackEnd, Merchant, Register, Shift, ShiftPayment } from '../state';
import {
  openAmount,
  type InvoiceEntry,
  type SoldTo,
  type StoredInvoice,
  type StoredPayment,
} from './invoice-book';
import type { OlderSale } from './read-older-sale';
import type { ReceiptFacts } from './receipt-facts';
import { takeFromStock } from './take-from-stock';

/** What the book takes over from a sale as it was sent. */
export type SaleTerms = Pick<
  OlderSale,
  | 'transactionReferenceId'
  | 'taxation'
  | 'sellType'
  | 'payments'
  | 'restForCustomer'
  | 'generalDiscountType'
  | 'generalDiscountAmount'
  | 'promotionGroups'
  | 'salesman'
  | 'supplyDate'
  | 'notes'
>;

interface CompletedSale {
  readonly sale: SaleTerms;
  readonly register: Register;
  /** The one that was open when it was sold; it may have closed since. */
  readonly shift: Shift | undefined;
  readonly userId: number;
  readonly customer: SoldTo | undefined;
  readonly invoice: PosInvoice;
  readonly receipt: ReceiptFacts;
}

/** A sale's effects: the invoice in the book, less stock, and money in the shift. */
export function enterSale(backEnd: BackEnd, merchant: Merchant, completed: CompletedSale): StoredInvoice {
  const { register, shift, invoice } = completed;
  const stored = merchant.invoices.add(entryOf(merchant, completed));
  takeFromStock(backEnd, merchant, invoice.VariantToInvoices, register.locationId);
  shift?.entries.push({
    kind: 'sale',
    withoutTax: stored.totals.withoutTax,
    tax: stored.totals.tax,
    discount: stored.totals.discounts,
    payments: keptMoney(stored),
    unpaid: openAmount(stored),
  });
  return stored;
}

function entryOf(merchant: Merchant, completed: CompletedSale): InvoiceEntry {
  const { sale, register, shift, userId, customer, invoice, receipt } = completed;
  const figures = createMappedCustomerInvoice(invoice, {});
  const total = invoice.totalTaxInclusive;
  return {
    type: 'POSSale',
    reference: sale.transactionReferenceId,
    number: receipt.number,
    printedNumber: receipt.printedNumber,
    orderNumber: receipt.orderNumber,
    completedAt: receipt.completedAt,
    isOfflineFirst: receipt.isFromDevice,
    registerId: register.id,
    shiftId: shift?.id ?? null,
    locationId: register.locationId,
    userId,
    salesman: sale.salesman,
    customer,
    taxation: sale.taxation,
    sellType: sale.sellType,
    discount: { type: sale.generalDiscountType, amount: sale.generalDiscountAmount },
    promotionGroups: sale.promotionGroups,
    lines: figures.VariantToInvoices,
    totals: {
      subtotal: round(figures.subtotalExclusive),
      promotions: figures.totalPromotionsAmount,
      discounts: figures.totalDiscountExclusive,
      withoutTax: invoice.subTotalTaxExclusive,
      tax: invoice.totalTax,
      total,
    },
    taxes: figures.taxCategories,
    payments: paymentsOf(merchant, sale.payments, total, receipt),
    change: sale.restForCustomer,
    notes: sale.notes,
    supplyDate: sale.supplyDate,
    receiptSettings: receipt.settings,
  };
}

function paymentsOf(
  { paymentMethods }: Merchant,
  payments: readonly SalePayment[],
  total: number,
  { paymentNumbers, completedAt }: ReceiptFacts,
): StoredPayment[] {
  let open = total;
  return payments.map(({ amount, PaymentMethod: { id, name, type } }, position) => {
    open = Math.max(0, round(open - amount));
    return {
      number: paymentNumbers[position] ?? '',
      method: paymentMethods.find((method) => method.id === id) ?? { id, name, type },
      amount,
      openAfter: open,
      paidAt: completedAt,
      settledByReturns: 0,
    };
  });
}

/** What stays in the shop: change goes back out of the cash. */
function keptMoney({ payments, totals }: StoredInvoice): ShiftPayment[] {
  let change = Math.max(0, round(sum(payments.map(({ amount }) => amount)) - totals.total));
  return payments.flatMap(({ method, amount }) => {
    if (method.id === undefined) return [];
    const back = method.type === 'Cash' ? Math.min(change, amount) : 0;
    change = round(change - back);
    return { paymentMethodId: method.id, amount: round(amount - back) };
  });
}
