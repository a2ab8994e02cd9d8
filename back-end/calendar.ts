const dayMs = 24 * 60 * 60 * 1000;

/** Returns the first moment of a day in a time zone. `daysFromToday` is 0 for today and -1 for yesterday. */
export function startOfDay(daysFromToday: number, timezone: string, now = new Date()): Date {
  const midday = new Date(startOfLocalDay(now, timezone).getTime() + (daysFromToday + 0.5) * dayMs);
  return startOfLocalDay(midday, timezone);
}

/**
 * Returns the first moment of a week. In Saudi Arabia, weeks start on Sunday. `weeksFromNow` is 0 for this week and -1
 * for last week.
 */
export function startOfWeek(weeksFromNow: number, timezone: string, now = new Date()): Date {
  const weekday = new Date(now.getTime() + offsetMs(now, timezone)).getUTCDay();
  return startOfDay(weeksFromNow * 7 - weekday, timezone, now);
}

export function startOfMonth(monthsFromNow: number, timezone: string, now = new Date()): Date {
  const local = new Date(now.getTime() + offsetMs(now, timezone));
  const guess = Date.UTC(local.getUTCFullYear(), local.getUTCMonth() + monthsFromNow, 1, 12);
  return startOfLocalDay(new Date(guess - offsetMs(now, timezone)), timezone);
}

/** Formats a moment as local date and time, such as "2024-03-06 21:05". */
export function localTimeText(date: Date, timezone: string): string {
  const local = new Date(date.getTime() + offsetMs(date, timezone)).toISOString();
  return `${local.slice(0, 10)} ${local.slice(11, 16)}`;
}

function startOfLocalDay(date: Date, timezone: string): Date {
  const offset = offsetMs(date, timezone);
  return new Date(Math.floor((date.getTime() + offset) / dayMs) * dayMs - offset);
}

/**
 * `offsetMs` uses these formatters to find UTC offsets. One formatter is cached for each time zone, because creating a
 * formatter is slow.
 */
const offsets = new Map<string, Intl.DateTimeFormat>();

function offsetMs(date: Date, timezone: string): number {
  const format =
    offsets.get(timezone) ??
    new Intl.DateTimeFormat('en', { timeZone: timezone, timeZoneName: 'longOffset' });
  offsets.set(timezone, format);
  const name = format.formatToParts(date).find((part) => part.type === 'timeZoneName')?.value;
  const [, sign, hours, minutes] = /GMT(?:([+-])(\d\d):(\d\d))?/.exec(name ?? '') ?? [];
  const size = (Number(hours ?? 0) * 60 + Number(minutes ?? 0)) * 60_000;
  return sign === '-' ? -size : size;
}
