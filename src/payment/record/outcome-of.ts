import { HttpErrorResponse } from '@angular/common/http';
import { firstValueFrom, fromEvent, type Observable, takeUntil, timeout } from 'rxjs';
import { ANSWER_LIMIT_MS } from '../../core/http/answer-of';
import { refusalMessage } from '../../core/http/refusal-message';
import type { Outcome } from './payment-driver';

/**
 * If the back end answers with one of these HTTP statuses, it has refused the request and stored nothing. After any
 * other error, the request may have been stored.
 */
const REFUSALS = [400, 409, 422];
const BELOW_COST = 422;

/**
 * Sends a request and returns its outcome: the back end has either saved the data or refused it. The data counts as
 * saved if `read` finds it in the response. Returns `undefined` if the outcome is unknown, for example after a timeout.
 */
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
