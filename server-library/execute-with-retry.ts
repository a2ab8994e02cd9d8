export interface RetryOptions<T> {
  readonly handler: () => Promise<T>;
  /** Called before each retry. If it returns a promise, the retry doesn't wait for the promise. */
  readonly beforeRetry?: () => unknown;
  /** The maximum number of retries after the first attempt. The default is 3. */
  readonly maxRetries?: number | null;
  /**
   * The delay before the first retry is random: at least 40 % and at most 200 % of this value. The minimum and the
   * maximum double with each further retry. The default is 100.
   */
  readonly firstRetryWaitTimeInMilliseconds?: number | null;
  readonly shouldRetryOnError?: (error: unknown) => boolean;
}

/**
 * Returns the result of `handler`, which is called again if it fails. If the last attempt fails as well, its error is
 * thrown.
 */
export async function executeWithRetry<T>({
  handler,
  beforeRetry,
  maxRetries,
  firstRetryWaitTimeInMilliseconds,
  shouldRetryOnError = () => true,
}: RetryOptions<T>): Promise<T> {
  for (let attempt = 0; ; attempt += 1) {
    if (attempt > 0) await waitFor(jitteredWait(attempt, firstRetryWaitTimeInMilliseconds ?? 100));
    try {
      return await handler();
    } catch (error) {
      if (attempt >= (maxRetries ?? 3) || !shouldRetryOnError(error)) throw error;
      beforeRetry?.();
    }
  }
}

export function waitFor(milliseconds: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, milliseconds));
}

/**
 * Returns the delay before a retry in milliseconds. `longest` doubles with each attempt. The delay is a random value
 * between 20 % and 100 % of `longest`, so that the retries of many callers are spread over time.
 */
function jitteredWait(attempt: number, firstWait: number): number {
  const longest = 2 ** attempt * firstWait;
  return Math.floor(Math.random() * (longest - 0.2 * longest) + 0.2 * longest);
}
