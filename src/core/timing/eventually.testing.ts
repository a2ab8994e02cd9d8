import { vi } from 'vitest';

/**
 * How long a test waits for the result of background work. The limit is long, so that tests don't fail on a busy
 * machine.
 */
export const PATIENCE_MS = 15_000;

export const eventually = <Result>(check: () => Result | Promise<Result>): Promise<Result> =>
  vi.waitFor(check, PATIENCE_MS);
