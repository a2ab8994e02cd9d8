import { formatDate } from '@angular/common';
import { DATE_FORMAT_DISPLAY } from '../../core/app-constants';
import {
  datePresets,
  type DateRange,
  endOfTime,
  LAST_MINUTE,
  presetRange,
  startOfDay,
  type DatePreset,
} from './date-range';

export interface Period {
  /** The label of the chosen preset, such as "Today". Empty if the user has chosen the days on the calendar. */
  readonly preset: string;
  /** The first and the last moment of the period. */
  readonly range: DateRange;
  readonly isWholeDays: boolean;
}

export function thisMonth(now = new Date()): Period {
  const preset = datePresets.thisMonth.label;
  return { preset, range: wholeDays(presetRange('thisMonth', now)), isWholeDays: true };
}

/** Returns the period's current range. "Today" always means the current day, even if the user chose it yesterday. */
export function rangeAt({ preset, range }: Period, now: Date): DateRange {
  const name = (Object.keys(datePresets) as DatePreset[]).find((key) => datePresets[key].label === preset);
  if (!name) return range;
  const days = presetRange(name, now);
  const timeOf = (moment: Date) => moment.getTime() - startOfDay(moment).getTime();
  return { from: startOfDay(days.from, timeOf(range.from)), to: startOfDay(days.to, timeOf(range.to)) };
}

/** Returns the period's label in English, such as "This month". The caller has to translate it. */
export function periodLabel({ preset, range }: Period): string {
  const day = (date: Date) => formatDate(date, DATE_FORMAT_DISPLAY, 'en-US');
  return preset || `${day(range.from)} - ${day(range.to)}`;
}

function wholeDays({ from, to }: DateRange): DateRange {
  return { from: startOfDay(from), to: startOfDay(to, endOfTime(LAST_MINUTE)) };
}
