import { Payments } from '../../payment/payments';
import type { PaymentRecord } from '../../payment/record/payment-record';

type TerminalShare = Pick<PaymentRecord, 'terminal' | 'share'>;

/** Moves money for earlier sales: what customers still owe, or what they get back. */
export class InvoicePayments<Request, Answer> extends Payments<Request, Answer> {
  pay(saleId: string, request: Request, { terminal, share }: TerminalShare): Promise<void> {
    return this.take({ id: saleId, request, terminal, share });
  }
}
