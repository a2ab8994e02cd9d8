import type { Page } from '@playwright/test';
import { expect, test } from './fixtures';
import { enterOwnRegister, restart } from './register-steps';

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
