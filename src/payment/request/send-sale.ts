import type { HttpContext } from '@angular/common/http';
import type { InvoiceSnapshot } from '../../calc/pos-core/snapshot/invoice-snapshot-types';
import type { LegacyPosInvoice } from '../../receipts/record/legacy-pos-invoice';
import type { RegisterService } from '../../registers/register-service';
import { outcomeOf } from '../record/outcome-of';
import type { Outcome } from '../record/payment-driver';
import type { SaleAnswer, SaleRequest } from './sale-request';

/** What the back end's newer API returns after the app has sent it a sale. */
interface SoldInvoice {
  readonly data: { readonly invoiceSnapshot: InvoiceSnapshot };
}

/**
 * What the back end's older or newer API answers when the app sends a sale. Check each field before using it, because
 * the response may come from a proxy or a log-in page instead of the back end.
 */
type Answer = LegacyPosInvoice | Partial<SoldInvoice> | null;

/**
 * Sends a sale and returns its outcome. Returns `undefined` if it isn't known whether the back end has stored the sale.
 */
export function sendSale(
  registers: RegisterService,
  { registerId, family, body }: SaleRequest,
  stop: AbortSignal,
  context?: HttpContext,
): Promise<Outcome<SaleAnswer> | undefined> {
  const answer = registers.sell<Answer>(registerId, { ...body }, family === 'newer', context);
  return outcomeOf(answer, readAnswer, stop);
}

/**
 * Reads the back end's response to the request for a sale. Returns `undefined` if the response has no invoice number,
 * because only this number proves that the sale was stored.
 */
function readAnswer(answer: Answer): SaleAnswer | undefined {
  if (!answer) return undefined;
  if ('invoiceNumber' in answer) {
    const number = String(answer.displayInvoiceNumber ?? answer.invoiceNumber);
    return number ? { number, status: answer.status, invoice: answer } : undefined;
  }
  const invoice = 'data' in answer ? answer.data?.invoiceSnapshot : undefined;
  return invoice?.invoiceNumber ? { number: invoice.invoiceNumber, invoice } : undefined;
}
