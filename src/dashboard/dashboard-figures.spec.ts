/*
 * Checks the calculations behind the dashboard and the register totals as plain functions, without
 * rendering a component. The date tests pass in a fixed time instead of reading the clock, so
 * their results don't depend on the day they run. `days` builds the whole-day ranges that most of
 * them compare.
 */
import { describe, expect, it } from 'vitest';
import { rangeAt, thisMonth } from '../components/date-range/period';
import { registerSums } from '../registers/register-sums';
import { nameLines, tickText } from './charts/chart-style';
import { salesByDay } from './charts/sales-by-day';
import { growthOf, progressOf } from './key-figures/growth';
import { hasTarget, periodFlags } from './key-figures/period-flags';

/** Today is Wednesday, 1 May 2024, so the current week began in April. */
const now = new Date(2024, 4, 1, 15);
/**
 * Months count from 1 here, unlike in `Date`. The range ends at the last millisecond of its last
 * day, so `days([5, 1], [5, 1])` covers all of 1 May.
 */
const days = (from: [number, number], to: [number, number]) => ({
  from: new Date(2024, from[0] - 1, from[1]),
  to: new Date(2024, to[0] - 1, to[1], 23, 59, 59, 999),
});

describe('the dashboard recognises whether a date range is today, this week or this month', () => {
  // The week runs from Sunday, 28 April, to Saturday, 4 May. One day more, up to 5 May, and no
  // flag is set. The range from 7 to 9 May shows that part of the current month is enough for
  // `currentMonth`.
  it.each([
    { range: days([4, 28], [5, 4]), flags: { currentWeek: true } },
    { range: days([5, 1], [5, 1]), flags: { today: true } },
    { range: days([5, 1], [5, 31]), flags: { currentMonth: true } },
    { range: days([5, 7], [5, 9]), flags: { currentMonth: true } },
    { range: days([4, 28], [5, 5]), flags: {} },
  ])('tells the back end if the dates are today, this week or this month: $flags', ({ range, flags }) => {
    expect(periodFlags(range, now)).toEqual(flags);
  });

  it('at midnight, a date range such as "Today, 8:00 to 14:00" moves to the new day but keeps its hours', () => {
    // The period is created in May but evaluated on 2 June, and has to give all of June.
    const may = thisMonth(now);
    const june = new Date(2024, 5, 2);
    expect(rangeAt(may, june)).toEqual(days([6, 1], [6, 30]));
    const morning = { from: new Date(2024, 4, 1, 8), to: new Date(2024, 4, 1, 14) };
    expect(rangeAt({ preset: 'Today', range: morning, isWholeDays: false }, june)).toEqual({
      from: new Date(2024, 5, 2, 8),
      to: new Date(2024, 5, 2, 14),
    });
  });

  it('the dashboard shows the monthly sales target only if the date range begins this month and lasts at most one month', () => {
    // One month from 31 January may last until 28 February. In the leap year 2024, 29 February is
    // already a day too many.
    const january = new Date(2024, 0, 31);
    expect(hasTarget(days([1, 31], [2, 28]), january)).toBe(true);
    expect(hasTarget(days([1, 31], [2, 29]), january)).toBe(false);
    expect(hasTarget(days([5, 1], [5, 31]), now)).toBe(true);
    // The current week began last month, so this month's sales target doesn't apply to this week.
    expect(hasTarget(days([4, 28], [5, 4]), now)).toBe(false);
  });
});

// The rate has no sign: a fall from 100 to 0 gives 100, and a fall from 100 to -20 gives 120.
it('the growth rate is 100 % if there are sales in this period, but there were none in the previous one', () => {
  const pairs = [[0, 0], [5, 0], [0, 100], [150, 100], [-20, 100]] as const; // prettier-ignore
  expect(pairs.map(([current, before]) => growthOf(current, before))).toEqual([0, 100, 100, 50, 120]);
  // In floating point, 0.57 * 100 is slightly less than 57, so cutting off the decimals would give
  // 56. A target of 0 gives 0 instead of dividing by it.
  expect([progressOf(2500, 2000), progressOf(0.57, 1), progressOf(5, 0)]).toEqual([125, 57, 0]);
});

// 1 May still counts as past, because it began before `now`, which is 15:00 that day. 2 May begins
// later and gets `null`.
it('the sales chart shows 0 for past days without sales, and nothing for days in the future', () => {
  const sold = [{ date: '2024-04-30', sales: 10.005, salesCount: 2 }];
  const drawn = salesByDay(days([4, 29], [5, 2]), sold, now);
  expect(drawn.map(({ day, sales }) => [day.getDate(), sales])).toEqual([
    [29, 0],
    [30, 10.01],
    [1, 0],
    [2, null],
  ]);
});

// 40 letters need three lines of at most 16. 999 stays below the limit for "k", and 2.0M keeps its
// decimal.
it('saves space in the charts by splitting long names into lines and showing 1500 as 1.5k', () => {
  expect(nameLines('x'.repeat(40)).map(({ length }) => length)).toEqual([16, 16, 8]);
  expect([999, 1_500, 2_000_000].map(tickText)).toEqual(['999', '1.5k', '2.0M']);
});

// Cash: 500 + 1000.1 + 50 - 100 - 20 = 1430.1. With 300.2 by card, the total is 1730.3. The report
// row of register 8 must not be counted.
it('a register’s expected total is its opening amount plus all money received, in cash or by card, minus cash taken out', () => {
  const register = { name: 'Front', status: 'Opened', openedAt: null, closedAt: null, openingAmount: 500 };
  const cash = { id: 1, name: 'Cash', isCashManagement: true, additions: 50, withdrawals: 100, expenses: 20 };
  const [sums] = registerSums({
    registers: [{ ...register, id: 7, paymentMethods: [cash, { id: 2, name: 'Mada' }] }],
    report: [
      { registerId: 8, paymentMethodId: 1, paymentSum: 9 },
      { registerId: 7, paymentMethodId: 1, paymentSum: 1000.1 },
      { registerId: 7, paymentMethodId: 2, paymentSum: 300.2 },
    ],
  });
  expect(sums?.sums.map(({ sum }) => sum)).toEqual([1430.1, 300.2]);
  expect(sums?.total).toBe(1730.3);
});
