import { InvoiceType, SOFTPOS_METHOD_NAME, type TaxationType } from '../core/app-constants';
import type { InvoiceRow, OlderInvoiceRow } from './invoice-http-service';
import { PrecisionMath } from '../core/money/precision-math';
import { olderDebitAmount, paidAmountOf } from './sale-debit-amount';

/** What the list shows of an invoice, whichever back end keeps it. */
export interface ListedInvoice {
  readonly id: number;
  readonly number: string;
  readonly createdAt: string;
  readonly kind: 'Sale' | 'Sell' | 'Return';
  /** names of the payment methods, each once */
  readonly paymentMethods: readonly string[];
  readonly total: number;
  readonly paid: number;
  /** The newer back end lists no returns with a sale: the real debt may be smaller. */
  readonly debt: number;
  readonly taxation?: TaxationType;
  /** Paid at the phone's terminal, which wrote a receipt of its own. */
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
    ...(isPaidByCard && { cardPayment: { receiptId: payment?.Payment.receiptId } }),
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
