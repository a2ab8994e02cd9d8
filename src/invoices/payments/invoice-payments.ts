import { Payments } from '../../payment/payments';
import type { TerminalShare } from '../../payment/record/payment-record';

/** Moves money for earlier sales: what customers still owe, or what they get back. */
export class InvoicePayments<Request, Answer> extends Payments<Request, Answer> {
  pay(saleId: string, request: Request, { terminal, share }: TerminalShare): Promise<void> {
    return this.take({ id: saleId, request, terminal, share });
  }
}
