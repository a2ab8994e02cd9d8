/*
 * Pins down when `isDue` lets an announcement appear, with fixed local times passed as `now`, so
 * the results don't depend on the clock. The cases vary one shared entry by spreading it, and
 * cover expiry, repetition and the entry without a repeat interval.
 */
import { expect, it } from 'vitest';
import type { MarketingPopupEntry } from '../../core/announcements/marketing-popup-entry';
import { isDue } from './is-due';

const entry: MarketingPopupEntry = {
  id: 7,
  isActive: true,
  expireDate: '19-12-2026',
  intervalType: 'day',
  intervalCount: '3',
  popupType: 'simple',
  buttonName: 'ok',
};

it('an announcement is last shown on the day before its expiry date', () => {
  expect(isDue(entry, undefined, new Date(2026, 11, 18, 23, 59))).toBe(true);
  // Expiry counts from local midnight: `isDue` needs that moment to be later than `now`, so
  // equality already fails. Month 11 is December.
  expect(isDue(entry, undefined, new Date(2026, 11, 19))).toBe(false);
  for (const expireDate of ['soon', undefined]) {
    expect(isDue({ ...entry, expireDate }, undefined, new Date(2026, 1, 1))).toBe(false);
  }
});

// Months count from 0. In the fourth row, one month after 31 January is clamped to 28 February,
// still at 10:00, so 9:00 is too early.
it.each([
  ['day', 3, [2026, 4, 1, 10], [2026, 4, 4, 9], [2026, 4, 4, 10]],
  ['week', 1, [2026, 4, 1, 10], [2026, 4, 8, 9], [2026, 4, 8, 10]],
  ['month', 1, [2026, 4, 5, 10], [2026, 5, 5, 9], [2026, 5, 5, 10]],
  ['month', 1, [2026, 0, 31, 10], [2026, 1, 28, 9], [2026, 1, 28, 10]],
  ['month', 13, [2025, 1, 10, 10], [2026, 2, 10, 9], [2026, 2, 10, 10]],
] as const)(
  'shows an announcement again after its interval, but not earlier (unit: %s, length: %d)',
  (intervalType, intervalCount, shown, early, due) => {
    const at = (parts: readonly [number, number, number, number]) => new Date(...parts);
    const repeated = { ...entry, intervalType, intervalCount };
    expect(isDue(repeated, at(shown), at(early))).toBe(false);
    expect(isDue(repeated, at(shown), at(due))).toBe(true);
  },
);

it('shows an announcement only once if it has no repeat interval', () => {
  const once = { ...entry, intervalType: 'never' };
  expect(isDue(once, undefined, new Date(2026, 4, 1))).toBe(true);
  expect(isDue(once, new Date(2025, 4, 1), new Date(2026, 4, 1))).toBe(false);
});
