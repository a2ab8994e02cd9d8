import type { Page } from '@playwright/test';
import { signIn } from './fixtures';

const cashier = 'cashier@example.com';

export async function choose(page: Page, location: string, register: string): Promise<void> {
  await page.locator('#choose-location').click();
  await page.getByRole('button', { name: location }).click();
  await page.locator('#choose-register').click();
  await page.locator('app-register-row', { hasText: register }).getByRole('button').first().click();
}

/** Takes a register that the cashier has opened before. */
export async function enterOwnRegister(page: Page): Promise<void> {
  await signIn(page, cashier);
  await choose(page, 'Riyadh Main', 'Express');
  const booked = page.waitForResponse('**/selling-session');
  await page.locator('#open-register').click();
  await page.waitForURL('**/classic-sell');
  await booked;
}

export function restart(page: Page, path = '/'): Promise<unknown> {
  return page.goto(new URL(path, page.url()).href);
}
