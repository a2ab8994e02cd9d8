import { formatDate } from '@angular/common';
import {
  datePresets,
  type DateRange,
  endOfTime,
  LAST_MINUTE,
  presetRange,
  startOfDay,
  type DatePreset,
} from './date-range';
import { DATE_FORMAT_DISPLAY } from '../../core/app-constants';

/** The days that a user looks at. */
export interface Period {
  /** label of the preset that made it; "" for days chosen on the calendar */
  readonly preset: string;
  /** from its first to its last moment */
  readonly range: DateRange;
  readonly isWholeDays: boolean;
}

export function thisMonth(now = new Date()): Period {
  const preset = datePresets.thisMonth.label;
  return { preset, range: wholeDays(presetRange('thisMonth', now)), isWholeDays: true };
}

/** "Today" is the day on which one looks, not the one on which it was chosen. Times of day stay as they are. */
export function rangeAt({ preset, range }: Period, now: Date): DateRange {
  const name = (Object.keys(datePresets) as DatePreset[]).find((key) => datePresets[key].label === preset);
  if (!name) return range;
  const days = presetRange(name, now);
  const timeOf = (moment: Date) => moment.getTime() - startOfDay(moment).getTime();
  return { from: startOfDay(days.from, timeOf(range.from)), to: startOfDay(days.to, timeOf(range.to)) };
}

/** A translation key, or the days themselves. */
export function periodLabel({ preset, range }: Period): string {
  const day = (date: Date) => formatDate(date, DATE_FORMAT_DISPLAY, 'en-US');
  return preset || `${day(range.from)} - ${day(range.to)}`;
}

function wholeDays({ from, to }: DateRange): DateRange {
  return { from: startOfDay(from), to: startOfDay(to, endOfTime(LAST_MINUTE)) };
}
