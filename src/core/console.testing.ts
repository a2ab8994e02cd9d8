import { beforeEach, expect } from 'vitest';

/** The messages that the running test has printed, and the beginnings of those that it expects. */
const printed: string[] = [];
const expected: string[] = [];

for (const level of ['trace', 'warn', 'error'] as const) {
  console[level] = (...parts: readonly unknown[]) => printed.push(parts.map(toText).join(' '));
}

/**
 * Names the warnings and errors that a test causes in the console, by their first words. The test fails if one of them
 * is missing at its end, and if the console has any other.
 */
export function expectInConsole(...beginnings: readonly string[]): void {
  expected.push(...beginnings);
}

beforeEach(({ onTestFinished }) => {
  // `onTestFinished` callbacks run in reverse order, so this check comes after the callbacks of the test itself.
  onTestFinished(() => {
    const [messages, beginnings] = [printed.splice(0), expected.splice(0)];
    const unexpected = messages.filter((text) => !beginnings.some((beginning) => text.startsWith(beginning)));
    const missing = beginnings.filter((beginning) => !messages.some((text) => text.startsWith(beginning)));
    expect({ unexpected, missing }, 'Warnings and errors in the console').toEqual({
      unexpected: [],
      missing: [],
    });
  });
});

function toText(part: unknown): string {
  if (part instanceof Error) return part.stack ?? String(part);
  // Angular's HttpErrorResponse has a message, but isn't an `Error`.
  const { message } = Object(part) as { readonly message?: string };
  return message ?? String(part);
}
