import { formatDate } from '@angular/common';
import { isSameDay, startOfDay } from '../components/date-range/date-range';
import type { NotificationRecord } from './notification-types';

export interface NotificationDayGroup {
  readonly day: Date;
  /** Shown in front of the date, as in "Today: Monday, May 20, 2024". Earlier days have only a date. */
  readonly period?: 'Today' | 'Yesterday';
  readonly group: readonly NotificationRecord[];
}

/** Groups notifications by day. The days are in the same order as the notifications. */
export function groupNotificationsByDate(
  records: readonly NotificationRecord[],
  now = new Date(),
): NotificationDayGroup[] {
  const days = Map.groupBy(records, ({ create }) => startOfDay(create ?? new Date(0)).getTime());
  const yesterday = new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1);
  return [...days].map(([time, group]) => {
    const day = new Date(time);
    const period = isSameDay(day, now) ? 'Today' : isSameDay(day, yesterday) ? 'Yesterday' : undefined;
    return { day, group, ...(period && { period }) };
  });
}

/** Formats a date as "Monday, May 20, 2024". In Arabic, the day of the month comes before the month. */
export function longDate(day: Date, language: string | null, text: (key: string) => string): string {
  if (language !== 'ar') return formatDate(day, 'EEEE, MMMM d, y', 'en-US');
  const [weekday, month] = ['EEEE', 'MMM'].map((part) => text(formatDate(day, part, 'en-US')));
  return `${weekday}، ${day.getDate()} ${month} ${day.getFullYear()}`;
}
