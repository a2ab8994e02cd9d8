import type { JobWatch } from '../../platform/printers/network-printers';

/** A printer neither works nor fails. What it has of the job may be on paper. */
export class StandstillError extends Error {
  override readonly name = 'StandstillError';

  /** `hasBegun`: whether anything had moved before. */
  constructor(readonly hasBegun: boolean) {
    super('The printer has stopped. Check what came out before you print again.');
  }
}

/** Ends work in which nothing has moved for `ms` milliseconds. */
export async function untilStandstill<Result>(
  ms: number,
  work: (watch: JobWatch) => Promise<Result>,
): Promise<Result> {
  const stop = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  try {
    return await new Promise<Result>((resolve, reject) => {
      const wait = (hasBegun: boolean) => {
        clearTimeout(timer);
        timer = setTimeout(() => {
          reject(new StandstillError(hasBegun));
          stop.abort();
        }, ms);
      };
      wait(false);
      work({ moved: () => wait(true), stop: stop.signal }).then(resolve, reject);
    });
  } finally {
    clearTimeout(timer);
  }
}
