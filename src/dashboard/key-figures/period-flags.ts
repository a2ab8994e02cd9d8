import {
  type DatePreset,
  type DateRange,
  isSameDay,
  presetRange,
} from '../../components/date-range/date-range';
import type { DashboardPeriodFlags } from '../app-dashboard-service';

/**
 * Determines with which earlier period a date range is compared: with yesterday, with last week, or else with last
 * month.
 */
export function periodFlags({ from, to }: DateRange, now = new Date()): DashboardPeriodFlags {
  const is = (preset: DatePreset) => {
    const days = presetRange(preset, now);
    return isSameDay(from, days.from) && isSameDay(to, days.to);
  };
  if (is('thisWeek')) return { currentWeek: true };
  if (is('today')) return { today: true };
  const isInMonth = [from, to].every(
    (date) => date.getFullYear() === now.getFullYear() && date.getMonth() === now.getMonth(),
  );
  return isInMonth ? { currentMonth: true } : {};
}

/**
 * Whether this month's sales target applies to a date range. The range has to begin in this month, and can't be longer
 * than a month.
 */
export function hasTarget({ from, to }: DateRange, now: Date): boolean {
  if (from.getFullYear() !== now.getFullYear() || from.getMonth() !== now.getMonth()) return false;
  const monthLater = new Date(from);
  monthLater.setMonth(from.getMonth() + 1);
  // 31 January plus one month is a date in March. Go back to the last day of February then.
  if (monthLater.getDate() !== from.getDate()) monthLater.setDate(0);
  return to <= monthLater;
}
