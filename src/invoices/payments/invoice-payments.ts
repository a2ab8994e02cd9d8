import { Payments } from '../../payment/payments';

/** Moves money for earlier sales, which only a phone’s terminal does: what customers still owe, or what they get back. */
export class InvoicePayments<Request, Answer> extends Payments<Request, Answer> {
  /** The terminal moves `cardShare`, in riyals. */
  pay(saleId: string, request: Request, cardShare: number): Promise<void> {
    const share = Math.round(cardShare * 100);
    return this.take({ id: saleId, request, share, terminal: share > 0 ? 'softpos' : undefined });
  }
}
