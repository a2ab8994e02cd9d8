import { HttpErrorResponse } from '@angular/common/http';
import { firstValueFrom, fromEvent, takeUntil, timeout } from 'rxjs';
import { ANSWER_LIMIT_MS } from '../../core/http/answer-of';
import { inBackground } from '../../core/http/back-end-request';
import type { RegisterService, SoldInvoice } from '../../registers/register-service';
import type { LegacyPosInvoice } from '../../invoices/legacy-pos-invoice';
import type { Outcome } from '../record/payment-driver';
import type { SaleAnswer, SaleRequest } from './sale-request';

/** Only these mean that the back end has looked at the sale and doesn’t store it. */
const REFUSALS = [400, 409, 422];

/** Sends a sale, and gives its outcome; nothing when nobody knows whether it was stored. */
export async function sendSale(
  registers: RegisterService,
  { registerId, family, body }: SaleRequest,
  { stop, isAwaited }: { readonly stop: AbortSignal; readonly isAwaited: boolean },
): Promise<Outcome<SaleAnswer> | undefined> {
  try {
    const answer = await firstValueFrom(
      registers
        .sell(registerId, { ...body }, family === 'newer', isAwaited ? undefined : inBackground())
        .pipe(timeout(ANSWER_LIMIT_MS), takeUntil(fromEvent(stop, 'abort'))),
      { defaultValue: undefined },
    );
    const stored = answer && readAnswer(answer);
    return stored && { type: 'stored', answer: stored };
  } catch (error) {
    return readRefusal(error);
  }
}

/** A proxy or a log-in page may answer as well: only a number says that the sale is stored. */
function readAnswer(answer: LegacyPosInvoice | Partial<SoldInvoice>): SaleAnswer | undefined {
  if ('invoiceNumber' in answer) {
    const number = String(answer.displayInvoiceNumber ?? answer.invoiceNumber);
    return number ? { number, status: answer.status, invoice: answer } : undefined;
  }
  const invoice = 'data' in answer ? answer.data?.invoiceSnapshot : undefined;
  return invoice?.invoiceNumber ? { number: invoice.invoiceNumber, invoice } : undefined;
}

function readRefusal(error: unknown): Outcome<SaleAnswer> | undefined {
  if (!(error instanceof HttpErrorResponse) || !REFUSALS.includes(error.status)) return undefined;
  const message = (error.error as { readonly message?: unknown } | null)?.message;
  if (typeof message !== 'string' || message === '') return undefined;
  return { type: 'refused', message, isRegisterClosed: /register.*not open/i.test(message) };
}
