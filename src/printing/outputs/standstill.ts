import type { JobProgress } from '../../platform/printers/network-printers';

/**
 * Thrown when a printer doesn't make any more progress but hasn't reported an error. The printer may already have
 * printed a part of the document.
 */
export class StalledError extends Error {
  override readonly name = 'StalledError';

  /** `hasBegun` is `true` if the printer had made some progress before it stopped. */
  constructor(readonly hasBegun: boolean) {
    super('The printer has stopped. Check what came out before you print again.');
  }
}

/**
 * Runs `work`, which calls `watch.onProgress` whenever the printer reports progress. Throws a `StalledError` if `ms`
 * milliseconds pass without such a call before `work` has finished.
 */
export async function withStallTimeout<Result>(
  ms: number,
  work: (watch: JobProgress) => Promise<Result>,
): Promise<Result> {
  const stop = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  try {
    return await new Promise<Result>((resolve, reject) => {
      const wait = (hasBegun: boolean) => {
        clearTimeout(timer);
        timer = setTimeout(() => {
          reject(new StalledError(hasBegun));
          stop.abort();
        }, ms);
      };
      wait(false);
      work({ onProgress: () => wait(true), stop: stop.signal }).then(resolve, reject);
    });
  } finally {
    clearTimeout(timer);
  }
}
