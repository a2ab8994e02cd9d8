import { InvoiceType, SOFTPOS_METHOD_NAME, type TaxationType } from '../core/app-constants';
import { PrecisionMath } from '../core/money/precision-math';
import type { InvoiceRow, OlderInvoiceRow } from './invoice-http-service';
import { olderDebitAmount, paidAmountOf } from './sale-debit-amount';

/**
 * An invoice as the invoice list shows it. The back end has an older and a newer API. Invoices from both APIs are
 * converted to this format.
 */
export interface ListedInvoice {
  readonly id: number;
  readonly number: string;
  readonly createdAt: string;
  readonly kind: 'Sale' | 'Sell' | 'Return';
  /** The names of the payment methods, without duplicates. */
  readonly paymentMethods: readonly string[];
  readonly total: number;
  readonly paid: number;
  /**
   * The amount that the customer still owes. This amount may be too high, because the newer of the back end's two APIs
   * doesn't subtract returned products.
   */
  readonly debt: number;
  readonly taxation?: TaxationType;
  /**
   * Only set if the customer paid by card on a phone that works as a card terminal. `receiptId` is the ID of the
   * receipt that the terminal created for this payment.
   */
  readonly cardPayment?: { readonly receiptId?: string };
}

export function fromOlderRow(row: OlderInvoiceRow): ListedInvoice {
  const { PayableInvoice: payable, totalTaxInclusive: total } = row;
  const debt = olderDebitAmount(payable);
  const payment = payable.PaymentToPayableInvoices?.find(
    ({ Payment }) => Payment.paymentMethod === SOFTPOS_METHOD_NAME,
  );
  const isPaidByCard = payable.paymentMethod?.includes(SOFTPOS_METHOD_NAME);
  return {
    id: row.id,
    number: String(row.invoiceNumber),
    createdAt: row.createdAt,
    kind: row.type === InvoiceType.POS_RETURN ? 'Return' : 'Sale',
    paymentMethods: [...new Set(payable.paymentMethod?.split(', '))],
    total,
    paid: PrecisionMath.subtract(total, debt),
    debt,
    taxation: payable.taxation,
    ...(isPaidByCard && { cardPayment: { receiptId: payment?.Payment.receiptId ?? undefined } }),
  };
}

export function fromRow(row: InvoiceRow): ListedInvoice {
  const paid = paidAmountOf(row);
  return {
    id: row.id,
    number: String(row.invoiceNumber),
    createdAt: row.createdAt,
    kind: row.isReturn ? 'Return' : 'Sell',
    paymentMethods: [...new Set(row.invoicePayments.map(({ paymentMethodType }) => paymentMethodType))],
    total: row.total,
    paid,
    debt: Math.max(0, PrecisionMath.subtract(row.total, paid)),
  };
}
