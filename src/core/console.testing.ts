import { beforeEach, expect } from 'vitest';

/**
 * `printed` contains the messages that the running test has printed to the console. `expected` contains the beginnings
 * of the messages that the test expects.
 */
const printed: string[] = [];
const expected: string[] = [];

for (const level of ['trace', 'warn', 'error'] as const) {
  console[level] = (...parts: readonly unknown[]) => printed.push(parts.map(toText).join(' '));
}

/**
 * Tells the test which warnings and errors to expect in the console. Pass the beginning of each message. At the end,
 * the test fails if one of these messages is missing or the console contains any other warning or error.
 */
export function expectInConsole(...beginnings: readonly string[]): void {
  expected.push(...beginnings);
}

beforeEach(({ onTestFinished }) => {
  // Vitest runs `onTestFinished` callbacks in reverse order. This check is registered first, so it runs last and also
  // sees what the test's own callbacks print.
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
  // Angular's `HttpErrorResponse` isn't an `Error`. So use the `message` of any object that has this field.
  const { message } = Object(part) as { readonly message?: string };
  return message ?? String(part);
}
