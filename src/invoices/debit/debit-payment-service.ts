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
 * The back end's answer to a debt payment. The type has no fields, because the app only needs to know that the back end
 * has answered.
 */
type DebitAnswer = Readonly<Record<string, never>>;

/**
 * Takes payments for earlier sales that haven't been paid in full. Each payment is taken and recorded only once, even
 * if a request fails and is sent again.
 */
@Service()
export class DebitPaymentService extends InvoicePayments<DebitRequest, DebitAnswer> {
  private readonly settledSales = signal<ReadonlySet<number>>(new Set());
  /**
   * The IDs of sales that are fully paid. The invoice list uses them to hide debts that the back end still reports by
   * mistake, because it doesn't always subtract returned products.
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
      send: ({ request: { body, toNewerBackEnd } }, stop, context) =>
        outcomeOf(invoices.receiveDebit(body, toNewerBackEnd, context), readAnswer, stop),
      saleNumberOf: ({ saleNumber }) => saleNumber,
      paymentIdOf: ({ reference }) => reference,
      refusalText: (number) =>
        text(
          'The payment for invoice {{number}} was received but not recorded. Record it again without taking more money, or give the money back.',
          { number },
        ),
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

/**
 * Checks that the answer to a debt payment comes from the back end. Returns an empty object for any JSON object,
 * because the app needs nothing from its content. Returns `undefined` for other answers: they may come from a proxy, so
 * they don't prove that the payment was recorded.
 */
function readAnswer(answer: unknown): DebitAnswer | undefined {
  return typeof answer === 'object' && answer !== null ? {} : undefined;
}
