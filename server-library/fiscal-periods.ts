/**
 * Checks dates against fiscal periods and turns the length of a period into months.
 * `checkFiscalPeriodClash` compares the bounds as they are given, while the other two checks
 * convert dates to milliseconds first. `filterFiscalPeriods` only narrows the list by status and
 * leaves the date to `isDateInFiscalPeriodRange`. With an empty list, all three checks return
 * false.
 */
export const FiscalPeriodTimePeriod = {
  Month: 'Month',
  ThreeMonth: 'ThreeMonth',
  SixMonth: 'SixMonth',
  Year: 'Year',
} as const;
export type FiscalPeriodTimePeriod = (typeof FiscalPeriodTimePeriod)[keyof typeof FiscalPeriodTimePeriod];

export const FiscalPeriodStatus = { Open: 'Open', Closed: 'Closed' } as const;
export type FiscalPeriodStatus = (typeof FiscalPeriodStatus)[keyof typeof FiscalPeriodStatus];

export const FiscalPeriodGainType = { Profit: 'Profit', Loss: 'Loss' } as const;
export type FiscalPeriodGainType = (typeof FiscalPeriodGainType)[keyof typeof FiscalPeriodGainType];

interface DateRange<T> {
  readonly startDate: T;
  readonly endDate: T;
}

interface FiscalPeriod {
  readonly startDateTime: string;
  readonly endDateTime: string;
  readonly status?: string;
}

/* In all functions below, a period includes its first and its last moment. */

export function checkFiscalPeriodClash<T extends string | number | Date>(
  period: DateRange<T>,
  periods: readonly DateRange<T>[],
): boolean {
  // Two periods overlap if each starts no later than the other ends. Strings are compared
  // character by character, so they need one sortable format, such as "2024-03-31".
  return periods.some(({ startDate, endDate }) => period.startDate <= endDate && period.endDate >= startDate);
}

/** Returns whether a period with this status contains the date. Despite its name, the function returns no periods. */
export function filterFiscalPeriods(
  periods: readonly FiscalPeriod[],
  date: Date | string,
  status: string,
): boolean {
  return isDateInFiscalPeriodRange(
    date,
    periods.filter((period) => period.status === status),
  );
}

export function isDateInFiscalPeriodRange(date: Date | string, periods: readonly FiscalPeriod[]): boolean {
  // An unreadable date becomes `NaN`, which makes both comparisons false, so it lies in no period.
  const time = new Date(date).getTime();
  return periods.some(
    ({ startDateTime, endDateTime }) => time >= Date.parse(startDateTime) && time <= Date.parse(endDateTime),
  );
}

export function convertTimePeriodToMonths(timePeriod: string): number {
  switch (timePeriod) {
    case FiscalPeriodTimePeriod.Month:
      return 1;
    case FiscalPeriodTimePeriod.ThreeMonth:
      return 3;
    case FiscalPeriodTimePeriod.SixMonth:
      return 6;
    case FiscalPeriodTimePeriod.Year:
      return 12;
    default:
      // An unknown length gives 0 months, not an error.
      return 0;
  }
}
