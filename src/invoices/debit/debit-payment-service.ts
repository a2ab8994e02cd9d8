import { inject, Service, signal } from '@angular/core';
import { MessageService } from '../../core/messages/message-service';
import { SessionEvents } from '../../core/session/session-events';
import { injectText } from '../../core/text/inject-text';
import { purchaseNotes } from '../../payment/record/card-purchases';
import { outcomeOf } from '../../payment/record/outcome-of';
import { NearPayService } from '../../payment/terminal/near-pay-service';
import { SurepayService } from '../../payment/terminal/surepay-service';
import { InvoiceHttpService } from '../invoice-http-service';
import { InvoicePayments } from '../payments/invoice-payments';
import type { DebitRequest } from './debit-request';

/**
 * An empty type, because the app doesn't need the content of the answer, only the fact that the back end has answered.
 */
type DebitAnswer = Readonly<Record<string, never>>;

/**
 * Takes payments for the debts that customers have from earlier sales. Each payment is charged and recorded only once.
 */
@Service()
export class DebitPaymentService extends InvoicePayments<DebitRequest, DebitAnswer> {
  private readonly settledSales = signal<ReadonlySet<number>>(new Set());
  /**
   * The IDs of the sales that this device knows to be paid off. The newer API family ignores returns when it lists
   * debts, so its list may still show a debt for these sales.
   */
  readonly paidOffSaleIds = this.settledSales.asReadonly();

  constructor() {
    const invoices = inject(InvoiceHttpService);
    const nearPay = inject(NearPayService);
    const surepay = inject(SurepayService);
    const messages = inject(MessageService);
    const text = injectText();
    super({
      kind: 'debit',
      charge: async ({ terminal, request }, { amount }) => {
        const answer = await (terminal === 'surepay'
          ? surepay.charge(amount / 100)
          : nearPay.purchaseVelmoPay(amount / 100, request.reference));
        if (answer?.message) void messages.error(answer.message);
        return answer && { isApproved: answer.isApproved };
      },
      isAbandoned: ({ state }) => state === 'refused',
      send: async ({ request }, stop, context) => {
        const { body, saleNumber: number = '', toNewerBackEnd } = request;
        const answer = invoices.receiveDebit(body, toNewerBackEnd, context);
        const outcome = await outcomeOf(answer, readAnswer, stop);
        // `context` marks a retry in the background. The payment dialog may be closed by then, so a message has to tell
        // the cashier that the payment wasn't recorded.
        if (context && outcome?.type === 'refused') {
          const key =
            'The payment for invoice {{number}} could not be recorded, so the customer still owes it. Receive it again, or give the money back.';
          void messages.errorList([text(key, { number }), outcome.message]);
        }
        return outcome;
      },
      notes: (record) => {
        const { saleNumber, reference } = record.request;
        return record.answer && saleNumber ? purchaseNotes(record, saleNumber, reference) : [];
      },
      ended: () => void messages.normal(text('Debit received successfully')),
    });
    inject(SessionEvents).signedOut.subscribe(() => this.settledSales.set(new Set()));
  }

  markPaidOff(saleId: number): void {
    this.settledSales.update((ids) => new Set(ids).add(saleId));
  }
}

/** Returns `undefined` for an answer that isn't JSON. Such an answer may come from a proxy instead of the back end. */
function readAnswer(answer: unknown): DebitAnswer | undefined {
  return typeof answer === 'object' && answer !== null ? {} : undefined;
}
