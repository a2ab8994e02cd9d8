import { vi } from 'vitest';

/** How long a test waits for what happens in the background: a busy machine is no fault. */
export const PATIENCE_MS = 15_000;

export const eventually = <Result>(check: () => Result | Promise<Result>): Promise<Result> =>
  vi.waitFor(check, PATIENCE_MS);
