import {
  type DatePreset,
  type DateRange,
  isSameDay,
  presetRange,
} from '../../components/date-range/date-range';
import type { DashboardPeriodFlags } from '../app-dashboard-service';

/**
 * Returns the flag that tells the back end which earlier period to compare a date range with. Today is compared with
 * yesterday, and the current week with last week. Any other date range within the current month is compared with last
 * month. For all other date ranges, no flag is set.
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
 * Returns whether the dashboard compares the sales in a date range with this month's sales target. A date range counts
 * towards the month in which it begins. So the range has to begin this month, but it may end next month. It must not be
 * longer than one month, because the target is the amount for one month.
 */
export function hasTarget({ from, to }: DateRange, now: Date): boolean {
  if (from.getFullYear() !== now.getFullYear() || from.getMonth() !== now.getMonth()) return false;
  const monthLater = new Date(from);
  monthLater.setMonth(from.getMonth() + 1);
  // One month after 31 January would be 31 February, which JavaScript turns into a date in March. In such a case, go
  // back to the last day of February.
  if (monthLater.getDate() !== from.getDate()) monthLater.setDate(0);
  return to <= monthLater;
}
