import type { Page } from '@playwright/test';
import { expect, signIn } from './fixtures';

const cashier = 'cashier@example.com';

export async function chooseRegister(page: Page, location: string, register: string): Promise<void> {
  await page.locator('#choose-location').click();
  await page.getByRole('button', { name: location }).click();
  await page.locator('#choose-register').click();
  await page.locator('app-register-row', { hasText: register }).getByRole('button').first().click();
}

/**
 * Goes from the first page after the sign-in to the sell page or, if no register is chosen yet, to the page for
 * choosing a register. Managers start on the dashboard and have to use the side menu.
 */
export async function openSellingFromStart(page: Page): Promise<void> {
  await page.waitForURL(/app-dashboard|select-location-register|-sell$/);
  if (!page.url().includes('app-dashboard')) return;
  await page.locator('ion-menu-button').click();
  await page.locator('#sell').click();
  await page.waitForURL(/select-location-register|-sell$/);
}

export async function signInToSell(page: Page, email: string): Promise<void> {
  await signIn(page, email);
  await openSellingFromStart(page);
}

/**
 * Signs in, chooses a register and opens the sell page. The user must already have opened this register before the
 * test. Otherwise, the app would first ask for the amount of cash in the drawer.
 */
export async function enterOwnRegister(
  page: Page,
  email = cashier,
  register = 'Express',
  location = 'Riyadh Main',
): Promise<void> {
  await signInToSell(page, email);
  await takeOwnRegister(page, register, location);
}

export async function takeOwnRegister(page: Page, register: string, location: string): Promise<void> {
  await chooseRegister(page, location, register);
  await page.evaluate(() => localStorage.setItem('displayPrinterHint', 'true'));
  const booked = page.waitForResponse('**/selling-session');
  await page.locator('#open-register').click();
  await page.waitForURL(/-sell$/);
  await booked;
}

/** Checks that the sell page is open and that the app uses this register for its sales. */
export async function expectToSellOn(page: Page, register: string): Promise<void> {
  await expect(page.locator('#main-content')).toBeVisible();
  await expect(page).toHaveURL(/-sell$/);
  await expect.poll(() => page.evaluate(() => localStorage.getItem('registerName'))).toBe(register);
}

export function restart(page: Page, path = '/'): Promise<unknown> {
  return page.goto(new URL(path, page.url()).href);
}
