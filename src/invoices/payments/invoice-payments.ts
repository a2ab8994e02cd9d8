import { Payments } from '../../payment/payments';
import type { TerminalShare } from '../../payment/record/payment-record';

/** Handles payments for earlier sales: debt payments, and refunds for returned products. */
export class InvoicePayments<Request, Answer> extends Payments<Request, Answer> {
  pay(saleId: string, request: Request, { terminal, share }: TerminalShare): Promise<void> {
    return this.runPayment({ id: saleId, request, terminal, share });
  }
}
