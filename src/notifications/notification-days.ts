import { formatDate } from '@angular/common';
import { isSameDay, startOfDay } from '../components/date-range/date-range';
import type { NotificationRecord } from './notification-types';

export interface NotificationDayGroup {
  readonly day: Date;
  /** the day's name, for those that have one */
  readonly period?: 'Today' | 'Yesterday';
  readonly group: readonly NotificationRecord[];
}

/** Days stand in the order in which the notifications do. */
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

/** "Monday, May 20, 2024"; in Arabic the day comes first. */
export function longDate(day: Date, language: string | null, text: (key: string) => string): string {
  if (language !== 'ar') return formatDate(day, 'EEEE, MMMM d, y', 'en-US');
  const [weekday, month] = ['EEEE', 'MMM'].map((part) => text(formatDate(day, part, 'en-US')));
  return `${weekday}, ${day.getDate()} ${month} ${day.getFullYear()}`;
}
