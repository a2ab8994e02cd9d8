import type { HttpContext } from '@angular/common/http';
import type { LegacyPosInvoice } from '../../receipts/record/legacy-pos-invoice';
import type { InvoiceSnapshot } from '../../calc/pos-core/snapshot/invoice-snapshot-types';
import type { RegisterService } from '../../registers/register-service';
import { outcomeOf } from '../record/outcome-of';
import type { Outcome } from '../record/payment-driver';
import type { SaleAnswer, SaleRequest } from './sale-request';

/** The newer back end's answer to a sale. */
interface SoldInvoice {
  readonly data: { readonly invoiceSnapshot: InvoiceSnapshot };
}

/** Nothing of it is sure: a proxy or a log-in page may answer as well. */
type Answer = LegacyPosInvoice | Partial<SoldInvoice> | null;

/** Sends a sale, and gives its outcome; nothing when nobody knows whether it was stored. */
export function sendSale(
  registers: RegisterService,
  { registerId, family, body }: SaleRequest,
  stop: AbortSignal,
  context?: HttpContext,
): Promise<Outcome<SaleAnswer> | undefined> {
  const answer = registers.sell<Answer>(registerId, { ...body }, family === 'newer', context);
  return outcomeOf(answer, readAnswer, stop);
}

/** Only a number says that the sale is stored. */
function readAnswer(answer: Answer): SaleAnswer | undefined {
  if (!answer) return undefined;
  if ('invoiceNumber' in answer) {
    const number = String(answer.displayInvoiceNumber ?? answer.invoiceNumber);
    return number ? { number, status: answer.status, invoice: answer } : undefined;
  }
  const invoice = 'data' in answer ? answer.data?.invoiceSnapshot : undefined;
  return invoice?.invoiceNumber ? { number: invoice.invoiceNumber, invoice } : undefined;
}
