/*
 * These tests sell through the search, a hand scanner and the camera, and check the lines and the
 * total of the cart. Each opens a till, enters a register and opens the search before it adds
 * products. Several then disturb the app with a slow back end, failed settings, a reload or a lost
 * network, and compare the cart with what it held before. The totals add up over the steps of a
 * test, so a changed demo price or an extra scan affects the later checks too.
 */
import type { Page } from '@playwright/test';
import type {} from '../src/platform/simulator';
import { openDeviceWithBarcode } from './fake-camera';
import { expect, test } from './fixtures';
import { scan } from './hand-scanner';
import { enterOwnRegister } from './register-steps';

/**
 * The app must not look this up as an ordinary product code. Reading it has to give 1.25 of Apples
 * at 8.50.
 */
const scaleLabel = '2103001012503';

const lines = (page: Page) => page.locator('app-sale-line');
const line = (page: Page, name: string) => lines(page).filter({ hasText: name });
const total = (page: Page) => page.locator('#summary-btn');

/**
 * Opens the search. The tests start typing immediately, without waiting for the search field, to check that no
 * keystroke is lost.
 */
const openSearch = (page: Page) => page.locator('#open-search button').click();

test('ten fast taps on a search result add exactly ten units to the cart, at the promotion price', async ({
  openTill,
}) => {
  const page = await openTill();
  await enterOwnRegister(page);
  await openSearch(page);
  await page.keyboard.type('coff');
  const add = page.getByRole('button', { name: 'Coffee beans' });
  await add.waitFor();
  // The ten clicks run in one go inside the page, so the app can't finish updating the screen
  // between them. Separate Playwright clicks would leave it time to do so and could hide lost or
  // doubled taps.
  await add.evaluate((button) => {
    for (let tap = 0; tap < 10; tap++) (button as HTMLElement).click();
  });
  // Ten units at 31.05 make 310.50.
  await expect(total(page)).toContainText('10 Items - 310.50');

  for (const sku of ['6401', '6402', '6403']) await scan(page, sku);
  await expect(page.getByRole('searchbox')).toBeHidden();
  await expect(lines(page)).toHaveCount(4);
  // The three bakery products are on separate lines but share one promotion, so its name must
  // appear only once. They add 50.00 to the 310.50.
  await expect(page.getByText('Bakery: buy 2, get 1 free')).toHaveCount(1);
  await expect(total(page)).toContainText('13 Items - 360.50');
});

test('a hand scanner adds single units, packs and weighed products to the cart, even if the back end is slow', async ({
  backEnd,
  openTill,
}) => {
  const page = await openTill({ language: 'ar' });
  await enterOwnRegister(page);
  await openSearch(page);
  await backEnd('slow', { ms: 300 });
  // 4001 comes twice and must raise the quantity of its line, so five scans make four lines. The
  // loop doesn't check the cart between scans, so a slow answer mustn't make the app drop or mix
  // up codes.
  for (const code of [scaleLabel, '4001', '4006', '8001', '4001']) await scan(page, code);
  await expect(lines(page)).toHaveCount(4);
  await expect(line(page, 'Apples')).toContainText('1.25 × 8.50');
  // 1.25 × 8.50 is 10.625, which is rounded up to 10.63.
  await expect(line(page, 'Apples')).toContainText('10.63');
  await expect(total(page)).toContainText('79.13');

  // The texts are taken before the unknown code is scanned. The comparison after the reload
  // therefore also shows that this code left the cart unchanged.
  const sold = await lines(page).allTextContents();
  await scan(page, 'A code of nobody');
  await expect(page.getByRole('alert')).toContainText('A code of nobody');

  // The reload makes the app send another request to reserve the register. Wait for the response before the test ends.
  // Otherwise, the back end could receive the request during the next test.
  await backEnd('slow', { ms: 0 });
  // Start listening before the reload, because the response could otherwise arrive unnoticed.
  const booked = page.waitForResponse('**/selling-session');
  await page.reload();
  await expect(total(page)).toContainText('79.13');
  // `allTextContents` doesn't wait for the lines to appear. The check of the total above makes
  // sure that the cart has been restored.
  expect(await lines(page).allTextContents()).toEqual(sold);
  await booked;
});

test('if the settings for weighing scales couldn’t be loaded, scanning a label printed by a scale loads them', async ({
  openTill,
}) => {
  const page = await openTill();
  // The failure has to be set up before the register is entered, so that the settings are still
  // missing at the first scan.
  await page.route('**/weighted-product', (route) => route.fulfill({ status: 503 }));
  await enterOwnRegister(page);
  await openSearch(page);
  await scan(page, scaleLabel);
  await expect(page.getByRole('alert')).toContainText(scaleLabel);
  await expect(lines(page)).toHaveCount(0);

  // Nothing is reloaded here, so the second scan itself has to make the app request the settings
  // again.
  await page.unroute('**/weighted-product');
  await scan(page, scaleLabel);
  await expect(line(page, 'Apples')).toContainText('1.25 × 8.50');
});

test('scanning a barcode with the camera adds the product to the cart', async ({
  openTill,
  playwright,
}, info) => {
  const device = await openDeviceWithBarcode('6280000001014', info, playwright);
  const page = await openTill({ context: device });
  await enterOwnRegister(page);
  await openSearch(page);
  await page.locator('#scan button').click();
  // Starting the camera and recognizing the barcode can take longer than an ordinary change on the
  // screen.
  await expect(page.getByText('Item added')).toBeVisible({ timeout: 15_000 });
  await page.locator('#ex-1').click();
  await page.locator('.leave-search').click();
  await expect(line(page, 'Wall clock')).toContainText('60.00');
  // The test closes the whole browser, so the device needs one that no other test uses.
  await device.browser()?.close();
});

test('if the network is lost, the cart keeps its products, but the search and the cart’s menu are disabled', async ({
  openTill,
}) => {
  const page = await openTill();
  await enterOwnRegister(page);
  await openSearch(page);
  await scan(page, '1001');
  await expect(total(page)).toContainText('31.05');
  await page.keyboard.type('coffee');
  await page.evaluate(() => window.simulator?.loseNetwork());
  await expect(page.getByRole('searchbox')).toHaveValue('coffee');
  await page.locator('.leave-search').click();
  await expect(page.locator('#open-search button')).toBeDisabled();
  await expect(page.locator('#cart-menu button')).toBeDisabled();
  await expect(line(page, 'Coffee beans')).toContainText('31.05');
  await expect(page.getByText('You are not connected to the internet')).toBeInViewport();
  // The position is measured while the banner is visible, to compare it with the position once the
  // banner is gone.
  const place = await line(page, 'Coffee beans').boundingBox();

  // The banner must not move the lines when it disappears, because the cashier may be tapping them.
  await page.evaluate(() => window.simulator?.regainNetwork());
  // Wait until the app has noticed the network, because the comparison of positions below doesn't
  // retry.
  await expect(page.locator('#open-search button')).toBeEnabled();
  expect(await line(page, 'Coffee beans').boundingBox()).toEqual(place);
  await page.evaluate(() => window.simulator?.loseNetwork());
  await expect(page.getByRole('heading', { name: 'No internet' })).toBeVisible();
});

test('a manager can switch the cart to wholesale prices and back to retail prices', async ({ openTill }) => {
  const page = await openTill();
  await enterOwnRegister(page, 'manager@example.com', 'Held');
  await page.locator('#it-inactivate-other').click();
  await openSearch(page);
  await scan(page, '2009');
  // The clock is already in the cart, so switching must change the price of existing lines. Retail
  // comes second to prove that the way back works, and the steps after the loop rely on retail
  // prices.
  for (const [priceMode, price] of [
    ['Wholesale', '48.00'],
    ['Retail', '60.00'],
  ] as const) {
    await page.locator('#cart-menu button').click();
    await page.locator('#sell-at').getByText(priceMode).click();
    // Wait until the menu has closed. Otherwise, the focus could jump back to the menu button in the next step.
    await expect(page.locator('#sell-at')).toHaveCount(0);
    await expect(total(page)).toContainText(`1 Item - ${price}`);
    // With `visible: false`, this checks that the label is hidden, so one statement covers both
    // modes.
    await expect(page.locator('app-sell-header').getByText('Wholesale')).toBeVisible({
      visible: priceMode === 'Wholesale',
    });
  }

  await openSearch(page);
  await scan(page, '5001');
  await expect(page.locator('#serial-number input')).toBeFocused();
  await page.keyboard.type('PH-1001');
  await page.keyboard.press('Enter');
  await page.locator('#serials-done').click();
  await expect(total(page)).toContainText('2 Items - 2,354.00');
  await scan(page, '6001');
  await page.locator('#add-order-btn').click();
  // The burger is accepted without any extras and adds 25.00 to the 2,354.00.
  await expect(total(page)).toContainText('3 Items - 2,379.00');
});
