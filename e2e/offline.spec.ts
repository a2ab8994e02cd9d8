/*
 * Checks that the app can sell without the back end and delivers the sales later. The tests fill
 * the cart through the product search, then cut the network, the sign-in service or the storage,
 * and judge the result by the printed receipt. `watchSales` has to be called before a sale,
 * because it counts from the total it finds at that moment. Its client runs outside the page, so
 * it can still reach the back end while the page can't.
 */
import type { Page } from '@playwright/test';
import type { RunningBackEnd } from '../back-end/back-end';
import { signInClient } from '../back-end/client.testing';
import { expect, test } from './fixtures';
import { loseNetwork, regainNetwork } from './network-steps';
import { printedReceipt } from './printed-receipt';
import { enterOwnRegister } from './register-steps';

/**
 * The reload makes the app start with the setting already stored.
 */
async function allowOfflineSales(page: Page): Promise<void> {
  await page.evaluate(() => localStorage.setItem('offlineMode', 'true'));
  await page.reload();
}

/**
 * Adds a product to the cart as soon as the search finds it. The device may still be downloading the products, so the
 * search may have to be repeated.
 */
async function addFound(page: Page, name: string): Promise<void> {
  const found = page.locator('app-product-row').getByRole('button', { name });
  // Emptying the field first makes each attempt change the text, so that the search runs again.
  // The click stays outside the retried block, because a repeated click could add the product
  // twice.
  await expect(async () => {
    await page.getByRole('searchbox').fill('');
    await page.getByRole('searchbox').fill(name);
    await found.waitFor({ timeout: 3_000 });
  }).toPass();
  await found.click();
}

/** Sets whether the device's storage is full. While it is full, the app's database can't store anything. */
function setStorageFull(page: Page, isFull: boolean): Promise<void> {
  return page.evaluate((full) => {
    // Replaces `put` on the shared prototype, which affects all object stores of the page until it
    // is reloaded. `??=` saves the real method just once, so a second call with `true` doesn't
    // save the throwing function as the original.
    const store = IDBObjectStore.prototype as { put: unknown; kept?: unknown };
    store.kept ??= store.put;
    store.put = full
      ? () => {
          throw new DOMException('The disk is full.', 'QuotaExceededError');
        }
      : store.kept;
  }, isFull);
}

/**
 * Returns two functions that read sales from the back end: `added` returns how many sales have been stored since
 * `watchSales` was called, and `numbered` finds a sale by its invoice number.
 */
async function watchSales(server: RunningBackEnd) {
  const client = await signInClient(server, 'manager@example.com');
  const find = (query = '') => client.ask('GET', `/api/orders/invoices?type=all${query}`);
  const { total: before } = await find();
  return {
    added: async () => Number((await find()).total) - Number(before),
    numbered: async (number: string) => (await find(`&invoiceNumber=${number}`)).result,
  };
}

test('if the network is lost during a sale, the sale is completed offline and later stored in the back end', async ({
  openTill,
  server,
}) => {
  const sales = await watchSales(server);
  const page = await openTill();
  await enterOwnRegister(page);
  await page.locator('#open-search button').click();
  await addFound(page, 'Wall clock');
  await loseNetwork(page);
  await page.locator('#pay-btn').click();
  const payment = page.locator('app-payment');
  await expect(payment.locator('#pay-now').getByRole('button')).toBeDisabled();
  await payment.getByRole('button', { name: 'Turn on offline mode' }).click();
  await expect(payment.locator('#pay-now').getByRole('button')).toBeEnabled();
  await payment.locator('.close-overlay').click();
  // This search runs without a network, so the product must come from the data on the device. The
  // clock for 60.00 and the cover for 15.00 give the 75.00 expected below.
  await addFound(page, 'Phone cover');
  await expect(page.locator('#summary-btn')).toContainText('2 Items - 75.00');

  await page.locator('#pay-btn').click();
  await page.locator('#quick-100').click();
  await page.locator('#pay-now').click();
  const { number, ...receipt } = await printedReceipt(page);
  // The cashier tapped 100, but the receipt lists 75 as paid, which is the amount without the
  // change of 25.
  expect(receipt).toMatchObject({ total: 75, paid: [75] });
  await expect(page.locator('#toast-success')).toContainText(number);
  await expect(page.locator('app-sale-line')).toHaveCount(0);
  expect(await sales.added()).toBe(0);

  await regainNetwork(page);
  const sale = { invoiceNumber: number, totalTaxInclusive: 75 };
  await expect.poll(() => sales.numbered(number)).toEqual([expect.objectContaining(sale)]);
  // The poll shows that the sale has arrived; this count shows that it was stored once, not twice.
  expect(await sales.added()).toBe(1);
});

test('if an expired sign-in can’t be renewed, the cashier can continue to sell offline', async ({
  backEnd,
  openTill,
  server,
}) => {
  const sales = await watchSales(server);
  const page = await openTill();
  await enterOwnRegister(page);
  await allowOfflineSales(page);
  await page.locator('#open-search button').click();
  await addFound(page, 'Wall clock');
  // The sign-in service goes down before the token expires. In the opposite order, the app could
  // renew the token in between.
  await backEnd('user-pool', { down: true });
  await backEnd('expire-token', { email: 'cashier@example.com' });
  await page.locator('#pay-btn').click();
  await page.locator('#quick-100').click();
  await page.locator('#pay-now').click();
  expect(await printedReceipt(page)).toMatchObject({ total: 60 });
  await expect(page.getByText('Offline mode activated')).toBeVisible();

  await page.reload();
  await expect(page.getByText('Offline mode activated')).toBeVisible();
  await page.locator('#open-search button').click();
  await addFound(page, 'Phone cover');
  // A total of 15.00 shows that the clock from the completed sale didn't come back into the cart
  // after the reload.
  await expect(page.locator('#summary-btn')).toContainText('15.00');
  expect(await sales.added()).toBe(0);
});

test('receipts printed offline contain the logo and all other pictures, even after another user has signed in', async ({
  openTill,
}) => {
  const page = await openTill();
  await enterOwnRegister(page);
  await allowOfflineSales(page);
  await page.locator('ion-menu-button').click();
  await page.locator('#logout').click();
  // Starts listening before the sign-in that triggers the download, because a response that
  // arrives earlier would be missed. It is awaited before the network is cut, so that the picture
  // has reached the device.
  const fetched = page.waitForResponse('**/pictures/thank-you.svg');
  await enterOwnRegister(page, 'manager.new@example.com', 'Olaya 2', 'Olaya, Riyadh');
  await fetched;
  await page.locator('#open-search button').click();
  await addFound(page, 'Wall clock');
  await loseNetwork(page);
  // `loseNetwork` blocks just the paths with `/api/` or `/cloud/`, so the pictures need a route of
  // their own.
  await page.route('**/pictures/**', (route) => route.abort());
  await page.locator('#pay-btn').click();
  await page.locator('#quick-100').click();
  await page.locator('#pay-now').click();
  await printedReceipt(page);
  const sources = await page.evaluate(() => {
    // Takes the latest printed document and keeps the first 11 characters of each picture's
    // address, which is exactly the length of `data:image/`.
    const receipt = window.simulator?.calls.findLast(({ name }) => name === 'printScreen.open');
    const { images } = new DOMParser().parseFromString(String(receipt?.details), 'text/html');
    return [...images].map(({ src }) => src.slice(0, 11));
  });
  // The receipt has five pictures, such as the logo and the QR code. All of them must be embedded in the receipt,
  // because the device can't load them without a network.
  expect(sources).toEqual(Array(5).fill('data:image/'));
});

test('if the device’s storage is full, the app doesn’t charge a card, but asks the cashier to free up space', async ({
  openTill,
  server,
}) => {
  const sales = await watchSales(server);
  const page = await openTill({ language: 'ar' });
  await enterOwnRegister(page, 'manager.new@example.com', 'Olaya 2', 'Olaya, Riyadh');
  await page.evaluate(() => window.simulator?.device({ platform: 'android', model: 'Saturn1000F2' }));
  await allowOfflineSales(page);
  await page.locator('#open-search button').click();
  await addFound(page, 'Wall clock');
  await page.locator('#pay-btn').click();
  await page.getByRole('radio', { name: 'مدى' }).check();

  const noStorage = 'لا توجد مساحة تخزين كافية على هذا الجهاز. وفّر مساحة للمتابعة.';
  // The storage fills up before the first tap on Pay. The app must refuse both online, next to the
  // payment, and offline, in a toast, and the count below shows that neither attempt reached the
  // card.
  await setStorageFull(page, true);
  await page.locator('#pay-now').click();
  await expect(page.locator('#refusal')).toHaveText(noStorage);
  await loseNetwork(page);
  await page.locator('#pay-now').click();
  await expect(page.locator('ion-toast', { hasText: noStorage })).toBeVisible();
  const charges = () =>
    page.evaluate(() => window.simulator?.calls.filter(({ name }) => name.includes('Transaction')).length);
  expect(await charges()).toBe(0);

  await setStorageFull(page, false);
  await page.locator('#pay-now').click();
  const { number } = await printedReceipt(page);
  // With space available again, the same cart is charged once, although Pay was tapped three times
  // in all.
  expect(await charges()).toBe(1);
  await regainNetwork(page);
  await expect.poll(() => sales.numbered(number)).toHaveLength(1);
  expect(await sales.added()).toBe(1);
});
