import { PrecisionMath } from '../../core/money/precision-math';
import type { LegacyPosInvoice } from '../../receipts/record/legacy-pos-invoice';
import type { RegisterPaymentMethod } from '../../registers/register-types';
import type { Register } from '../../registers/register-types';
import { isNewer, type RebornInvoice, type SaleWithReturns } from '../reborn-invoice';
import { getSaleDebitAmount, olderDebitAmount, paidAmountOf, settledByReturns } from '../sale-debit-amount';

/**
 * A sale for which the customer still owes money. The back end has an older and a newer API, and only the newer one
 * sends the sale together with its returns.
 */
export type SaleToPayOff = LegacyPosInvoice | SaleWithReturns;

/**
 * The request that records a debt payment in the back end. If the back end doesn't answer, the app sends exactly the
 * same request again.
 */
export interface DebitRequest {
  readonly toNewerBackEnd: boolean;
  /**
   * The ID of this payment. If the app sends the request twice, the back end recognises this ID and records the payment
   * only once.
   */
  readonly reference: string;
  /** The number on the sale's receipt. It is missing in requests that an older version of the app has stored. */
  readonly saleNumber?: string;
  readonly body: object;
}

interface Received {
  readonly amount: number;
  readonly method: RegisterPaymentMethod;
  readonly register: Register;
}

export function debitAmountOf(sale: SaleToPayOff): number {
  return isNewer(sale) ? getSaleDebitAmount(sale) : olderDebitAmount(sale.PayableInvoice);
}

export function buildDebitRequest(sale: SaleToPayOff, received: Received, reference: string): DebitRequest {
  const toNewerBackEnd = isNewer(sale);
  const body = toNewerBackEnd ? newerBody(sale, received) : olderBody(sale, received);
  const saleNumber = String((isNewer(sale) ? sale.sellInvoice : sale).invoiceNumber);
  return { toNewerBackEnd, reference, saleNumber, body: { ...body, transactionReferenceId: reference } };
}

function olderBody(sale: LegacyPosInvoice, { amount, method, register }: Received) {
  const { PayableInvoice: payable, Customer: customer, totalTaxInclusive: total } = sale;
  const settled = settledByReturns(payable);
  const debit = olderDebitAmount(payable);
  const totalPaid = PrecisionMath.add(payable.paidAmount, settled);
  const debitAfterPayment = PrecisionMath.subtract(debit, amount);
  return {
    customerId: customer?.id ?? sale.customerId,
    customerName: customer?.name ?? sale.customerName,
    invoicesDetails: [
      {
        id: sale.id,
        invoiceNumber: sale.invoiceNumber,
        status: payable.paymentStatus,
        total,
        totalPaid,
        debit,
        amount,
        showAmount: String(Math.round(amount)),
        statusAfterPayment: payable.paymentStatus,
        totalPaidAfterPayment: PrecisionMath.add(totalPaid, amount),
        debitAfterPayment,
        uri: `invoices/return-stocks/${sale.invoiceNumber}`,
        min: 0,
        max: PrecisionMath.subtract(total, settled),
      },
    ],
    paymentMethod: method,
    note: '',
    totalPaid: amount,
    totalDebitBeforePayment: debit,
    totalDebitAfterPayment: debitAfterPayment,
    registerId: register.id,
  };
}

function newerBody(sale: SaleWithReturns, { amount, method, register }: Received) {
  const { sellInvoice } = sale;
  const customerId = sellInvoice.customer?.id ?? null;
  return {
    customerId,
    paymentMethod: method,
    note: '',
    stockLocationId: register.stockLocationId,
    invoices: [
      {
        amount,
        createdAt: new Date().toISOString(),
        customerId,
        debitAmount: getSaleDebitAmount(sale),
        id: sellInvoice.id,
        invoiceNumber: sellInvoice.invoiceNumber,
        paidAmount: paidAmountOf(sellInvoice),
        paymentMethod: paymentTypes(sellInvoice),
        total: Number(sellInvoice.total),
        type: 'Sale',
      },
    ],
    registerId: register.id,
  };
}

function paymentTypes({ invoicePayments }: RebornInvoice): string {
  return invoicePayments.map(({ paymentMethodType }) => paymentMethodType).join(', ');
}
