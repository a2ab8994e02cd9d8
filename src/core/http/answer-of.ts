import { firstValueFrom, from, type ObservableInput, timeout } from 'rxjs';

/** The time limit for requests whose response the cashier is waiting for. */
export const ANSWER_LIMIT_MS = 20_000;

/**
 * The time limit for requests whose responses the app can do without. It is shorter than the limit for other requests,
 * so that a slow back end doesn't keep the cashier waiting.
 */
export const OPTIONAL_ANSWER_LIMIT_MS = 5_000;

/** Returns the response to a request. Rejects if there is no response within the time limit. */
export function answerOf<Answer>(
  request: ObservableInput<Answer>,
  limitMs = ANSWER_LIMIT_MS,
): Promise<Answer> {
  return firstValueFrom(from(request).pipe(timeout(limitMs)));
}
