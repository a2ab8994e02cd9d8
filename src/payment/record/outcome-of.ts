import { HttpErrorResponse } from '@angular/common/http';
import { firstValueFrom, fromEvent, type Observable, takeUntil, timeout } from 'rxjs';
import { ANSWER_LIMIT_MS } from '../../core/http/answer-of';
import { refusalMessage } from '../../core/http/refusal-message';
import type { Outcome } from './payment-driver';

/** With these HTTP statuses, the back end has stored nothing. After any other error, it may have stored the request. */
const REFUSALS = [400, 409, 422];
const BELOW_COST = 422;

/** Sends a request. Resolves to `undefined` if it isn't known whether it was stored, for example after a timeout. */
export async function outcomeOf<Body, Answer>(
  request: Observable<Body>,
  read: (body: Body) => Answer | undefined,
  stop: AbortSignal,
): Promise<Outcome<Answer> | undefined> {
  try {
    const body = await firstValueFrom(
      request.pipe(timeout(ANSWER_LIMIT_MS), takeUntil(fromEvent(stop, 'abort'))),
      { defaultValue: undefined },
    );
    const answer = body === undefined ? undefined : read(body);
    return answer === undefined ? undefined : { type: 'stored', answer };
  } catch (error) {
    return refusalIn(error);
  }
}

function refusalIn(error: unknown): Extract<Outcome<never>, { type: 'refused' }> | undefined {
  if (!(error instanceof HttpErrorResponse) || !REFUSALS.includes(error.status)) return undefined;
  const message = refusalMessage(error);
  if (message === undefined) return undefined;
  const isRegisterClosed = /register.*not open/i.test(message);
  return { type: 'refused', message, isRegisterClosed, isAboutPrice: error.status === BELOW_COST };
}
