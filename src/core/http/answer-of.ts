import { firstValueFrom, from, type ObservableInput, timeout } from 'rxjs';

/** The time limit for requests whose response the cashier is waiting for. */
export const ANSWER_LIMIT_MS = 20_000;

/** A shorter time limit for requests that the app sends at startup. The first page can open without their responses. */
export const OPTIONAL_ANSWER_LIMIT_MS = 5_000;

/** Returns the response to a request. Rejects if there is no response within the time limit. */
export function answerOf<Answer>(
  request: ObservableInput<Answer>,
  limitMs = ANSWER_LIMIT_MS,
): Promise<Answer> {
  return firstValueFrom(from(request).pipe(timeout(limitMs)));
}
