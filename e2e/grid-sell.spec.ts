/*
 * These tests sell from a grid of product tiles, on a phone by default and on a tablet in the last
 * group. The small helpers find tiles, categories and the cart total anew on each use, so they
 * keep working after a reload or redraw. Tests add products by tapping and then read the total,
 * which shows whether the taps, the restart or the loss of the network changed the cart.
 */
import type { Page } from '@playwright/test';
import type {} from '../src/platform/simulator';
import { countStoredRows } from './count-stored-rows';
import { expect, test } from './fixtures';
import { enterOwnRegister } from './register-steps';

test.use({ viewport: { width: 390, height: 844 }, screen: { width: 390, height: 844 } });
const enterGrid = (page: Page) => enterOwnRegister(page, 'manager@example.com', 'Front');
/**
 * The name may be any part of the tile's text, but a tap needs exactly one match among the tiles
 * on the page.
 */
const tile = (page: Page, name: string) => page.locator('app-product-tile .tap-area', { hasText: name });
const category = (page: Page, name: string) => page.locator('app-category-bar').getByRole('button', { name });
const total = (page: Page) => page.locator('#summary-btn');
/** Presses the Back button as a person would: not before the page has reacted to the last tap. */
const pressBack = (page: Page) =>
  page.evaluate(async () => {
    // The promise hands its `resolve` function to `requestAnimationFrame`, so it ends when the
    // browser is about to draw the next frame.
    await new Promise(requestAnimationFrame);
    window.simulator?.pressBack();
  });

test('ten fast taps on a product tile add ten units, which are still in the cart after a restart', async ({
  openTill,
}) => {
  const page = await openTill();
  await enterGrid(page);
  await expect(tile(page, 'Coffee beans')).toContainText('31.05');
  // The loop runs inside the page, so all ten clicks happen before the page can redraw. Separate
  // Playwright clicks would leave gaps between them. Ten units at 31.05 make 310.50.
  await tile(page, 'Coffee beans').evaluate((button: HTMLElement) => {
    for (let tap = 0; tap < 10; tap++) button.click();
  });
  await expect(total(page)).toContainText('10 Items - 310.50');

  await page.reload();
  await expect(total(page)).toContainText('10 Items - 310.50');
});

test('once the cashier has signed out, the app sends no more requests that require a sign-in', async ({
  openTill,
}) => {
  const page = await openTill();
  await enterGrid(page);
  await tile(page, 'Phone cover').click();
  await expect(total(page)).toContainText('1 Item');
  // Start listening before signing out, so that a request sent during the sign-out is noticed as
  // well. Status 401 means that a request lacked a valid sign-in.
  const refused: string[] = [];
  page.on('response', (response) => {
    if (response.status() === 401) refused.push(response.url());
  });
  await page.locator('ion-menu-button').click();
  await page.locator('#logout').click();
  await page.waitForURL('**/auth/login');
  // Give late requests time to be answered. Without this wait, the list could be empty only
  // because it was checked too early.
  await page.waitForLoadState('networkidle');
  expect(refused).toEqual([]);
});

test('the cashier can open categories, subcategories and the next page of product tiles, and can go back', async ({
  openTill,
}) => {
  const page = await openTill();
  await enterGrid(page);
  // The category "Electronics" has a promotion. Phones are in a subcategory of "Electronics", so they must get the
  // lower price, too.
  await category(page, 'Electronics').click();
  await expect(tile(page, 'Phone')).toContainText('2,294.00');
  await category(page, 'Drinks').click();
  await page.locator('app-sub-category-card', { hasText: 'Hot drinks' }).click();
  await page.locator('app-sub-category-card', { hasText: 'Coffee' }).click();
  await expect(category(page, 'Drinks > Hot drinks > Coffee')).toBeVisible();
  await page.locator('#previous-page').click();
  await expect(category(page, 'Drinks > Hot drinks')).toBeVisible();
  // The button is now called "Drinks > Hot drinks", which still contains "Drinks", so the helper
  // finds it. Tapping it leads back to the top of the category with its two subcategories.
  await category(page, 'Drinks').click();
  await expect(page.locator('app-sub-category-card')).toHaveCount(2);

  // The device's Back button must close the search first. Only the next press leaves the category.
  await page.locator('app-sub-category-card', { hasText: 'Hot drinks' }).click();
  await page.locator('#open-search button').click();
  await expect(page.getByRole('searchbox')).toBeVisible();
  await pressBack(page);
  await expect(page.getByRole('searchbox')).toHaveCount(0);
  // Proves that the first press closed only the search and didn't leave the subcategory as well.
  await expect(category(page, 'Drinks > Hot drinks')).toBeVisible();
  await pressBack(page);
  await expect(page.locator('app-sub-category-card')).toHaveCount(2);

  await category(page, 'Groceries').click();
  // Counting starts at 0, so six taps lead from the first page to the seventh. It must be the last
  // one, which disables the button.
  const inSight = page.locator('section.page').nth(6).locator('app-product-tile').first();
  for (let turn = 0; turn < 6; turn++) await page.locator('#next-page').click();
  await expect(page.locator('#next-page')).toBeDisabled();
  await expect(inSight).toBeInViewport();
});

test('after the network is lost, the cashier can still add products to the cart by tapping their tiles', async ({
  backEnd,
  openTill,
}) => {
  const page = await openTill();
  // Start waiting before entering the register, because the response may arrive while the register
  // is still opening.
  const isSynced = page.waitForResponse('**/products/variants');
  await enterGrid(page);
  await isSynced;
  // Wait until the products are stored on the device before reloading the page. Otherwise, some products could be
  // missing after the reload.
  await expect.poll(() => countStoredRows(page, 'demo', 'offlineProductVariants')).toBeGreaterThan(0);
  // The app reads this setting when it starts again. With the layouts failing too, the tiles after
  // the reload must come from what the device has stored.
  await page.evaluate(() => localStorage.setItem('offlineMode', 'true'));
  await backEnd('status', { path: '/api/pos/layouts', status: 503 });
  await page.reload();
  await category(page, 'Food').click();
  await expect(tile(page, 'Burger')).toBeVisible();
  // The device doesn't store product pictures, so the picture only appears when the back end responds again.
  await backEnd('status', { path: '/api/pos/layouts' });
  await expect(page.locator('app-product-tile', { hasText: 'Burger' }).locator('img')).toBeVisible();
  await page.evaluate(() => window.simulator?.loseNetwork());
  await category(page, 'Home').click();
  await tile(page, 'Wall clock').click();
  await expect(total(page)).toContainText('60.00');

  await page.evaluate(() => window.simulator?.regainNetwork());
  // Reconnecting must neither leave the category nor change the cart.
  await expect(tile(page, 'Wall clock')).toBeVisible();
  await expect(total(page)).toContainText('60.00');
});

test('on a phone in landscape orientation, no product tile is cut off at the edge of the screen', async ({
  openTill,
}) => {
  const page = await openTill();
  await enterGrid(page);
  // The phone is turned after the grid has opened, so the grid has to rearrange its tiles.
  await page.setViewportSize({ width: 844, height: 390 });
  const products = page.locator('section.page').first().locator('app-product-tile');
  // `all()` doesn't wait for elements, so the count is checked first. Otherwise, the loop could
  // run over too few tiles or none.
  await expect(products).toHaveCount(4);
  for (const product of await products.all()) await expect(product).toBeInViewport({ ratio: 1 });
  await page.locator('#next-page').click();
  await expect(tile(page, 'Gift set')).toBeInViewport({ ratio: 1 });
});

test.describe('on a tablet, the cashier can tap product tiles to add products to the cart', () => {
  test.use({ viewport: { width: 1280, height: 800 }, screen: { width: 1280, height: 800 } });

  test('with the app in Arabic, the cashier taps product tiles on the right to fill the cart on the left', async ({
    openTill,
  }) => {
    const page = await openTill({ language: 'ar' });
    await enterGrid(page);
    // Three quick clicks add three units: 3 × 31.05 = 93.15.
    await tile(page, 'Coffee beans').click({ clickCount: 3 });
    await expect(tile(page, 'Coffee beans').locator('.counter')).toHaveText('3');
    const cart = page.locator('app-invoice-summary');
    await expect(cart).toContainText('93.15');
    const [products, summary] = [await tile(page, 'Coffee beans').boundingBox(), await cart.boundingBox()];
    // Arabic runs from right to left, so the cart must start further left than the tile.
    expect(summary?.x).toBeLessThan(products?.x ?? 0);

    await category(page, 'Groceries').click();
    await page.locator('.next').first().click();
    await page.locator('section.page').nth(1).locator('app-product-tile').first().getByRole('button').click();
    // The product from the second page costs 16.00, and 93.15 + 16.00 = 109.15.
    await expect(cart).toContainText('109.15');
    await page.locator('section.page').nth(1).locator('.back').click();
    // The pages stay side by side in the document, so being visible on the screen is what proves
    // the way back.
    await expect(page.locator('section.page').first().locator('app-product-tile').first()).toBeInViewport();
  });
});
