import type { Page } from '@playwright/test';
import { expect, test } from './fixtures';
import { enterOwnRegister, restart } from './register-steps';

test.beforeEach(({ backEnd }) => backEnd('remote-configuration', { marketingPopupMobile: [] }));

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

test('a past sale is found by the barcode on its receipt, and by a filter', async ({ openTill }) => {
  const page = await openTill({ language: 'ar' });
  await openInvoices(page);
  const number = await cards(page).nth(3).getByRole('heading').innerText();
  await page.locator('#open-search button').click();
  await page.locator('#scan-invoice button').click();
  await expect(page.locator('#ex-1')).toBeVisible();
  await page.evaluate((code) => window.simulator?.scan(code), number);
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

test('a debt is received in two parts, one by a card payment whose answer is lost', async ({ openTill }) => {
  const page = await openTill();
  await openInvoices(page);
  const debtor = cards(page)
    .filter({ has: page.locator('.receive-debit') })
    .first();
  const number = await debtor.getByRole('heading').innerText();
  const card = cards(page).filter({ hasText: number });
  const open = async () => {
    await card.locator('.receive-debit').click();
    const amount = page.locator('#total-debit .amount');
    await expect(amount).toBeVisible();
    return Number(await amount.innerText());
  };

  const debt = await open();
  await page.locator('#debit-amount').fill('12.5');
  await page.getByRole('radio', { name: 'Velmo Pay' }).check();
  let sent = 0;
  await page.route('**/receive-debit*', async (route) => {
    if (sent++ > 0) return route.fallback();
    await route.fetch();
    await route.abort('connectionreset');
  });
  await page.locator('#pay-debit').dblclick();
  await expect(page.getByText('Debit received successfully')).toBeVisible();
  await expect(page.locator('app-receive-debit')).toHaveCount(0);

  const rest = await open();
  expect(rest).toBe(debt - 12.5);
  await page.locator('#debit-amount').fill(String(rest));
  await page.getByRole('radio', { name: 'Cash' }).check();
  await page.locator('#pay-debit').click();
  await expect(card.locator('.receive-debit')).toHaveCount(0);
  const charged = await page.evaluate(
    () => window.simulator?.calls.filter(({ name }) => name.includes('purchase')).length,
  );
  expect([charged, sent]).toEqual([1, 3]);
});
