/*
 * Checks the removal of query strings at two levels: `withoutQueryStrings` on single texts, and
 * `removeQueryStrings` on a nested error report.
 */
import { expect, it } from 'vitest';
import { removeQueryStrings } from './monitoring';
import { withoutQueryStrings } from './without-query-strings';

// The match runs to the next space, quotation mark or angle bracket, so "?query=0501234567:" loses
// its colon too, and "?v=2:10:5)" loses the line number but keeps the parenthesis. "closed?"
// stays, because no slash precedes the question mark within the word.
it.each([
  ['https://files.example/book.gz?X-Amz-Signature=abc&b=1', 'https://files.example/book.gz'],
  [
    'Http failure response for /api/customers?query=0501234567: 500 Server Error',
    'Http failure response for /api/customers 500 Server Error',
  ],
  ["Timeout of /api/customers?query=O'Neil%20(Riyadh)%200501234567 today", 'Timeout of /api/customers today'],
  [
    'Error: no\n    at load (https://till.example/main.js?v=2:10:5)\n    at "https://a.example/?q=Sara" twice',
    'Error: no\n    at load (https://till.example/main.js)\n    at "https://a.example/" twice',
  ],
  ['https://till.example/#token=abc', 'https://till.example/'],
  ['Is it closed? Ask 1/2 of them.', 'Is it closed? Ask 1/2 of them.'],
])('removes only query strings and fragments from "%s"', (text, safe) => {
  expect(withoutQueryStrings(text)).toBe(safe);
});

it('removes query strings from an error report, even in nested objects', () => {
  const event = {
    type: 'error',
    view: { url: 'https://till.example/a?b=1' },
    error: { causes: [{ message: 'GET /api/x?q=Sara failed' }], resource: { status: 500 } },
  };
  const safe = {
    type: 'error',
    view: { url: 'https://till.example/a' },
    error: { causes: [{ message: 'GET /api/x failed' }], resource: { status: 500 } },
  };
  // The array is filled from left to right: the first call changes `event` in place, so the second
  // call finds nothing to remove and returns `false`.
  expect([removeQueryStrings(event), event, removeQueryStrings(event)]).toEqual([true, safe, false]);
});
