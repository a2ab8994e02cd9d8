import {
  type DatePreset,
  type DateRange,
  isSameDay,
  presetRange,
} from '../../components/date-range/date-range';
import type { DashboardPeriodFlags } from '../app-dashboard-service';

/** Which period before a range is compared with: yesterday, last week or, for all else, the last month. */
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

/** Whether a range is measured by this month's target: it begins in this month, and isn't longer than one. */
export function hasTarget({ from, to }: DateRange, now: Date): boolean {
  if (from.getFullYear() !== now.getFullYear() || from.getMonth() !== now.getMonth()) return false;
  const monthLater = new Date(from);
  monthLater.setMonth(from.getMonth() + 1);
  // The 31st of a month that has none runs over into the next one.
  if (monthLater.getDate() !== from.getDate()) monthLater.setDate(0);
  return to <= monthLater;
}
