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

/**
 * Returns the start and the end of the period. A preset such as "Today" is calculated from `now`, so it means the
 * current day even if the user chose it yesterday. If the user has also set times, such as 8:00 to 17:00, they are
 * kept.
 */
export function rangeAt({ preset, range }: Period, now: Date): DateRange {
  const name = (Object.keys(datePresets) as DatePreset[]).find((key) => datePresets[key].label === preset);
  if (!name) return range;
  const days = presetRange(name, now);
  const timeOf = (moment: Date) => moment.getTime() - startOfDay(moment).getTime();
  return { from: startOfDay(days.from, timeOf(range.from)), to: startOfDay(days.to, timeOf(range.to)) };
}

/**
 * Returns the English label of the chosen preset, such as "This month". The caller has to translate this label. If the
 * user has chosen the days on the calendar, returns the first and the last day instead.
 */
export function periodLabel({ preset, range }: Period): string {
  const day = (date: Date) => formatDate(date, DATE_FORMAT_DISPLAY, 'en-US');
  return preset || `${day(range.from)} - ${day(range.to)}`;
}

function wholeDays({ from, to }: DateRange): DateRange {
  return { from: startOfDay(from), to: startOfDay(to, endOfTime(LAST_MINUTE)) };
}
