import { formatDate } from '@angular/common';
import type { DateRange } from '../../components/date-range/date-range';
import { roundAmount } from '../../core/money/money-helpers';
import type { DailySalesPoint } from '../app-dashboard-service';

export interface SalesDay {
  readonly day: Date;
  /** `null` for a day in the future, so that the line in the chart ends today. */
  readonly sales: number | null;
  readonly salesCount: number;
}

/** Returns the sales of each day in the date range. Days without sales are included, too. */
export function salesByDay(
  { from, to }: DateRange,
  points: readonly DailySalesPoint[],
  now = new Date(),
): SalesDay[] {
  const known = new Map(points.map((point) => [point.date, point]));
  const days: SalesDay[] = [];
  const [year, month, date] = [from.getFullYear(), from.getMonth(), from.getDate()];
  for (let day = new Date(year, month, date); day <= to; day = new Date(year, month, date + days.length)) {
    const point = known.get(formatDate(day, 'yyyy-MM-dd', 'en-US'));
    const sales = day > now ? null : roundAmount(point?.sales ?? 0);
    days.push({ day, sales, salesCount: point?.salesCount ?? 0 });
  }
  return days;
}
