import { inBackground } from '../../core/http/back-end-request';
import type { LegacyPosInvoice } from '../../receipts/record/legacy-pos-invoice';
import type { RegisterService, SoldInvoice } from '../../registers/register-service';
import { outcomeOf } from '../record/outcome-of';
import type { Outcome } from '../record/payment-driver';
import type { SaleAnswer, SaleRequest } from './sale-request';

/** Sends a sale, and gives its outcome; nothing when nobody knows whether it was stored. */
export function sendSale(
  registers: RegisterService,
  { registerId, family, body }: SaleRequest,
  { stop, isAwaited }: { readonly stop: AbortSignal; readonly isAwaited: boolean },
): Promise<Outcome<SaleAnswer> | undefined> {
  const context = isAwaited ? undefined : inBackground();
  return outcomeOf(registers.sell(registerId, { ...body }, family === 'newer', context), readAnswer, stop);
}

/** A proxy or a log-in page may answer as well: only a number says that the sale is stored. */
function readAnswer(answer: LegacyPosInvoice | Partial<SoldInvoice> | null): SaleAnswer | undefined {
  if (!answer) return undefined;
  if ('invoiceNumber' in answer) {
    const number = String(answer.displayInvoiceNumber ?? answer.invoiceNumber);
    return number ? { number, status: answer.status, invoice: answer } : undefined;
  }
  const invoice = 'data' in answer ? answer.data?.invoiceSnapshot : undefined;
  return invoice?.invoiceNumber ? { number: invoice.invoiceNumber, invoice } : undefined;
}
