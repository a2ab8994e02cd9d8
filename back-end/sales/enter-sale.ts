/*
 * Records a completed sale in the merchant's invoice book and then applies its effects to the
 * stock and the shift. The calculated invoice and the request are first combined into one entry,
 * including payments with the debt left after each and lines with their unit cost. The effects are
 * kept in a separate step, because they may have to wait for a card payment. That step works with
 * the stored invoice, so storing must come first.
 */
import {
  createMappedCustomerInvoice,
  type CustomerRow,
} from '../../src/calc/service-common/pos-invoice/customer-invoice';
import type { PosInvoice } from '../../src/calc/service-common/pos-invoice/pos-invoice';
import type { SalePayment } from '../../src/calc/service-common/pos-invoice/sale-request';
import { round, sum } from '../amounts';
import type { BackEnd, Merchant, Register, Shift } from '../state';
import { terminalFacts } from '../terminals/card-terminals';
import {
  amountOwed,
  type InvoiceEntry,
  type SoldTo,
  type StoredInvoice,
  type StoredLine,
  type StoredPayment,
  type ReceiptFacts,
} from './invoice-book';
import { taxOf } from './line-figures';
import type { OlderSale } from './read-older-sale';
import { shiftPayments } from './shift-payments';
import { takeFromStock } from './take-from-stock';

/** The fields of a sale request that are stored without changes. */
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

/**
 * Everything that is known about a sale once it has been calculated. `sale` holds the terms from
 * the request, `invoice` the calculated lines and totals, and `receipt` the numbers and the time.
 */
interface CompletedSale {
  readonly sale: SaleTerms;
  readonly register: Register;
  /** The shift in which the sale was made. If the sale was made offline, the shift may already be closed. */
  readonly shift: Shift | undefined;
  readonly userId: number;
  readonly customer: SoldTo | undefined;
  readonly invoice: PosInvoice;
  readonly receipt: ReceiptFacts;
}

/**
 * Stores a sale, lowers the stock, and adds the payments to the shift. If a phone serves as the card terminal for this
 * sale, the stock and the shift don't change until the phone has charged the card.
 */
export function enterSale(backEnd: BackEnd, merchant: Merchant, completed: CompletedSale): StoredInvoice {
  const stored = merchant.invoices.add(entryOf(merchant, completed));
  // Nothing happens to the stock or the shift until this function is called, either directly below
  // or later through `holdUntilCharged`.
  const count = () => applySale(backEnd, merchant, completed, stored);
  // A sale that comes from a device with its receipt counts at once. Otherwise, a single payment
  // by phone holds back the whole sale, including any cash paid with it.
  const isCharged = completed.receipt.isFromDevice || !stored.payments.some(isByPhone);
  if (isCharged) count();
  else merchant.invoices.holdUntilCharged(stored, count);
  return stored;
}

const isByPhone = ({ method }: StoredPayment) => method.type === 'SoftPos';

/** Applies the effects of a sale: lowers the stock, and adds the payments to the shift. */
function applySale(
  backEnd: BackEnd,
  merchant: Merchant,
  { register, shift, invoice }: CompletedSale,
  stored: StoredInvoice,
): void {
  const { totals } = stored;
  // The change is the amount paid beyond the total. With a total of 45 and payments of 50, it is
  // 5. If the customer pays only 30, the difference is negative and the change is 0.
  const change = Math.max(0, round(sum(stored.payments.map(({ amount }) => amount)) - totals.total));
  takeFromStock(backEnd, merchant, invoice.VariantToInvoices, register.locationId);
  // Without a shift, the stock is still lowered but no shift entry is written.
  shift?.entries.push({
    kind: 'sale',
    withoutTax: totals.withoutTax,
    tax: totals.tax,
    discount: totals.discounts,
    payments: shiftPayments(stored.payments, change),
    unpaid: amountOwed(stored),
  });
}

function entryOf(merchant: Merchant, completed: CompletedSale): InvoiceEntry {
  const { sale, register, shift, userId, customer, invoice, receipt } = completed;
  const figures = createMappedCustomerInvoice(invoice, {});
  // The amount without tax is calculated below as this total minus the tax, so the stored amounts
  // fit together. The payments are also counted down from this total.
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
    lines: figures.VariantToInvoices.map((line) => storedLine(merchant, line)),
    totals: {
      subtotal: round(figures.subtotalExclusive),
      promotions: figures.totalPromotionsAmount,
      discounts: figures.totalDiscountExclusive,
      withoutTax: round(total - invoice.totalTax),
      tax: invoice.totalTax,
      total,
    },
    taxes: figures.taxCategories,
    payments: paymentsOf(merchant, userId, sale.payments, total, receipt),
    change: sale.restForCustomer,
    notes: sale.notes,
    supplyDate: sale.supplyDate,
    receiptSettings: receipt.settings,
  };
}

/**
 * Converts the payments of the request into stored payments. Payment numbers are matched by
 * position, so both lists must have the same order; a missing number becomes an empty string.
 */
function paymentsOf(
  merchant: Merchant,
  userId: number,
  payments: readonly SalePayment[],
  total: number,
  { paymentNumbers, completedAt }: ReceiptFacts,
): StoredPayment[] {
  // The amount still owed, lowered by one payment after another. With a total of 100 and payments
  // of 60 and 50, `owedAfter` is 40 and then 0, because an overpayment doesn't make it negative.
  let open = total;
  return payments.map(({ amount, PaymentMethod: { id, name, type } }, position) => {
    open = Math.max(0, round(open - amount));
    // The merchant's own record of the payment method takes priority. The details from the request
    // are used only if the id is unknown.
    const method = merchant.paymentMethods.find((known) => known.id === id) ?? { id, name, type };
    return {
      number: paymentNumbers[position] ?? '',
      method,
      amount,
      owedAfter: open,
      paidAt: completedAt,
      settledByReturns: 0,
      ...terminalFacts(merchant, userId, method),
    };
  });
}

function storedLine({ prices }: Merchant, line: CustomerRow): Omit<StoredLine, 'id'> {
  // The tax rate is stored as a percentage, so 15 becomes 0.15. A line without tax gets 0.
  const taxRate = (taxOf(line)?.rate ?? 0) / 100;
  // The stored cost never includes tax. If the merchant enters costs with tax, a cost of 23 at 15
  // % becomes 23 / 1.15 = 20.
  const cost = (line.newCost ?? 0) / (prices.costTaxation === 'Inclusive' ? 1 + taxRate : 1);
  // This is the cost of the extras for the whole line, so it is divided by the number of units
  // below. Six extras at a cost of 0.5 and a rate of 1 cost 3, which adds 1 to the unit cost of
  // each of three burgers.
  const extrasCost = sum(
    line.VariantToInvoiceExtras.map((extra) => (extra.cost ?? 0) * (extra.rate ?? 1) * extra.quantity),
  );
  return { ...line, unitCost: cost + extrasCost / line.quantity };
}
