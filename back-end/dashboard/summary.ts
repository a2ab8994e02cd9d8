import { round, sum } from '../amounts';
import { startOfDay, startOfMonth, startOfWeek } from '../calendar';
import type { Merchant } from '../state';
import { includesBranch, tradeIn, type Period } from './trade';

export type Unit = 'day' | 'week' | 'month';

/**
 * Returns the key figures of a period. For comparison, also returns the figures of the whole previous day, week or
 * month, depending on `unit`.
 */
export function summaryOf(
  merchant: Merchant,
  period: Period,
  unit: Unit,
  branches: readonly string[],
  timezone: string,
) {
  const previous = periodBefore(period, unit, timezone);
  const [now, before] = [period, previous].map((one) => figuresOf(merchant, one, branches));
  return {
    ...now,
    lastCycleSalesCount: before?.salesCount,
    lastCycleSales: before?.totalSales,
    lastCycleProfit: before?.profit,
    lastCycleExpenses: before?.expenses,
    monthlyTarget: targetOf(merchant, period, branches, timezone),
    correspondingPeriodUnit: unit,
  };
}

function figuresOf(merchant: Merchant, period: Period, branches: readonly string[]) {
  const trade = tradeIn(merchant, period, branches);
  const costs = trade.flatMap(({ lines }) => lines.map(({ cost }) => cost));
  return {
    salesCount: trade.filter(({ isSale }) => isSale).length,
    totalSales: round(sum(trade.map(({ total }) => total))),
    profit: round(sum(trade.map(({ withoutTax }) => withoutTax)) - sum(costs)),
    expenses: round(sum(expensesIn(merchant, period, branches))),
  };
}

/**
 * Returns the expenses that cashiers paid from their registers. Each expense counts for the day on which the register
 * was opened, even if it was paid after midnight.
 */
function expensesIn({ shifts, registers }: Merchant, { start, end }: Period, branches: readonly string[]) {
  return shifts
    .filter(({ openedAt }) => openedAt >= start && openedAt <= end)
    .filter(({ registerId }) => {
      const register = registers.find(({ id }) => id === registerId);
      return register && includesBranch(branches, register.locationId);
    })
    .flatMap(({ entries }) => entries.flatMap((entry) => (entry.kind === 'expense' ? entry.amount : [])));
}

function periodBefore({ start }: Period, unit: Unit, timezone: string): Period {
  const starts = {
    day: [startOfDay(-1, timezone, start), startOfDay(0, timezone, start)],
    week: [startOfWeek(-1, timezone, start), startOfWeek(0, timezone, start)],
    month: [startOfMonth(-1, timezone, start), startOfMonth(0, timezone, start)],
  } as const;
  const [from, until] = starts[unit];
  return { start: from, end: new Date(until.getTime() - 1) };
}

/**
 * Builds the key under which the sales target of a branch is stored. Targets are set for whole months, so the key
 * contains the month in which the period starts.
 */
export function targetKey(
  branch: string | number,
  { start }: Pick<Period, 'start'>,
  timezone: string,
): string {
  return `${branch} ${startOfMonth(0, timezone, start).toISOString()}`;
}

function targetOf(
  { targets, locations, subscribedApps }: Merchant,
  period: Period,
  branches: readonly string[],
  timezone: string,
): number {
  const all = [...locations.map(({ id }) => String(id)), ...subscribedApps];
  const chosen = branches.length === 0 ? all : branches;
  return sum(chosen.map((branch) => targets.get(targetKey(branch, period, timezone)) ?? 0));
}
