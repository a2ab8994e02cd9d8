import type { Page } from '@playwright/test';
import { countStoredRows } from './count-stored-rows';
import { expect, test } from './fixtures';
import { scan, scanWith } from './hand-scanner';
import { loseNetwork, backEndRequests } from './network-steps';
import { printedReceipt } from './printed-receipt';
import { enterOwnRegister } from './register-steps';

const main = { location: 'Riyadh Main', total: 116.05, next: 40 };
const olaya = { email: 'manager.new@example.com', location: 'Olaya, Riyadh', total: 127.66, next: 44 };

/**
 * The app uses an older or a newer API for sales, depending on the user. It shows products as a list or as tiles,
 * depending on the register. These four pairs of a user and a register cover all combinations.
 */
const tills = [
  { ...main, email: 'cashier@example.com', register: 'Express', backEndIs: 'silent' },
  { ...main, email: 'manager@example.com', register: 'Front', backEndIs: 'slow' },
  { ...olaya, register: 'Olaya 2', backEndIs: 'slow' },
  { ...olaya, register: 'Olaya 1', backEndIs: 'gone' },
] as const;

for (const { email, register, location, backEndIs, total, next } of tills) {
  test(`the receipt lists every product that was scanned before the payment (register ${register}, back end ${backEndIs})`, async ({
    backEnd,
    openTill,
  }) => {
    test.setTimeout(120_000);
    const page = await openTill();
    const isSynced = page.waitForResponse('**/products/variants');
    await enterOwnRegister(page, email, register, location);
    await isSynced;
    await expect.poll(() => countStoredRows(page, 'demo', 'offlineProductVariants')).toBeGreaterThan(0);
    await page.evaluate(() => localStorage.setItem('offlineMode', 'true'));
    await page.reload();
    await page.locator('ion-app').waitFor();
    await scan(page, '2001');
    // In the list layout, search for the product first, because this layout only shows search results. The tile layout
    // (its URL contains "custom") shows the product at once.
    const coffee = page.locator('app-product-item').getByRole('button', { name: 'Coffee beans' });
    if (!page.url().includes('custom')) await page.keyboard.type('coffee');
    await coffee.waitFor();

    if (backEndIs === 'slow') await backEnd('slow', { ms: 4000 });
    if (backEndIs === 'silent') await page.route(backEndRequests, () => undefined);
    if (backEndIs === 'gone') await loseNetwork(page);
    await coffee.click();
    await scan(page, '2009', '2014');
    await page.locator('#pay-btn').click();
    await page.locator('#pay-now').click({ timeout: 20_000 });
    // The cashier scans a product for the next customer before the current payment has finished. This product must not
    // be added to the current sale.
    await scan(page, '2014');
    expect(await printedReceipt(page)).toMatchObject({ total, paid: [total] });

    await expect(page.locator('#paymentPage')).toHaveCount(0, { timeout: 20_000 });
    await scan(page, '2014');
    await page.locator('#pay-btn').click();
    // If the back end is slow, the app is still looking up the scanned product and shows a progress bar. The cashier
    // can already tap the payment button. The app must then complete the sale as soon as the product has been found.
    if (backEndIs === 'slow') await page.locator('ion-footer ion-progress-bar').waitFor();
    await page.locator('#pay-now').click({ timeout: 20_000 });
    await expect
      .poll(() => printedReceipt(page), { timeout: 20_000 })
      .toMatchObject({ total: next, paid: [next] });
    await expect(page.locator('#summary-btn')).toHaveText('Summary');
  });
}

/** The barcode that a weighing scale prints for 1.25 kg of apples. */
const label = '2103001012503';

/** Blocks the page for half a second, so that it handles the scanner's next keystrokes late. */
const blockPage = (page: Page) =>
  void page.evaluate(() => {
    const end = performance.now() + 500;
    while (performance.now() < end);
  });

for (const { email, register, location } of [tills[0], tills[3]]) {
  test(`a code is read completely even if the scanner is slow or the cashier taps the screen (layout of register ${register})`, async ({
    backEnd,
    openTill,
  }) => {
    const page = await openTill();
    await enterOwnRegister(page, email, register, location);
    const isList = page.url().includes('classic');
    const coffee = page.locator('app-product-item').getByRole('button', { name: 'Coffee beans' });
    if (isList) await page.keyboard.type('coffee');
    await coffee.waitFor();
    const { x = 0, y = 0 } = (await coffee.boundingBox()) ?? {};
    const tapCoffee = () => page.mouse.click(x + 20, y + 20);
    await scanWith({ halfway: tapCoffee }, page, label);
    await scanWith({ halfway: () => blockPage(page), isArabic: true, end: 'Tab' }, page, '2009');
    await scanWith({ halfway: () => blockPage(page), end: 'nothing' }, page, label);
    // Some wireless scanners type as slowly as a person. The app must still recognize the code.
    await scanWith({ keyMs: 80 }, page, '2014');
    // Some scanners insert the whole code into the focused field, instead of typing it key by key. Simulate such a
    // scanner and a slow back end.
    await backEnd('slow', { ms: 700 });
    for (const code of ['2014', '2014']) {
      await page.keyboard.insertText(code);
      await page.keyboard.press('Enter');
    }
    await expect(page.locator('#summary-btn')).toContainText('7.5 Items');
    await expect(page.getByRole('alert')).toHaveCount(0);
  });
}

test('if scanned codes can’t be added to the cart, the app plays a sound and shows the codes in a message', async ({
  openTill,
}) => {
  const page = await openTill({ language: 'ar' });
  await enterOwnRegister(page);
  await page.evaluate(() => {
    HTMLAudioElement.prototype.play = () => {
      document.title += '♪';
      return Promise.resolve();
    };
  });
  const lines = page.locator('app-sale-line');
  await scan(page, '2009');
  await lines.getByRole('button').click();
  await page.locator('app-quantity-stepper button').last().click();
  await scan(page, '2014');
  await expect(page).toHaveTitle(/♪$/);
  await expect(page.locator('#line-quantity')).toHaveValue('2');
  await page.locator('.close-overlay').click();
  await expect(page.locator('#line-quantity')).toHaveCount(0);

  // Scanning a phone (5001) opens a dialog that asks for its serial number. The code 66666 is scanned while this dialog
  // opens. The app must tell the cashier that 66666 wasn't added to the cart.
  await scan(page, '5001', '66666');
  await page.locator('.close-overlay').click();
  await expect(page.locator('.close-overlay')).toHaveCount(0);
  await scan(page, '99999', '2014', '88888', '2001');
  await expect(lines).toHaveCount(3);
  const missed = page.getByRole('alert');
  await expect(missed).toContainText(/88888\s*99999\s*66666/);
  await expect(page).toHaveTitle(/[^♪]♪♪♪♪$/);
  await missed.locator('ion-button').click();
  await expect(missed).toHaveCount(0);

  await page.locator('app-sell-header ion-menu-button').click();
  await page.locator('ion-menu ion-item', { hasText: 'الفواتير' }).click();
  await page.locator('app-invoice-list ion-menu-button').click();
  await scan(page, '77777');
  await page.locator('#sell').click();
  await scan(page, '1001');
  await expect(lines).toHaveCount(4);
  await expect(missed).toHaveCount(0);
});
