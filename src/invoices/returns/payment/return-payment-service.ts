import { inject, Service } from '@angular/core';
import { CommonService } from '../../../core/common-service';
import { injectText } from '../../../core/text/inject-text';
import { PosRebornApiService } from '../../../offline/pos-reborn-api-service';
import { type CardPurchase, nextRefund, refundNotes } from '../../../payment/record/card-purchases';
import { outcomeOf } from '../../../payment/record/outcome-of';
import { returnNote } from '../../../payment/record/sold-carts';
import { paperNote } from '../../../receipts/paper-notes';
import { ReceiptPrinter } from '../../../receipts/receipt-printer';
import { RegisterService } from '../../../registers/register-service';
import type { LegacyPosInvoice } from '../../../receipts/record/legacy-pos-invoice';
import { InvoicePayments } from '../../payments/invoice-payments';
import { CardRefundService } from './card-refund-service';
import type { ReturnRequest } from './return-request';

/** A return with what has to be known of it after a restart. */
export interface PaidReturn extends ReturnRequest {
  readonly total: number;
  readonly refundedSale: RefundedSale;
}

/** Whose card payment is paid back. Returns that an older version of the app has left don't know its purchases. */
interface RefundedSale {
  readonly userId: number;
  readonly number?: string;
  readonly purchases?: readonly CardPurchase[];
}

interface ReturnAnswer {
  readonly number: string;
  /** for its receipt; the newer back end's returns have none */
  readonly invoice?: LegacyPosInvoice;
}

/** Pays back what customers had paid, and brings the goods to the books: each return once. */
@Service()
export class ReturnPaymentService extends InvoicePayments<PaidReturn, ReturnAnswer> {
  constructor() {
    const registers = inject(RegisterService);
    const newerBackEnd = inject(PosRebornApiService);
    const cards = inject(CardRefundService);
    const receipts = inject(ReceiptPrinter);
    const common = inject(CommonService);
    const text = injectText();
    super({
      kind: 'return',
      // What the terminal has paid back for a refused return counts for the next one.
      isOver: () => false,
      nextCharge: ({ request, charges }, missing) =>
        nextRefund(request.refundedSale.purchases ?? [], charges, missing),
      charge: async ({ request }, part) => {
        const isApproved = await cards.refund(part, request.refundedSale.userId);
        return isApproved === undefined ? undefined : { isApproved };
      },
      send: ({ request: { toNewerBackEnd, registerId, body } }, stop, context) =>
        toNewerBackEnd
          ? outcomeOf(newerBackEnd.return(body, context), readAnswer, stop)
          : outcomeOf(
              registers.returnOrder<LegacyPosInvoice | null>(registerId, body, context),
              readOlderAnswer,
              stop,
            ),
      notes: (record) => [
        ...(record.answer ? [returnNote(record.answer.number)] : []),
        ...(record.answer?.invoice ? [paperNote(record.answer.invoice)] : []),
        ...refundNotes(record, record.request.refundedSale.number ?? ''),
      ],
      ended: ({ answer }) => {
        void common.returnMessage(text('Invoice Returned Successfully'));
        common.logEvent('return', { action: 'actual_returned' });
        if (answer?.invoice) receipts.print(answer.invoice);
      },
    });
  }
}

/** Only an answer with an invoice number is one of the back end’s. */
function readAnswer(answer: unknown): ReturnAnswer | undefined {
  const { data } = (answer ?? {}) as { readonly data?: { readonly invoiceNumber?: number | string } };
  return data?.invoiceNumber ? { number: String(data.invoiceNumber) } : undefined;
}

function readOlderAnswer(invoice: LegacyPosInvoice | null): ReturnAnswer | undefined {
  return invoice?.invoiceNumber ? { number: String(invoice.invoiceNumber), invoice } : undefined;
}
