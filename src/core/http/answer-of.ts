import { firstValueFrom, from, type ObservableInput, timeout } from 'rxjs';

/** After this long without an answer a waiting cashier goes on, or is told. */
export const ANSWER_LIMIT_MS = 20_000;

/** What the first screen can do without holds it up no longer. */
export const SIDE_ANSWER_LIMIT_MS = 5_000;

/** The answer to a request. Fails when none comes in time. */
export function answerOf<Answer>(
  request: ObservableInput<Answer>,
  limitMs = ANSWER_LIMIT_MS,
): Promise<Answer> {
  return firstValueFrom(from(request).pipe(timeout(limitMs)));
}
