/*
 * These end-to-end tests check the dashboard and what a manager can reach from it: figures,
 * filters, charts, sales targets and notifications. They sign in through the page and then change
 * data from outside it, either as a cashier on another device or with a switch of the back end.
 * The page needs time to react to such a change, so the checks retry, and sales totals are
 * compared with a figure read earlier in the same test. Replaced responses and listeners are set
 * up before the step that causes the request, since a sign-in already starts to load data.
 */
import type { Page } from '@playwright/test';
import { signInClient } from '../back-end/client.testing';
import type {} from '../src/platform/simulator';
import { expect, refuseNextSignIn, signIn, test } from './fixtures';
import { enterOwnRegister, expectToSellOn, restart } from './register-steps';

const manager = 'manager@example.com';

// Use the time zone of the demo shop, so that a month begins at the same moment in the shop and on the device.
test.use({ timezoneId: 'Asia/Riyadh' });
/**
 * Reads a figure from a card on the dashboard. With `beside`, reads the figure of the previous period, which the card
 * shows for comparison.
 */
async function figure(page: Page, card: string, place: 'current' | 'beside' = 'current'): Promise<number> {
  // The text has commas between thousands, which `Number` can't read: "1,234.50" would give NaN,
  // but without the comma it gives 1234.5.
  const text = await page.locator(`${card} .${place} .amount`).first().innerText();
  return Number(text.replaceAll(',', ''));
}

/**
 * Sums and differences of amounts can carry a tiny binary error, such as 0.1 + 0.2 =
 * 0.30000000000000004. `toBe` compares exactly, so the expected amount is rounded to two decimals
 * first.
 */
const cents = (amount: number) => Math.round(amount * 100) / 100;

async function expectSales(page: Page, amount: number): Promise<void> {
  // Reads the card again and again until the amount matches, because the old figure stays on the
  // page until the new one has arrived.
  await expect.poll(() => figure(page, '#sales')).toBe(cents(amount));
}

const cash = { id: 1, name: 'Cash', type: 'Cash' };

/** Sells flour for 23 SAR per unit on another device. */
function sellFlour(cashier: Awaited<ReturnType<typeof signInClient>>, quantity: number) {
  // The payment must cover the whole sale: two units cost 46. The reference contains only the
  // quantity, so sales within one test use different quantities to get different references.
  return cashier.ask('POST', '/api/pos/registers/6/sell', {
    userId: 3,
    taxation: 'Inclusive',
    products: [{ sku: '9023', name: 'طحين 23', quantity, price: 23 }],
    payments: [{ PaymentMethod: cash, amount: 23 * quantity }],
    transactionReferenceId: `flour-${quantity}`,
  });
}

test('the dashboard’s sales total covers the chosen branches and dates, and is updated after a sale or return', async ({
  openTill,
  server,
}) => {
  const page = await openTill();
  await signIn(page, manager);
  // The demo data already contains sales, so the checks below add to these two starting values
  // instead of expecting fixed totals.
  const before = await figure(page, '#sales');
  const count = await figure(page, '#sales-transactions');

  const cashier = await signInClient(server, 'cashier@example.com');
  const sale = await sellFlour(cashier, 2);
  // The sale was made on another device. Going offline and online again is what makes this page
  // fetch its figures anew.
  await page.evaluate(() => window.simulator?.loseNetwork());
  await page.evaluate(() => window.simulator?.regainNetwork());
  await expectSales(page, before + 46);
  // The count is read only once, without retrying. This works because the line above has already
  // waited for the refreshed sales figure.
  expect(await figure(page, '#sales-transactions')).toBe(count + 1);
  await expect(page.locator('app-latest-sales li').first()).toContainText('46.00');

  // A return refers to the line of the invoice as well as to the invoice itself, so the line's ID
  // is taken from the response to the sale.
  const [line] = sale.VariantToInvoices as { id: number }[];
  await cashier.ask('POST', '/api/pos/registers/6/return', {
    saleInvoiceId: sale.id,
    transactionReferenceId: 'taken-back',
    products: [{ sellVariantId: line?.id, quantity: -1, promotionQuantity: 0 }],
    payments: [{ PaymentMethod: cash, amount: -23 }],
  });
  // Leaving the dashboard and going back must refresh it as well. One of the two units was
  // returned, so 46 - 23 = 23 remains of the sale.
  await page.locator('#all-invoices').click();
  await page.waitForURL('**/select-location-register?navPage=Invoices');
  await page.goBack();
  await expectSales(page, before + 23);
  // A return lowers the amount but isn't counted as a transaction, so the count is still one above
  // the start.
  expect(await figure(page, '#sales-transactions')).toBe(count + 1);

  // Taps the checkboxes of branches. Each tap includes the branch in the dashboard's figures or excludes it.
  const tick = async (...names: string[]) => {
    // `hasText` matches a part of the label, so a name must fit exactly one checkbox, or
    // Playwright refuses to tap. The final wait keeps the closing dialog from covering whatever
    // the test taps next.
    await page.locator('#choose-branches').click();
    for (const name of names) await page.locator('app-branch-modal ion-checkbox', { hasText: name }).click();
    await page.locator('app-branch-modal .close-overlay').click();
    await expect(page.locator('app-branch-modal')).toBeHidden();
  };
  const whole = await figure(page, '#sales');
  await tick('Riyadh Main');
  await expect(page.locator('#choose-branches')).toContainText('Olaya, Riyadh, Jeddah, Salla, Zid');
  // Wait for the figure to change before reading it. Otherwise, `others` could still be the total
  // of all branches, and `whole - others` would be 0.
  await expect.poll(() => figure(page, '#sales')).not.toBe(whole);
  const others = await figure(page, '#sales');
  // At this point, all branches except Riyadh Main (branch 1) are ticked. Tap all five checkboxes to reverse them, so
  // that only Riyadh Main is ticked. The app may also request figures between the taps, so wait for the response for
  // branch 1 alone.
  const answer = page.waitForResponse(/\/dashboard\/v3\?.*&branches=1&/);
  // The wait for the response starts before these taps, because a response that arrives earlier
  // than the wait is missed. In its pattern, the "&" right after "branches=1" rules out requests
  // for several branches, such as "branches=1,2".
  await tick('Riyadh Main', 'Olaya', 'Jeddah', 'Salla', 'Zid');
  const { lastCycleSales: lastMonth } = (await (await answer).json()) as { lastCycleSales: number };
  // The sales of Riyadh Main alone must be what the total lost when this branch was excluded.
  await expectSales(page, whole - others);

  // At this point, the dashboard shows last month's sales only for comparison with this month. When the user chooses
  // last month, these sales must become the main figure.
  await expect.poll(() => figure(page, '#sales', 'beside')).toBe(cents(lastMonth));
  // The first and last day of the previous month are tapped as the two ends of the range, so that
  // it covers the same period as the comparison figure.
  await page.locator('#choose-dates button').click();
  await page.locator('#previous-month').click();
  const days = page.locator('app-range-calendar .days button');
  await days.first().click();
  await days.last().click();
  await page.locator('#apply-picker').click();
  await expectSales(page, lastMonth);
});

test('the dashboard updates its figures when the user returns to it, and at midnight', async ({
  context,
  openTill,
  server,
}) => {
  // Install the fake clock before the page opens, so that the app's timers and dates depend on it
  // from the start. Time runs normally until the test moves it forward.
  await context.clock.install();
  const page = await openTill();
  await signIn(page, manager);
  const before = await figure(page, '#sales');
  const cashier = await signInClient(server, 'cashier@example.com');
  // The sale happens while the app is in the background, so the new figure can only come from an
  // update after the return to the foreground.
  await page.evaluate(() => window.simulator?.toBackground());
  await sellFlour(cashier, 1);
  await page.evaluate(() => window.simulator?.toForeground());
  await expectSales(page, before + 23);

  await sellFlour(cashier, 2);
  // Choosing "Dashboard" in the menu while it is already open must also update it. The two sales
  // add up to 23 + 46 = 69.
  await page.locator('app-dashboard ion-menu-button').click();
  await page.locator('app-side-menu').getByText('Dashboard', { exact: true }).click();
  await expectSales(page, before + 69);

  // Choose "Today" and let midnight pass. The dashboard must then show 0 SAR, because the new day has no sales yet.
  await page.locator('#choose-dates button').click();
  await page.getByRole('button', { name: 'Today' }).click();
  await page.locator('#apply-picker').click();
  // Make sure that today's figure isn't 0 yet. Otherwise, the check after midnight would pass
  // without any update.
  await expect.poll(() => figure(page, '#sales')).toBeGreaterThan(0);
  // Exactly 24 hours cross one midnight, whatever the time of day at which the test runs.
  await page.clock.fastForward('24:00:00');
  await expectSales(page, 0);
});

test('on a phone, the explanation of a dashboard figure uses most of the screen’s width', async ({
  openTill,
}) => {
  const page = await openTill();
  await signIn(page, manager);
  await page.locator('app-info-button').first().click();
  const explanation = page.getByRole('dialog', { name: 'Total tax inclusive sales' });
  // The width is polled, because the popover may still be opening when it is first measured.
  await expect
    .poll(async () => (await explanation.locator('app-tooltip-popover').boundingBox())?.width)
    .toBeGreaterThan(300);
});

test('a branch’s name that contains HTML is shown as text', async ({ openTill }) => {
  const page = await openTill();
  const name = 'Riyadh <b>Main</b>';
  // Must be set before the sign-in, so that the app never gets the real list of branches. If the
  // app treated the name as HTML, the tags would vanish from the text, leaving "Riyadh Main", and
  // the check would fail.
  await page.route('**/api/stock-location', (route) => route.fulfill({ json: [{ id: 1, name }] }));
  await signIn(page, manager);
  await expect(page.locator('#report-location .select-text')).toHaveText(name);
});

test('on the dashboard, a manager can reload failed charts and change a branch’s sales target', async ({
  backEnd,
  openTill,
}) => {
  const page = await openTill({ language: 'ar' });
  // The charts must fail on their first load, so the failure is switched on before the sign-in.
  // The same switch without a status, further down, ends the failure before the retry.
  await backEnd('status', { path: '/api/dashboard/charts', status: 503 });
  await signIn(page, manager);
  const charts = page.locator('app-charts');
  await expect(charts).toContainText('تعذّر تحميل البيانات');
  await backEnd('status', { path: '/api/dashboard/charts' });
  await charts.getByRole('button', { name: 'إعادة المحاولة' }).click();
  await expect(charts.locator('canvas')).toBeVisible();
  await expect(page.locator('app-register-reports dl').first()).toContainText('مدى');

  // The target can't be edited while all branches are chosen. The taps below leave only Jeddah,
  // which makes the button available.
  await expect(page.locator('#edit-target')).toBeHidden();
  await page.locator('#choose-branches').click();
  await page.locator('#all-branches').click();
  await page.locator('app-branch-modal ion-checkbox', { hasText: 'Jeddah' }).click();
  await page.locator('app-branch-modal .close-overlay').click();
  const target = page.locator('.target');
  // Collects the target from each request that saves one, to prove later which edits reached the
  // back end.
  const saved: unknown[] = [];
  page.on('request', (request) => {
    if (request.method() === 'PUT' && request.url().includes('/sales-target/')) {
      saved.push((request.postDataJSON() as { target: unknown }).target);
    }
  });
  // Enter saves the field, and an empty field then counts as 0. Leaving an empty field with Tab
  // keeps the old target. "2,500.50" doesn't contain "0.00", so the last case can't pass on the
  // old text.
  for (const [typed, key, shown] of [
    ['2500.5', 'Enter', '2,500.50'],
    ['', 'Tab', '2,500.50'],
    ['', 'Enter', '0.00'],
  ] as const) {
    await page.locator('#edit-target').click();
    // The field must not be wider than its card, which would cut the field off.
    await expect(page.locator('#sales app-amount-field')).toBeInViewport({ ratio: 1 });
    await page.locator('#sales-target').fill(typed);
    await page.keyboard.press(key);
    await expect(target).toContainText(shown);
  }
  // Three edits but two requests: the one that ended with Tab must send nothing. The values must
  // be numbers, not the typed text.
  expect(saved).toEqual([2500.5, 0]);
});

test('the dashboard includes the sales of online shops even if the first request for the list of these shops fails', async ({
  openTill,
}) => {
  const page = await openTill();
  // `times: 1` refuses only the first request. Later ones reach the back end, so the app can get
  // the list by asking again.
  await page.route('**/api/subscribed-apps', (route) => route.fulfill({ status: 503 }), { times: 1 });
  // "[^&]*" stops at the end of the parameter, so the shop must be listed in `branches` itself and
  // not elsewhere in the URL.
  const withShops = page.waitForRequest(/branches=[^&]*salla/);
  await signIn(page, manager);
  await expect(page.locator('#net-income')).toBeVisible();
  await withShops;
});

test('after a user’s sign-in has expired, the next user sees only their own shop’s figures on the dashboard', async ({
  backEnd,
  openTill,
}) => {
  const page = await openTill();
  await signIn(page, manager);
  await expect(page.locator('#net-income')).toContainText('SAR');
  // The refusal must be ready before the token expires. It works once and is meant for the app's
  // own attempt to renew the sign-in, so the next user's sign-in goes through.
  await refuseNextSignIn(page);
  await backEnd('expire-token', { email: manager });
  await page.evaluate(() => window.simulator?.loseNetwork());
  await page.evaluate(() => window.simulator?.regainNetwork());
  await page.waitForURL('**/auth/login');

  await signIn(page, 'owner@north.example.com');
  // First wait for the new user's own figure. Only then does the absence of the manager's card say
  // something about the finished page.
  await expect(page.locator('app-inventory-value')).toContainText('2,200.00');
  await expect(page.locator('#net-income')).toHaveCount(0);
});

test('a new notification puts a badge on the bell icon, and a tap on this icon shows the notification', async ({
  backEnd,
  openTill,
}) => {
  const page = await openTill();
  await signIn(page, manager);
  const mark = page.locator('#open-notifications .badge');
  // An amount in this card shows that the dashboard has loaded, so the notification arrives while
  // the user is looking at it.
  await expect(page.locator('#sales')).toContainText('SAR');
  await backEnd('notification', { data: { name: '<i>Tea</i> & honey' } });
  await expect(mark).toBeVisible();
  await page.locator('#open-notifications').click();
  const bell = page.locator('app-notifications');
  await expect(bell.locator('app-notification-row').first()).toContainText('“<i>Tea</i> & honey”');
  await expect(mark).toBeHidden();

  await page.locator('#all-notifications').click();
  const list = page.locator('app-notifications-all');
  const rows = list.locator('app-notification-row');
  await expect(rows).toHaveCount(20);
  await page.locator('#load-more').click();
  await expect(rows).toHaveCount(40);
  await list.locator('ion-checkbox', { hasText: 'Inventory' }).click();
  // The second check is needed because an empty list would satisfy the first one, too.
  await expect(rows.filter({ hasText: 'Inventory' })).toHaveCount(0);
  await expect(rows).not.toHaveCount(0);
  await list.locator('ion-checkbox', { hasText: 'Orders' }).click();
  await expect(list).toContainText('No notifications found');
});

test('if the user taps a push message before signing in, the notifications open after the sign-in', async ({
  openTill,
}) => {
  const page = await openTill();
  await page.evaluate(() => window.simulator?.device({ platform: 'android' }));
  await page.reload();
  // The sign-in page must be showing before the push message is tapped, so that the tap reaches a
  // running app without a user.
  await expect(page.locator('#login-btn')).toBeVisible();
  await page.evaluate(() => window.simulator?.tapPush({ NotificationData: '{}' }));
  await signIn(page, manager);
  const list = page.locator('app-notifications-all');
  await expect(list).toBeVisible();
  await expect(list.locator('app-notification-row')).toHaveCount(20);
});

test('a user can’t use a URL to open a page for which they have no permission', async ({ openTill }) => {
  const page = await openTill();
  // Forwards the real response with one permission taken out. `response` keeps the status and
  // headers, while `json` replaces the body. It must be in place before the user signs in.
  await page.route('**/api/merchants?*', async (route) => {
    const answer = await route.fetch();
    const record = (await answer.json()) as { permissions: { eventPath: string }[] };
    const permissions = record.permissions.filter(({ eventPath }) => eventPath !== 'pos.sales_screen.sell');
    await route.fulfill({ response: answer, json: { ...record, permissions } });
  });
  await enterOwnRegister(page);
  // Each address is opened with a restart of its own, and each time the user must end up at the
  // register.
  for (const path of ['/app-dashboard', '/close-register', '/settings', '/settings/printers']) {
    await restart(page, path);
    await expectToSellOn(page, 'Express');
  }
});
