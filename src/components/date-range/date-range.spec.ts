/*
 * Checks the date and time calculations against fixed inputs, so the results don't depend on the
 * current day. The rows concentrate on edges: short months, a leap year, a change of year, noon
 * and midnight.
 */
import { expect, it } from 'vitest';
import { type DatePreset, endOfTime, presetRange, timeOfDay, timeText } from './date-range';

// For "yesterday" on 2026-03-01, the day is 1 - 1 = 0, and day 0 of March is February 28.
it.each<[DatePreset, string, string, string]>([
  ['today', '2026-03-31', '2026-03-31', '2026-03-31'],
  ['yesterday', '2026-03-01', '2026-02-28', '2026-02-28'],
  ['thisWeek', '2026-04-01', '2026-03-29', '2026-04-04'],
  ['thisWeek', '2026-03-29', '2026-03-29', '2026-04-04'],
  ['lastSevenDays', '2026-01-03', '2025-12-27', '2026-01-02'],
  ['lastThirtyDays', '2026-03-31', '2026-03-01', '2026-03-30'],
  ['lastMonth', '2026-03-31', '2026-02-01', '2026-02-28'],
  ['lastMonth', '2026-01-15', '2025-12-01', '2025-12-31'],
  ['thisMonth', '2028-02-10', '2028-02-01', '2028-02-29'],
])('the preset "%s" on %s covers the days from %s to %s', (preset, today, from, to) => {
  // A string with a time but no zone is read as local time, like the dates that `presetRange`
  // builds. A date alone would be read as UTC.
  const day = (text: string) => new Date(`${text}T00:00`);
  expect(presetRange(preset, new Date(`${today}T17:45`))).toEqual({ from: day(from), to: day(to) });
});

it.each([
  ['12:00 AM', 0, 0],
  ['12:05 AM', 0, 5],
  ['9:07 AM', 9, 7],
  ['12:00 PM', 12, 0],
  ['11:59 PM', 23, 59],
])('formats a time of day as "%s" and reads it back', (text, hour, minute) => {
  expect(timeText(new Date(2026, 2, 31, hour, minute))).toBe(text);
  // For "12:05 AM", 12 % 12 gives hour 0, so the result is 5 * 60,000 = 300,000.
  expect(timeOfDay(text)).toBe((hour * 60 + minute) * 60_000);
});

it('reads an invalid time of day as midnight', () => {
  // The first string has no match, "25:00 PM" and "5:75 AM" exceed the limits for hours and
  // minutes, and the last two don't fit the pattern.
  expect(['', '25:00 PM', '5:75 AM', '17:30', '5 PM'].map(timeOfDay)).toEqual([0, 0, 0, 0, 0]);
});

it('includes the last minute of the day in a range that ends at 11:59 PM', () => {
  expect(endOfTime('11:59 PM')).toBe(24 * 60 * 60_000 - 1);
  expect(endOfTime('5:30 PM')).toBe(timeOfDay('5:30 PM'));
});
