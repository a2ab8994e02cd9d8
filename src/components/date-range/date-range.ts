import { padTwoDigits } from '../../core/money/money-helpers';

/**
 * The first and the last day of a period, or the exact start and end if the user has chosen times of day. A `DateRange`
 * doesn't say which of the two is meant, so a separate flag such as `isWholeDays` is stored with the range.
 */
export interface DateRange {
  readonly from: Date;
  readonly to: Date;
}

export type DatePreset = keyof typeof datePresets;

/**
 * Calculates the first and the last day of a preset such as "Last month". The parameters describe today's date. Some
 * presets use day 0 of a month, which `Date` reads as the last day of the previous month.
 */
type Days = (year: number, month: number, day: number, weekday: number) => readonly [Date, Date];

/**
 * The periods that the user can choose with one tap, in the order in which they are shown. Weeks run from Sunday to
 * Saturday.
 */
export const datePresets = {
  today: { label: 'Today', days: (y, m, d) => [new Date(y, m, d), new Date(y, m, d)] },
  yesterday: { label: 'Yesterday', days: (y, m, d) => [new Date(y, m, d - 1), new Date(y, m, d - 1)] },
  thisWeek: {
    label: 'This week',
    days: (y, m, d, weekday) => [new Date(y, m, d - weekday), new Date(y, m, d - weekday + 6)],
  },
  lastSevenDays: { label: 'Last 7 days', days: (y, m, d) => [new Date(y, m, d - 7), new Date(y, m, d - 1)] },
  lastThirtyDays: {
    label: 'Last 30 days',
    days: (y, m, d) => [new Date(y, m, d - 30), new Date(y, m, d - 1)],
  },
  lastMonth: { label: 'Last month', days: (y, m) => [new Date(y, m - 1, 1), new Date(y, m, 0)] },
  thisMonth: { label: 'This month', days: (y, m) => [new Date(y, m, 1), new Date(y, m + 1, 0)] },
} as const satisfies Record<string, { label: string; days: Days }>;

export function presetRange(preset: DatePreset, today: Date): DateRange {
  const days: Days = datePresets[preset].days;
  const [from, to] = days(today.getFullYear(), today.getMonth(), today.getDate(), today.getDay());
  return { from, to };
}

export function startOfDay(date: Date, milliseconds = 0): Date {
  return new Date(date.getFullYear(), date.getMonth(), date.getDate(), 0, 0, 0, milliseconds);
}

export function isSameDay(a: Date, b: Date): boolean {
  return startOfDay(a).getTime() === startOfDay(b).getTime();
}

export const FIRST_MINUTE = '12:00 AM';
export const LAST_MINUTE = '11:59 PM';
export const DAY_MS = 24 * 60 * 60 * 1000;

/** Returns the time of day on a 12-hour clock, such as "5:30 PM". */
export function timeText(date: Date): string {
  const hour = date.getHours();
  return `${hour % 12 || 12}:${padTwoDigits(date.getMinutes())} ${hour < 12 ? 'AM' : 'PM'}`;
}

/** Returns the milliseconds between midnight and a time such as "5:30 PM", or 0 if the string isn't a valid time. */
export function timeOfDay(text: string): number {
  const [, hour, minute, half] = /^(\d{1,2}):(\d{2}) (AM|PM)$/.exec(text) ?? [];
  if (hour === undefined || Number(hour) > 12 || Number(minute) > 59) return 0;
  return (((Number(hour) % 12) + (half === 'PM' ? 12 : 0)) * 60 + Number(minute)) * 60_000;
}

/**
 * Converts the time at which a range ends to the milliseconds since midnight. "11:59 PM" stands for the end of
 * the day, so the result is the last millisecond before midnight.
 */
export function endOfTime(text: string): number {
  return text === LAST_MINUTE ? DAY_MS - 1 : timeOfDay(text);
}
