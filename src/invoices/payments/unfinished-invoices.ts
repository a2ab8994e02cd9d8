import { computed, effect, inject, Service, signal } from '@angular/core';
import { MessageService } from '../../core/messages/message-service';
import { PaymentUnderWay } from '../../core/session/payment-under-way';
import { injectText } from '../../core/text/inject-text';
import { SalePaymentService } from '../../payment/sale-payment-service';
import { DebitPaymentService } from '../debit/debit-payment-service';
import { ReturnPaymentService } from '../returns/payment/return-payment-service';
import type { InvoicePayments } from './invoice-payments';

/**
 * Reminds the cashier of returns and debt payments that were started but not finished, for example because the app was
 * closed. The reminder lists the invoice numbers, so that the cashier can find the invoices.
 */
@Service()
export class UnfinishedInvoices {
  private readonly sales = inject(SalePaymentService);
  private readonly debits = inject(DebitPaymentService);
  private readonly returns = inject(ReturnPaymentService);
  private readonly messages = inject(MessageService);
  private readonly underWay = inject(PaymentUnderWay);
  private readonly text = injectText();

  private readonly mayShow = signal(false);
  private readonly lines = computed(
    () => [
      ...linesOf(this.debits, this.text('Payment not finished')),
      ...linesOf(this.returns, this.text('Return not finished')),
    ],
    { equal: (before, now) => String(before) === String(now) },
  );

  constructor() {
    effect((onCleanup) => {
      const lines = this.mayShow() ? this.lines() : [];
      if (lines.length > 0) onCleanup(this.showWhenNoPaymentRuns(lines));
    });
  }

  recover(): void {
    for (const payments of [this.debits, this.returns]) {
      payments.recover().catch((error: unknown) => {
        console.error('Unfinished debt payments or returns could not be loaded. The app will retry.', error);
      });
    }
  }

  async showUnfinished(): Promise<void> {
    // Show the reminder about unfinished payments last. Loading these payments can show other messages, and each new
    // message would cover the reminder.
    try {
      await Promise.all([this.sales, this.debits, this.returns].map((payments) => payments.recover()));
    } finally {
      // Allow the reminder of unfinished payments even if loading them has failed. The app tries to load them again
      // later, and the reminder appears as soon as they are loaded.
      this.mayShow.set(true);
    }
  }

  /**
   * Shows a message with these lines as soon as no payment is running. Call the returned function to close the message,
   * or to cancel it if it hasn't appeared yet.
   */
  private showWhenNoPaymentRuns(lines: readonly string[]): () => void {
    let isOver = false;
    const told = this.underWay
      .whenOver()
      .then(() =>
        isOver ? undefined : this.messages.errorList([...lines, this.text('Finish it from the invoice')]),
      );
    return () => {
      isOver = true;
      void told.then((close) => close?.());
    };
  }
}

function linesOf<Request, Answer>(
  { cashierTasks, open, saleNumberOf }: InvoicePayments<Request, Answer>,
  text: string,
): string[] {
  return [...cashierTasks().keys()].map((id) => {
    const request = open().get(id)?.record.request;
    const number = request && saleNumberOf(request);
    return number ? `${text}: ${number}` : text;
  });
}
