import type { Page } from '@playwright/test';
import type {} from '../src/platform/simulator';
import { addToCart } from './cart-steps';
import { expect, test } from './fixtures';
import { enterOwnRegister, restart } from './register-steps';

/**
 * Simulates a phone with a built-in card terminal in all tests. The app detects the device only when it starts, so the
 * device has to be set before the page opens.
 */
test.beforeEach(({ context }) =>
  context.addInitScript(() => {
    const device = { platform: 'android', model: 'SM-A546E', manufacturer: 'samsung', versionCode: '251' };
    sessionStorage.setItem('simulator', JSON.stringify({ device }));
  }),
);

const banner = (page: Page) => page.locator('app-onboard-banner');
const rowOf = (page: Page, tid: string) => page.locator('app-list-row', { hasText: tid });

async function openFromMenu(page: Page, entry: string): Promise<void> {
  const menu = page.getByRole('button', { name: 'Menu' });
  // During a page transition, there are two menu buttons, because the previous page still exists. Wait until the
  // previous page is gone.
  await expect(menu).toHaveCount(1);
  await menu.click();
  await page.locator('ion-menu').getByRole('button', { name: entry, exact: true }).click();
}

test('a phone can be connected as a card terminal, charge a card and be disconnected again', async ({
  openTill,
}) => {
  const page = await openTill();
  await enterOwnRegister(page);

  // Let the first request for the list of terminals fail. The app must say that something went wrong, and not that the
  // user has no permission.
  await page.route('**/nearpay/terminals?*', (route) => route.abort(), { times: 1 });
  await banner(page).getByRole('button', { name: 'Reconnect' }).click();
  await page.getByRole('button', { name: 'Select Terminal' }).click();
  await expect(page.getByText('Something Went Wrong')).toBeVisible();
  await page.getByRole('button', { name: 'Retry' }).click();
  await expect(page.locator('app-list-row')).toHaveCount(2);
  await rowOf(page, '10000002').getByRole('button', { name: 'Connect' }).click();
  await expect(page.getByRole('button', { name: 'Disconnect' })).toBeVisible();
  await page.getByRole('button', { name: 'Back' }).click();
  await expect(banner(page)).toContainText('Connected');

  await addToCart(page, '2009');
  await page.locator('#pay-btn').click();
  await page.getByRole('radio', { name: 'Velmo Pay' }).check();
  await page.locator('#pay-now').click();
  await expect(page.locator('app-payment')).toBeHidden();
  await expect(page.getByText('Search or scan to add products')).toBeVisible();

  await openFromMenu(page, 'Setting');
  await page.locator('#velmo-pay').click();
  await page.getByRole('button', { name: 'Reconcile' }).click();
  const printed = () =>
    page.evaluate(() => window.simulator?.calls.filter(({ name }) => name === 'printScreen.open').length);
  // The app has printed two documents: the receipt of the sale, and the reconciliation report of the card terminal.
  await expect.poll(printed).toBe(2);
  await page.getByRole('button', { name: 'Disconnect' }).click();
  await page.locator('#disconnect-button').click();
  await expect(page.locator('app-payment-management app-list-row')).toHaveCount(2);
});

test('signing out disconnects the card terminal, even if it was connected on the payment page', async ({
  openTill,
}) => {
  const page = await openTill();
  await enterOwnRegister(page);
  await addToCart(page, '2009');
  await page.locator('#pay-btn').click();
  await page.getByRole('button', { name: 'Configure' }).click();
  await rowOf(page, '10000001').getByRole('button', { name: 'Connect' }).click();
  await expect(page.getByRole('button', { name: 'Disconnect' })).toBeVisible();
  await page.getByRole('button', { name: 'Close' }).last().click();
  await expect(page.getByRole('button', { name: 'Configure' })).toBeHidden();
  await page.getByRole('button', { name: 'Close' }).last().click();

  await page.getByRole('button', { name: 'Menu' }).click();
  await page.locator('#logout').click();
  await expect(page).toHaveURL(/auth\/login/);
  const loggedOut = await page.evaluate(
    () => window.simulator?.calls.filter(({ name }) => name === 'softPos.logout').length,
  );
  // `softPos.logout` disconnects the phone from the card terminal. The first call was made while the app connected to
  // the terminal, to end any earlier connection. The second call shows that the app disconnected the terminal when the
  // user signed out.
  expect(loggedOut).toBe(2);
});

test('a shop can apply for card payments in the app and connect its first card terminal once it is delivered', async ({
  backEnd,
  openTill,
}) => {
  const page = await openTill();
  await enterOwnRegister(page, 'owner@north.example.com', 'Till', 'Tabuk');

  await banner(page).getByRole('button', { name: 'Subscribe' }).click();
  await page.getByRole('button', { name: 'Request Subscription' }).click();
  await page.getByRole('button', { name: 'Submit Request' }).click();
  await expect(page.getByText('Request Submitted')).toBeVisible();

  await page.locator('#velmo-pay').click();
  const current = page.locator('app-velmo-pay [aria-current=step]');
  await expect(current).toContainText('Activate Request');
  await backEnd('payment-product', { merchant: 'north', stage: 'documents received' });
  await page.getByRole('button', { name: 'Back' }).click();
  await openFromMenu(page, 'Sell');
  await expect(banner(page)).toContainText('Velmo is processing your documents now');
  await banner(page).getByRole('button', { name: 'Close' }).click();
  await openFromMenu(page, 'Setting');
  await openFromMenu(page, 'Sell');
  await expect(page.locator('#summary-btn')).toBeVisible();
  await expect(banner(page)).not.toContainText('Velmo');

  await backEnd('payment-product', { merchant: 'north', stage: 'terminal id/hard pos delivered' });
  await restart(page, '/classic-sell');
  await page.getByRole('button', { name: 'Start Setup' }).click();
  await page.locator('app-list-row').first().getByRole('button', { name: 'Connect' }).click();
  await expect(page.getByRole('button', { name: 'Disconnect' })).toBeVisible();
  await page.getByRole('button', { name: 'Back' }).click();
  await expect(banner(page)).toContainText('Connected');
});
