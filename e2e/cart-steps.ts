import { expect, type Page } from '@playwright/test';

/**
 * Adds products to an empty cart by typing their codes into the search. The sell page must have its list layout, not
 * the layout with product tiles.
 */
export async function addToCart(page: Page, ...codes: string[]): Promise<void> {
  await page.locator('#open-search button').click();
  for (const code of codes) {
    await page.getByRole('searchbox').fill(code);
    await page.keyboard.press('Enter');
  }
  await expect(page.locator('app-sale-line')).toHaveCount(codes.length);
  await page.locator('.leave-search').click();
}
