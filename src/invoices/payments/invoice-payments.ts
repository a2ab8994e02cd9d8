import { inject } from '@angular/core';
import type { AlertContent } from '../../core/messages/alert-service';
import { MessageService } from '../../core/messages/message-service';
import { injectText } from '../../core/text/inject-text';
import { type PaymentKindOperations, Payments } from '../../payment/payments';
import type { PaymentRecord, TerminalShare } from '../../payment/record/payment-record';

interface InvoicePaymentOperations<Request, Answer> extends PaymentKindOperations<Request, Answer> {
  /** Returns the invoice number of the earlier sale. Missing in requests that an older version of the app has stored. */
  readonly saleNumberOf: (request: Request) => string | undefined;
  /**
   * Returns the ID of a debt payment. The ID of the invoice isn't enough to tell the payments apart, because a customer
   * can pay a debt in several parts. Missing for returns.
   */
  readonly paymentIdOf?: (request: Request) => string;
  /** Returns the translated message for the cashier if the back end has refused the payment. */
  refusalText(saleNumber: string): string;
}

/** Handles payments for earlier sales: debt payments, and refunds for returned products. */
export class InvoicePayments<Request, Answer> extends Payments<Request, Answer> {
  readonly saleNumberOf: (request: Request) => string | undefined;

  constructor(operations: InvoicePaymentOperations<Request, Answer>) {
    const messages = inject(MessageService);
    const text = injectText();
    const refusalOf = ({ request }: PaymentRecord<Request, Answer>) =>
      operations.refusalText(operations.saleNumberOf(request) ?? '');
    const refusalReminder = (record: PaymentRecord<Request, Answer>): AlertContent => ({
      header: text('Payment not finished'),
      subHeader: text(record.message ?? ''),
      message: refusalOf(record),
      buttons: [{ text: text('I will settle this payment') }],
    });
    super({
      ...operations,
      send: async (record, stop, context) => {
        const outcome = await operations.send(record, stop, context);
        // `context` is only set when the app repeats the request in the background. By then, the cashier may have
        // closed the payment dialog, so show a message if the back end refuses the payment.
        if (context && outcome?.type === 'refused') {
          const { message } = outcome;
          const id = operations.paymentIdOf?.(record.request);
          // The customer has paid a debt, but not through a card terminal of this device. Nothing else would remind the
          // cashier of this money after a restart.
          if (id && record.share === 0) void this.remind({ ...record, id, state: 'ended', message });
          else void messages.errorList([refusalOf(record), text(message)]);
        }
        return outcome;
      },
      reminderOf: (record) =>
        operations.reminderOf?.(record) ?? (record.share === 0 ? refusalReminder(record) : undefined),
    });
    this.saleNumberOf = operations.saleNumberOf;
  }

  pay(saleId: string, request: Request, { terminal, share }: TerminalShare): Promise<void> {
    return this.runPayment({ id: saleId, request, terminal, share });
  }
}
