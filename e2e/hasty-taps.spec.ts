import type { Locator, Page } from '@playwright/test';
import { expect, test } from './fixtures';
import { scan } from './hand-scanner';
import { enterOwnRegister } from './register-steps';

/** How long the tests wait to see whether a second tap has had an effect. */
const EFFECT_MS = 400;

test.use({ viewport: { width: 390, height: 844 }, screen: { width: 390, height: 844 } });

/**
 * Taps a button, and then taps the same place again as soon as the page shows an element that matches the selector
 * `next`. From this moment on, the second tap of a double tap could press another button.
 */
async function tapTwice(page: Page, button: Locator, next: string): Promise<void> {
  await button.click({ trial: true });
  const box = await button.boundingBox();
  if (!box) throw new Error('The button isn’t on the screen.');
  const [x, y] = [box.x + box.width / 2, box.y + box.height / 2];
  await page.mouse.click(x, y);
  await page.waitForFunction((selector) => document.querySelector(selector)?.checkVisibility(), next);
  await page.mouse.click(x, y);
  await page.waitForTimeout(EFFECT_MS);
}

test('tapping "Pay" twice doesn’t complete the sale, but a tap elsewhere on the payment page counts at once', async ({
  openTill,
}) => {
  const page = await openTill();
  await enterOwnRegister(page);
  const payNow = page.locator('#pay-now');
  await scan(page, '2014');
  await tapTwice(page, page.locator('#pay-btn'), '#pay-now:not([disabled])');
  await expect(payNow).toBeVisible();
  await payNow.click();
  await expect(page.locator('app-payment')).toHaveCount(0);
  await expect(page.locator('app-sale-line')).toHaveCount(0);

  await scan(page, '2014');
  await page.locator('#pay-btn').click();
  await expect(payNow.getByRole('button')).toBeEnabled();
  // With `force`, Playwright taps only once. Otherwise, Playwright would wait until the button takes taps.
  await payNow.click({ position: { x: 20, y: 20 }, force: true });
  await expect(page.locator('app-payment')).toHaveCount(0);
});

test('a second tap on a dialog’s button doesn’t add the product behind the dialog to the cart', async ({
  openTill,
}) => {
  const page = await openTill();
  await enterOwnRegister(page, 'manager@example.com', 'Front');
  const total = page.locator('#summary-btn');
  await scan(page, '2014');
  await expect(total).toContainText('1 Item');
  await page.locator('#cart-menu').click();
  await page.locator('#clear-cart').click();
  await tapTwice(page, page.locator('#clear-button'), 'body:not(:has(ion-modal))');
  await scan(page, '2009');
  await expect(total).toContainText('1 Item - 60.00');
  await page.waitForTimeout(EFFECT_MS);
  await expect(total).toContainText('1 Item - 60.00');
});

test('a double tap on a product in the list “Not in the cart” doesn’t also add the next product of the list', async ({
  openTill,
}) => {
  const page = await openTill();
  await enterOwnRegister(page);
  // Products that are scanned while a dialog is open aren't added to the cart.
  await page.locator('#cart-menu').click();
  await expect(page.locator('#clear-cart')).toBeVisible();
  await scan(page, '4001', '2012');
  await page.keyboard.press('Escape');
  await tapTwice(page, page.getByRole('button', { name: 'Bread' }), 'app-sale-line');
  await expect(page.locator('app-sale-line')).toHaveCount(1);
});

test('the Back button closes the payment page, but not while a card is being charged', async ({
  context,
  openTill,
}) => {
  await context.addInitScript(() => {
    const device = { platform: 'android', model: 'Saturn1000F2' };
    sessionStorage.setItem('simulator', JSON.stringify({ device, cards: 'neverAnswer' }));
  });
  const page = await openTill();
  await enterOwnRegister(page);
  await scan(page, '2009');
  await page.locator('#pay-btn').click();
  await expect(page.locator('#pay-now')).toBeVisible();
  await page.goBack();
  await expect(page.locator('app-payment')).toHaveCount(0);
  await expect(page.locator('app-sale-line')).toHaveCount(1);

  await page.locator('#pay-btn').click();
  await page.getByRole('radio', { name: 'Mada' }).check();
  await page.locator('#pay-now').click();
  const charging = page.getByText('Follow the steps');
  await expect(charging).toBeVisible();
  await page.goBack();
  await expect(charging).toBeVisible();
});

test('the Back button closes the side menu and the search instead of leaving the app', async ({
  openTill,
}) => {
  const page = await openTill();
  await enterOwnRegister(page);
  // Open the app in a new tab, whose history has no earlier page of the app. If the Back button doesn't close the menu
  // or the search, the browser leaves the app, and the test fails.
  const address = page.url();
  const tab = await page.context().newPage();
  await page.close();
  await tab.goto(address);
  await tab.locator('ion-menu-button').click();
  const isOpen = () => tab.locator('ion-menu').evaluate((menu: HTMLIonMenuElement) => menu.isOpen());
  await expect.poll(isOpen).toBe(true);
  await tab.goBack();
  await expect(tab.locator('ion-menu.show-menu')).toHaveCount(0);

  await tab.locator('#open-search').click();
  await expect(tab.getByRole('searchbox')).toBeVisible();
  await tab.goBack();
  await expect(tab.getByRole('searchbox')).toBeHidden();
  await expect(tab).toHaveURL(/-sell$/);
});
