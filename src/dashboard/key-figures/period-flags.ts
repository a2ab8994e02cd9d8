import {
  type DatePreset,
  type DateRange,
  isSameDay,
  presetRange,
} from '../../components/date-range/date-range';
import type { DashboardPeriodFlags } from '../app-dashboard-service';

/**
 * Returns the flag that tells the back end which earlier period to compare with. For example, it compares today with
 * yesterday.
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
 * Whether the sales in a date range can be compared with this month's sales target. The range must not be longer than a
 * month.
 */
export function hasTarget({ from, to }: DateRange, now: Date): boolean {
  if (from.getFullYear() !== now.getFullYear() || from.getMonth() !== now.getMonth()) return false;
  const monthLater = new Date(from);
  monthLater.setMonth(from.getMonth() + 1);
  // For 31 January plus one month, JavaScript returns a date in March. Go back to the last day of February.
  if (monthLater.getDate() !== from.getDate()) monthLater.setDate(0);
  return to <= monthLater;
}
