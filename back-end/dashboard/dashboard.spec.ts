/*
 * Tests the dashboard through its HTTP routes, on a test back end filled with demo data. The tests
 * share one manager client, and the data is reset before each test, so no test sees another's
 * sales. Most tests ask about the current day in Riyadh. Because the demo data already contains
 * sales, the first test compares figures from before and after an action instead of expecting
 * fixed totals.
 */
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { round } from '../amounts';
import { startOfDay } from '../calendar';
import { startTestBackEnd, type TestClient } from '../client.testing';
import type { Fields } from '../http/fields';

let manager: TestClient;
beforeAll(async () => {
  manager = await startTestBackEnd();
});
beforeEach(() => manager.ask('POST', '/api/dev/reset'));
afterAll(() => {
  vi.useRealTimers();
  return manager.backEnd.close();
});

// Freeze the clock, so that the tests don't fail when they run across midnight.
vi.useFakeTimers({ toFake: ['Date'] });
const timezone = 'Asia/Riyadh';
/**
 * The clock must already be frozen here. Otherwise midnight could pass between the two calls of
 * `startOfDay`, and the period would no longer be one day.
 */
const start = startOfDay(0, timezone);
const today = {
  startDate: start.toISOString(),
  endDate: new Date(startOfDay(1, timezone).getTime() - 1).toISOString(),
  timezone,
};

/**
 * Collects the same trade from several routes under short names, so that a test can compare them
 * all at once.
 */
async function figures(branches = '1') {
  const query = new URLSearchParams({ ...today, branches }).toString();
  const chart = async (name: string) =>
    (await manager.send('GET', `/api/dashboard/charts/${name}?${query}`)).body as Fields[];
  // `toUTCString` drops the milliseconds, so the end of the day is sent as 23:59:59 instead of
  // 23:59:59.999. This checks that the payment report still includes the whole last second.
  const [startDate, endDate] = [today.startDate, today.endDate].map((time) => new Date(time).toUTCString());
  const collected = new URLSearchParams({
    startDate: startDate ?? '',
    endDate: endDate ?? '',
    location: branches,
  });
  // A chart has no row for a name without sales, so a missing row counts as 0.
  const salesOf = (rows: Fields[], name: string) => Number(rows.find((row) => row.name === name)?.sales ?? 0);
  const summary = await manager.ask('GET', `/api/dashboard/v3?${query}&today=true`);
  const report = await manager.ask('GET', `/api/paymentMethods-report?${collected}`);
  const methods = report.paymentMethodsValues as { name: string; total: number }[];
  const { inventoryValue } = await manager.ask('GET', `/api/inventory-value?location=${branches}`);
  // The period is a single local day, so the chart by day has at most one row and `day` can read
  // the first.
  return {
    count: Number(summary.salesCount),
    sales: Number(summary.totalSales),
    profit: Number(summary.profit),
    cash: methods.find(({ name }) => name === 'Cash')?.total ?? 0,
    postPay: Number(report.postPay),
    inventory: Number(inventoryValue),
    day: Number((await chart('days'))[0]?.sales ?? 0),
    flour: salesOf(await chart('products'), 'طحين 23'),
    groceries: salesOf(await chart('categories'), 'Groceries'),
    branch: salesOf(await chart('branches'), 'Riyadh Main'),
    huda: salesOf(await chart('salesmen'), 'Huda'),
  };
}

it('after a sale and after a return, every figure on the dashboard has changed by the correct amount', async () => {
  const before = await figures();
  const cashier = await manager.as('cashier@example.com');
  // Sell two bags of flour for 46 SAR, which is 40 SAR without tax. The merchant bought them for 16 SAR without tax.
  // The customer pays 30 SAR now and owes the remaining 16 SAR.
  const request = {
    userId: 3,
    customerId: 5,
    taxation: 'Inclusive',
    products: [{ sku: '9023', name: 'طحين 23', quantity: 2, price: 23 }],
    payments: [{ PaymentMethod: { id: 1, name: 'Cash', type: 'Cash' }, amount: 30 }],
    transactionReferenceId: 'dashboard-sale',
  };
  const sale = await cashier.ask('POST', '/api/pos/registers/6/sell', request);
  // Subtracts the figures from before the sale, so each call gives the total change since then,
  // not since the previous call. Rounding removes the small errors of decimal subtraction.
  const change = async () => {
    const after = await figures();
    return Object.fromEntries(
      Object.entries(after).map(([name, value]) => [
        name,
        round(value - before[name as keyof typeof before]),
      ]),
    );
  };
  // These six figures must move together: flour is the only product sold, so the day, product,
  // category, branch and salesman charts all receive the full amount.
  const all = (sales: number) => ({
    sales,
    day: sales,
    flour: sales,
    groceries: sales,
    branch: sales,
    huda: sales,
  });
  // The profit is 40 - 16 = 24 SAR and the unpaid part is 46 - 30 = 16 SAR. The stock is valued at
  // cost, so two bags at 8 SAR each lower it by 16 SAR.
  const sold = { ...all(46), count: 1, profit: 24, cash: 30, postPay: 16, inventory: -16 };
  expect(await change()).toEqual(sold);
  // If the response to a sale gets lost, the device uploads the sale again, with the number and the time that are
  // printed on the receipt. The dashboard must not count this sale twice.
  const printed = { displayInvoiceNumber: 'S620240305-1-6-9009', completeDate: today.startDate };
  // The upload uses another route, number and time, but keeps the `transactionReferenceId` of the
  // first request.
  await cashier.send('POST', '/api/pos-service/invoices', [{ ...request, ...printed }]);
  expect(await change()).toEqual(sold);

  // A return refers to the line of the sale by its ID, which is known only from the response to
  // the sale.
  const [line] = sale.VariantToInvoices as Fields[];
  await cashier.ask('POST', '/api/pos/registers/6/return', {
    saleInvoiceId: sale.id,
    transactionReferenceId: 'dashboard-return',
    products: [{ sellVariantId: line?.id, quantity: -1, promotionQuantity: 0 }],
    payments: [{ PaymentMethod: { id: 1, name: 'Cash', type: 'Cash' }, amount: -23 }],
  });
  // One bag came back: sales are 46 - 23 = 23, cash is 30 - 23 = 7, and profit falls by 20 - 8 to
  // 12. `count` stays 1 because a return isn't a sale. `postPay` stays 16 because it looks only at
  // what was paid at the moment of the sale.
  expect(await change()).toEqual({ ...all(23), count: 1, profit: 12, cash: 7, postPay: 16, inventory: -8 });
  expect((await figures('2')).sales).toBe((await figures('2,3')).sales);
});

it('the monthly sales target on the dashboard is the sum of the targets of the chosen branches', async () => {
  // The route doesn't read `currentMonth`; it uses the month as the unit because `today` and
  // `currentWeek` are missing. The period is only one day long, but the target is looked up by the
  // month in which it starts.
  const month = new URLSearchParams({ ...today, currentMonth: 'true', branches: '1,2,salla' });
  const ask = () => manager.ask('GET', `/api/dashboard/v3?${month}`);
  expect(await ask()).toMatchObject({ correspondingPeriodUnit: 'month', monthlyTarget: 24_000 });
  // The comparison covers the whole previous month, even though the requested period is one day.
  expect(Number((await ask()).lastCycleSalesCount)).toBeGreaterThan(20);
  const save = (target: unknown) =>
    manager.send('PUT', '/api/dashboard/sales-target/salla', { ...today, target });
  expect((await save('many')).status).toBe(400);
  expect((await save(500)).body).toEqual({ target: 500 });
  // The new target is stored under the same branch, month and time zone that the query uses, so it
  // adds exactly 500 to the sum.
  expect(await ask()).toMatchObject({ monthlyTarget: 24_500 });
  // Empty dates can't be parsed, so the route sees no period and answers with an empty list
  // instead of an error.
  expect((await manager.send('GET', '/api/dashboard/charts/days?startDate=&endDate=')).body).toEqual([]);
});

it('the dashboard divides sales into days in the user’s time zone, even if the browser sends this zone’s old name', async () => {
  // An unknown zone name would make the route fall back to the shop's time zone, and sales around
  // midnight would move to other days.
  const days = async (name: string) => {
    const month = new URLSearchParams({
      ...today,
      startDate: startOfDay(-30, name).toISOString(),
      timezone: name,
    });
    return (await manager.send('GET', `/api/dashboard/charts/days?${month}`)).body;
  };
  // These are two names of the same time zone, ten hours ahead of Riyadh.
  expect(await days('Pacific/Kanton')).toEqual(await days('Pacific/Enderbury'));
});

it('a shift report and the dashboard agree on how much cash should be in the register', async () => {
  const { registers, report } = await manager.ask('GET', '/api/dashboard/register-logs?stockLocationId=1');
  const rows = registers as {
    id: number;
    openedAt: string | null;
    openingAmount: number;
    paymentMethods: Fields[];
  }[];
  // A register that has never had a shift is still listed, with `null` as its opening time.
  expect(rows.filter(({ openedAt }) => openedAt === null)).toMatchObject([{ name: 'Kiosk' }]);
  const front = rows.find(({ id }) => id === 1);
  const cash = front?.paymentMethods.find(({ isCashManagement }) => isCashManagement);
  // The payments are in a separate list, so they are matched by register and payment method.
  const { paymentSum } = (report as Fields[]).find(
    ({ registerId, paymentMethodId }) => registerId === 1 && paymentMethodId === cash?.id,
  ) ?? { paymentSum: 0 };
  // A missing amount becomes `NaN` here, which makes the comparison below fail instead of passing
  // as 0.
  const [added, taken, spent] = [cash?.additions, cash?.withdrawals, cash?.expenses].map(Number);
  const closed = await manager.ask('PUT', '/api/pos/registers/1/close', { closingLogs: [] });
  expect(closed.paymentMethods).toContainEqual({
    id: 1,
    name: 'Cash',
    counted: 0,
    expected: round(500 + Number(paymentSum) + (added ?? 0) - (taken ?? 0) - (spent ?? 0)),
  });
});

it('lists the latest sales at registers together with the orders from online shops, newest first', async () => {
  const latest = (await manager.send('GET', '/api/dashboard/latest-sales?offset=0&limit=100'))
    .body as Fields[];
  expect(latest).toHaveLength(100);
  // The newest 100 entries must include a plain sale, a sale for a picked-up online order, and an
  // online order.
  expect(new Set(latest.map(({ type }) => type))).toEqual(new Set(['POSSale', 'SaleOrder', 'order']));
  const times = latest.map(({ createdAt }) => String(createdAt));
  // ISO times in UTC sort as text in the order of time.
  expect(times).toEqual(times.toSorted().reverse());
});
