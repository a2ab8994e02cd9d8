export interface RetryOptions<T> {
  readonly handler: () => Promise<T>;
  /** Not waited for. */
  readonly beforeRetry?: () => unknown;
  /** After the first attempt; 3 when missing. */
  readonly maxRetries?: number | null;
  /** 100 when missing. */
  readonly firstRetryWaitTimeInMilliseconds?: number | null;
  readonly shouldRetryOnError?: (error: unknown) => boolean;
}

/** Runs an operation until it succeeds; the last error is the caller's. */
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

/** Doubles each time, less up to 80 %: callers that failed together don't come back together. */
function jitteredWait(attempt: number, firstWait: number): number {
  const longest = 2 ** attempt * firstWait;
  return Math.floor(Math.random() * (longest - 0.2 * longest) + 0.2 * longest);
}
