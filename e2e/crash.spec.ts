/*
 * These tests kill the browser at two moments of a sale: with a full cart, and right after the
 * payment. After the first crash the cart must come back, and after the second it must stay empty.
 * Both accounts go through this once online and once offline, on the same device profile. At the
 * end, the back end must have exactly two more sales.
 */
import type { Page } from '@playwright/test';
import { signInClient } from '../back-end/client.testing';
import { CrashableDevice } from './crashable-device';
import { endShift } from './end-shift';
import { expect, test } from './fixtures';
import { scan } from './hand-scanner';
import { loseNetwork } from './network-steps';
import { enterOwnRegister } from './register-steps';

/**
 * The 100 note covers both totals, 72.00 and 79.20. It returns as soon as the sale is reported as
 * completed, so the caller can crash the browser at that moment.
 */
async function payInCash(page: Page): Promise<void> {
  await page.locator('#pay-btn').click();
  await page.locator('#quick-100').click();
  await page.locator('#pay-now').click();
  await expect(page.getByText('has been completed')).toBeVisible();
}

for (const [family, email, register, location, registerId, total] of [
  ['older', 'cashier@example.com', 'Express', 'Riyadh Main', 6, 72],
  ['newer', 'manager.new@example.com', 'Olaya 2', 'Olaya, Riyadh', 9, 79.2],
] as const) {
  test(`after a crash, the app restores the whole cart, unless the sale was already completed (${family} API)`, async ({
    backEnd: _,
    server,
  }) => {
    // The browser is started six times: twice for the setup and twice in each round.
    test.setTimeout(180_000);
    const basket = `9 Items - ${total.toFixed(2)}`;
    const client = await signInClient(server, email);
    const countSales = async () => Number((await client.ask('GET', '/api/orders/invoices?type=all')).total);
    // The back end may already have sales, so only the difference counts.
    const before = await countSales();
    const device = await CrashableDevice.create();
    const start = () => device.start(`${server.address}/classic-sell`);
    try {
      let page = await start();
      await page.evaluate(() => localStorage.setItem('language', 'en'));
      await page.reload();
      await enterOwnRegister(page, email, register, location);
      await page.evaluate(() => localStorage.setItem('offlineMode', 'true'));
      // Close the browser normally, so that the sign-in and the settings are on the disk before the first crash. The
      // browser writes changes in the local storage to the disk up to a minute late, so a crash would undo them.
      await device.close();
      page = await start();

      for (const isOnline of [true, false]) {
        await expect(page.locator('#open-search')).toBeVisible();
        // Nine scans of four different codes: 2009 once, 12 four times, 112 twice and 2012 twice.
        // This gives the 9 items and the 4 lines checked below.
        await scan(page, '2009', '12', '112', '2012', '12', '12', '2012', '112', '12');
        await expect(page.locator('#summary-btn')).toContainText(basket);
        // This is the time the app gets to save the cart. Anything that isn't on the disk by then
        // is lost in the crash.
        await page.waitForTimeout(500);
        await device.kill();

        page = await start();
        await expect(page.locator('#summary-btn')).toContainText(basket, { timeout: 20_000 });
        await expect(page.locator('app-sale-line')).toHaveCount(4);
        if (!isOnline) await loseNetwork(page);
        await payInCash(page);
        await device.kill();

        page = await start();
        const message = page.locator('ion-toast');
        await expect(message).toContainText(/Sale S\S+-\d+ was completed before the restart/, {
          timeout: 20_000,
        });
        await expect(page.locator('app-sale-line')).toHaveCount(0);
      }
      // The sale made offline can reach the back end late, so the count is polled.
      await expect.poll(countSales).toBe(before + 2);
      expect(await endShift(client, registerId)).toEqual({
        sales: 2,
        owed: 0,
        taken: { Cash: expect.closeTo(2 * total) },
      });
    } finally {
      await device.remove();
    }
  });
}
