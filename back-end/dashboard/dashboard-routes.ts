import { Hono, type Context } from 'hono';
import { round, sum } from '../amounts';
import { startOfMonth } from '../calendar';
import { numberOf, textOf } from '../http/fields';
import { bodyOf, pageOf, refuse } from '../http/request';
import type { Identified } from '../sign-in/identified';
import type { Merchant } from '../state';
import { charts } from './charts';
import { latestSales } from './latest-sales';
import { registerLogs } from './register-logs';
import { summaryOf, targetKey } from './summary';
import { includesBranch, tradeIn, type Period } from './trade';

/** Routes for the dashboard. Each request recalculates the figures from the stored sales. */
export function dashboardRoutes(): Hono<Identified> {
  const routes = new Hono<Identified>();
  routes
    .get('/dashboard/v3', (c) => {
      const { merchant } = c.var;
      const timezone = timezoneOf(merchant, c.req.query('timezone'));
      const month = { start: startOfMonth(0, timezone), end: new Date() };
      const unit = c.req.query('today') ? 'day' : c.req.query('currentWeek') ? 'week' : 'month';
      return c.json(summaryOf(merchant, periodOf(c) ?? month, unit, listIn(c, 'branches'), timezone));
    })
    .put('/dashboard/sales-target/:branch', async (c) => {
      const { merchant } = c.var;
      const body = await bodyOf(c);
      const start = new Date(textOf(body.startDate) ?? NaN);
      const target = typeof body.target === 'number' ? body.target : undefined;
      if (target === undefined || target < 0) refuse(400, 'The target must be a number.');
      if (Number.isNaN(start.getTime())) refuse(400, 'startDate must be a time.');
      const timezone = timezoneOf(merchant, textOf(body.timezone));
      merchant.targets.set(targetKey(c.req.param('branch'), { start }, timezone), target);
      return c.json({ target });
    })
    .get('/paymentMethods-report', (c) =>
      c.json(collected(c.var.merchant, periodOf(c), listIn(c, 'location'))),
    )
    .get('/inventory-value', (c) => {
      const places = c.req.query('location') === 'undefined' ? [] : listIn(c, 'location');
      return c.json({ inventoryValue: inventoryValue(c.var.merchant, places) });
    })
    .get('/dashboard/charts/:chart', (c) => {
      const { merchant } = c.var;
      const name = c.req.param('chart');
      const chart = isChart(name) ? charts[name] : refuse(404, 'Unknown chart.');
      const period = periodOf(c);
      if (!period) return c.json([]);
      const branches = listIn(c, 'branches');
      const timezone = timezoneOf(merchant, c.req.query('timezone'));
      return c.json(chart({ merchant, branches, timezone, trade: tradeIn(merchant, period, branches) }));
    })
    .get('/dashboard/register-logs', (c) =>
      c.json(registerLogs(c.var.merchant, numberOf(c.req.query('stockLocationId')) ?? 0)),
    )
    .get('/dashboard/latest-sales', (c) => {
      const { offset, limit } = pageOf(c, 100);
      return c.json(latestSales(c.var.merchant).slice(offset, offset + limit));
    })
    // This local back end imitates the production back end, which also has these two routes. The app doesn't call them,
    // so empty responses are enough.
    .get('/dashboard', (c) => c.json({}))
    .get('/dashboard/charts', (c) => c.json([]));
  return routes;
}

/**
 * Adds up the payments of a period by payment method, minus refunds. In the result, `postPay` is the total that
 * customers didn't pay at the time of the sale.
 */
function collected(merchant: Merchant, period: Period | undefined, locations: readonly string[]) {
  const { invoices, paymentMethods } = merchant;
  const isInside = (at: Date) => !period || (at >= period.start && at <= period.end);
  const chosen = invoices.all().filter(({ locationId }) => includesBranch(locations, locationId));
  const payments = chosen.flatMap((invoice) => invoice.payments).filter(({ paidAt }) => isInside(paidAt));
  const paymentMethodsValues = paymentMethods.map(({ id, name }) => ({
    name,
    total: round(sum(payments.map(({ method, amount }) => (method.id === id ? amount : 0)))),
  }));
  const onCredit = chosen
    .filter(({ type, completedAt }) => type === 'POSSale' && isInside(completedAt))
    .map(({ totals, payments: all, completedAt }) => {
      const atOnce = all.filter(({ paidAt }) => paidAt.getTime() === completedAt.getTime());
      return Math.max(0, totals.total - sum(atOnce.map(({ amount }) => amount)));
    });
  return {
    paymentMethodsValues,
    postPay: round(sum(onCredit)),
    total: round(sum(paymentMethodsValues.map(({ total }) => total))),
  };
}

function inventoryValue({ catalogue }: Merchant, locations: readonly string[]): number {
  const values = catalogue.variantsAfter(0, Infinity).flatMap((variant) => {
    // Count only single products (type `'child'`). A pack or set has no stock of its own: its contents are already
    // counted as separate variants.
    if (variant.type !== 'child' || !variant.manageStockLevel) return [];
    const rows = variant.stock.filter(({ locationId }) => includesBranch(locations, locationId));
    return rows.map(({ locationId, cost }) => cost * catalogue.quantityAt(variant, locationId));
  });
  return round(sum(values));
}

function periodOf(c: Context): Period | undefined {
  const [start, end] = ['startDate', 'endDate'].map((name) => new Date(c.req.query(name) ?? NaN));
  if (!start || !end || Number.isNaN(start.getTime()) || Number.isNaN(end.getTime())) return undefined;
  // The app may send the end of the period without milliseconds. In this case, include the whole last second.
  const isWholeSecond = end.getTime() % 1000 === 0;
  return { start, end: isWholeSecond ? new Date(end.getTime() + 999) : end };
}

function listIn(c: Context, name: string): string[] {
  return (c.req.query(name) ?? '').split(',').filter((entry) => entry !== '');
}

/** Returns the requested time zone, or the shop's time zone if the requested one is missing or unknown. */
function timezoneOf({ company }: Merchant, name = company.timezone): string {
  try {
    return new Intl.DateTimeFormat('en', { timeZone: name }).resolvedOptions().timeZone;
  } catch {
    return company.timezone;
  }
}

function isChart(name: string): name is keyof typeof charts {
  return Object.hasOwn(charts, name);
}
