import { expect, type Page } from '@playwright/test';

/** Puts products into the empty cart of the classic sell page by their codes, as a cashier types them. */
export async function addToCart(page: Page, ...codes: string[]): Promise<void> {
  await page.locator('#open-search button').click();
  for (const code of codes) {
    await page.getByRole('searchbox').fill(code);
    await page.keyboard.press('Enter');
  }
  await expect(page.locator('app-sale-line')).toHaveCount(codes.length);
  await page.locator('.leave-search').click();
}
