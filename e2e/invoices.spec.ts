/*
 * Drives the invoice list in a browser and checks how it finds past sales, what it says while
 * offline, and which receipts it prints. The tests count the cards to see what the list shows, and
 * read the calls recorded by the simulator to see what was printed. Where a test changes the back
 * end's answers, it does so before the step that triggers the requests.
 */
import type { Page } from '@playwright/test';
import { expect, test } from './fixtures';
import { scanWith } from './hand-scanner';
import { loseNetwork, regainNetwork } from './network-steps';
import { enterOwnRegister, restart, signInToSell } from './register-steps';

/**
 * The final count of ten makes callers wait until the list has loaded, so that `nth` and `filter`
 * work on a filled list.
 */
async function openInvoices(page: Page): Promise<void> {
  await enterOwnRegister(page);
  await page.evaluate(() => {
    window.simulator?.device({ platform: 'android' });
    window.simulator?.connectTerminal();
  });
  await restart(page, '/invoice-list');
  await expect(cards(page)).toHaveCount(10);
}

const cards = (page: Page) => page.locator('app-invoice-card');

test('the cashier can find a past sale by the barcode on its receipt or with a filter', async ({
  openTill,
}) => {
  const page = await openTill({ language: 'ar' });
  await openInvoices(page);
  // Takes the fourth card, not the first, so a search that merely kept the top card would fail the
  // text check.
  const number = await cards(page).nth(3).getByRole('heading').innerText();
  await page.locator('#open-search button').click();
  await page.locator('#scan-invoice button').click();
  await expect(page.locator('#ex-1')).toBeVisible();
  await page.evaluate((code) => window.simulator?.scan(code), number);
  await expect(cards(page)).toHaveCount(1);
  await expect(cards(page)).toContainText(number);
  await page.locator('.leave-search').click();
  await expect(cards(page)).toHaveCount(10);

  await page.locator('#open-search button').click();
  await scanWith({ isArabic: true }, page, number);
  await expect(page.getByRole('searchbox')).toHaveValue(number);
  await expect(cards(page)).toHaveCount(1);
  await expect(cards(page)).toContainText(number);
  await page.locator('.leave-search').click();
  await expect(cards(page)).toHaveCount(10);

  await page.locator('#open-filter button').click();
  await page.locator('#filter-invoiceNumber input').fill(number);
  await page.locator('#apply-filters').click();
  await expect(cards(page)).toHaveCount(1);
  await page.locator('.filter').click();
  await expect(cards(page)).toHaveCount(10);
});

test('without a network, the invoice list says that the app is offline, not that there are no invoices', async ({
  openTill,
}) => {
  const page = await openTill();
  await signInToSell(page, 'cashier@example.com');
  await loseNetwork(page);
  // An init script runs before the page's own scripts on each later load. Setting the property
  // with `evaluate` wouldn't survive the restart, and the app would start with the browser
  // reporting that it is online.
  await page.addInitScript(() =>
    Object.defineProperty(navigator, 'onLine', { configurable: true, get: () => false }),
  );
  await restart(page, '/invoice-list');
  await expect(page.locator('app-invoice-list')).toContainText('You are not connected to the internet');
  // A count of zero is met at once on a page that is still loading, so this check must follow the
  // wait for the offline message.
  await expect(page.getByText('No Invoice Found')).toHaveCount(0);

  await regainNetwork(page);
  await expect(cards(page)).toHaveCount(10);
});

test('double taps on the Print buttons of several sales print each receipt once, in the order of the taps', async ({
  backEnd,
  openTill,
}) => {
  const page = await openTill();
  await openInvoices(page);
  // Slows the back end, so that later taps arrive while earlier receipts are still being prepared.
  await backEnd('slow', { ms: 300 });
  const numbers: string[] = [];
  for (const place of [0, 1, 2]) {
    // Skip sales that were paid with Velmo Pay, because they have a second receipt from the card terminal, and the app
    // would ask which one to print.
    const card = cards(page).filter({ hasNotText: 'Velmo Pay' }).nth(place);
    numbers.push(await card.getByRole('heading').innerText());
    await card.locator('.print').dblclick();
  }
  const printed = () =>
    page.evaluate(() =>
      (window.simulator?.calls ?? [])
        .filter(({ name }) => name === 'printScreen.open')
        .map(({ details }) => /S\d{8}-\d+/.exec(String(details))?.[0]),
    );
  await expect.poll(printed).toEqual(numbers);
  // The poll above can succeed before a late duplicate is printed. Waiting until no Print button
  // is disabled and comparing again would reveal one.
  await expect(cards(page).locator('.print button:disabled')).toHaveCount(0);
  expect(await printed()).toEqual(numbers);
});

test('if the card terminal has created no receipt, the app prints the invoice without asking which receipt to print', async ({
  openTill,
}) => {
  const page = await openTill();
  // The route must exist before `openInvoices` loads the list. It replaces each quoted receipt ID
  // with null and leaves the rest of the real answer as it is.
  await page.route('**/api/orders/invoices?*', async (route) => {
    const answer = await route.fetch();
    const body = (await answer.text()).replaceAll(/"receiptId":"[^"]*"/g, '"receiptId":null');
    await route.fulfill({ response: answer, body });
  });
  await openInvoices(page);
  await cards(page).filter({ hasText: 'Velmo Pay' }).first().locator('.print').click();
  const printed = () =>
    page.evaluate(() => window.simulator?.calls.some(({ name }) => name === 'printScreen.open'));
  await expect.poll(printed).toBe(true);
});
