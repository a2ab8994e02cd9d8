import { inject, Service } from '@angular/core';
import { MessageService } from '../../../core/messages/message-service';
import { formatAmount } from '../../../core/money/money-helpers';
import { UsageEvents } from '../../../core/session/usage-events';
import { injectText } from '../../../core/text/inject-text';
import { PosRebornApiService } from '../../../offline/pos-reborn-api-service';
import { type CardPurchase, nextRefund, refundNotes } from '../../../payment/record/card-purchases';
import { outcomeOf } from '../../../payment/record/outcome-of';
import type { PaymentRecord } from '../../../payment/record/payment-record';
import { rowOf } from '../../../payment/record/payment-record-store';
import { returnNote } from '../../../payment/record/sold-carts';
import { createPrintNote } from '../../../receipts/print-notes';
import { ReceiptPrinter } from '../../../receipts/receipt-printer';
import type { LegacyPosInvoice } from '../../../receipts/record/legacy-pos-invoice';
import { RegisterService } from '../../../registers/register-service';
import { InvoicePayments } from '../../payments/invoice-payments';
import { CardRefundService } from './card-refund-service';
import type { ReturnRequest } from './return-request';

/**
 * A return for which the customer gets a refund. Contains all the data that the app needs to pay the refund and record
 * the return, even after a restart.
 */
export interface PaidReturn extends ReturnRequest {
  readonly total: number;
  /**
   * The part of the refund in SAR that the customer gets in cash. Missing in returns that an older version of the app
   * has stored.
   */
  readonly cash?: number;
  readonly refundedSale: RefundedSale;
}

/**
 * The sale whose products are returned. `purchases` are the card payments that can be refunded. In returns that an
 * older version of the app has stored, `purchases` is missing.
 */
interface RefundedSale {
  readonly userId: number;
  readonly number?: string;
  readonly purchases?: readonly CardPurchase[];
}

interface ReturnAnswer {
  readonly number: string;
  /**
   * The data for the return's receipt. Missing if the answer comes from the back end's newer API. The app then doesn't
   * print a receipt.
   */
  readonly invoice?: LegacyPosInvoice;
  /**
   * Whether the back end recorded the return only after the app had told the cashier not to hand out cash yet. The
   * cashier may be serving another customer by then.
   */
  readonly isLate?: boolean;
}

type ReturnRecord = PaymentRecord<PaidReturn, ReturnAnswer>;

/**
 * Refunds customers for returned products, and stores the returns in the back end. Each return is refunded and stored
 * only once, even if a request fails and is sent again.
 */
@Service()
export class ReturnPaymentService extends InvoicePayments<PaidReturn, ReturnAnswer> {
  constructor() {
    const registers = inject(RegisterService);
    const newerBackEnd = inject(PosRebornApiService);
    const cards = inject(CardRefundService);
    const receipts = inject(ReceiptPrinter);
    const messages = inject(MessageService);
    const usage = inject(UsageEvents);
    const text = injectText();
    super({
      kind: 'return',
      // The cashier can always try again to finish a return, even after the back end has refused it. If a part of the
      // money was already refunded to the card, the next attempt refunds only the rest.
      isAbandoned: () => false,
      nextCharge: ({ request, charges }, missing) =>
        nextRefund(request.refundedSale.purchases ?? [], charges, missing),
      charge: async ({ request }, part) => {
        const isApproved = await cards.refund(part, request.refundedSale.userId);
        return isApproved === undefined ? undefined : { isApproved };
      },
      send: async ({ request: { toNewerBackEnd, registerId, body } }, stop, context) => {
        const outcome = await (toNewerBackEnd
          ? outcomeOf(newerBackEnd.return(body, context), readAnswer, stop)
          : outcomeOf(
              registers.returnOrder<LegacyPosInvoice | null>(registerId, body, context),
              readOlderAnswer,
              stop,
            ));
        // `context` is missing only for the first request after the tap on "Return". The answer to any later request is
        // late.
        return context && outcome?.type === 'stored'
          ? { ...outcome, answer: { ...outcome.answer, isLate: true } }
          : outcome;
      },
      saleNumberOf: ({ refundedSale }) => refundedSale.number,
      refusalText: (number) =>
        text(
          'The return for invoice {{number}} could not be recorded, so don’t hand out cash. Try the return again.',
          { number },
        ),
      notes: (record) => {
        const { answer, request } = record;
        const reminder = cashReminder(record);
        return [
          ...(answer ? [returnNote(answer.number, reminder ? 0 : request.cash)] : []),
          ...(reminder ? [rowOf(reminder)] : []),
          ...(answer?.invoice ? [createPrintNote(answer.invoice)] : []),
          ...refundNotes(record, request.refundedSale.number ?? ''),
        ];
      },
      reminderOf: ({ answer, request: { cash = 0, refundedSale } }) =>
        answer && {
          header: text('Invoice Returned Successfully'),
          subHeader: refundedSale.number,
          message: text('Now give the customer of this invoice {{amount}} SAR in cash.', {
            amount: formatAmount(cash),
          }),
          buttons: [{ text: text('Money given back'), id: 'cash-handed-out' }],
        },
      ended: (record) => {
        const { answer, request } = record;
        const done = text('Invoice Returned Successfully');
        const reminder = cashReminder(record);
        if (reminder) void this.remind(reminder);
        else void messages.returned(answer?.isLate ? `${done} ${request.refundedSale.number ?? ''}` : done);
        usage.log('return', { action: 'actual_returned' });
        if (answer?.invoice) receipts.print(answer.invoice);
      },
    });
  }
}

/**
 * Returns the record that reminds the cashier to hand out the cash for a return, if the back end recorded the return
 * only after the cashier was told to wait. Otherwise, returns `undefined`.
 */
function cashReminder(record: ReturnRecord): ReturnRecord | undefined {
  const { answer, request } = record;
  const isDue = answer?.isLate === true && (request.cash ?? 0) > 0;
  return isDue ? { ...record, id: answer.number, state: 'ended' } : undefined;
}

/**
 * Reads the invoice number of a return from the back end's answer. Returns `undefined` if there is no number, because
 * only this number proves that the return was stored.
 */
function readAnswer(answer: unknown): ReturnAnswer | undefined {
  const { data } = (answer ?? {}) as { readonly data?: { readonly invoiceNumber?: number | string } };
  return data?.invoiceNumber ? { number: String(data.invoiceNumber) } : undefined;
}

function readOlderAnswer(invoice: LegacyPosInvoice | null): ReturnAnswer | undefined {
  return invoice?.invoiceNumber ? { number: String(invoice.invoiceNumber), invoice } : undefined;
}
