import { firstValueFrom, from, type ObservableInput, timeout } from 'rxjs';

/** After this long without an answer a waiting cashier goes on, or is told. */
export const ANSWER_LIMIT_MS = 20_000;

/** The answer to a request. Fails when none comes in time. */
export function answerOf<Answer>(
  request: ObservableInput<Answer>,
  limitMs = ANSWER_LIMIT_MS,
): Promise<Answer> {
  return firstValueFrom(from(request).pipe(timeout(limitMs)));
}
