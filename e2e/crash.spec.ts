import type { Page } from '@playwright/test';
import { signInClient } from '../back-end/test-client';
import { addToCart } from './cart-steps';
import { endShift } from './end-shift';
import { expect, test } from './fixtures';
import { MortalDevice } from './mortal-device';
import { loseNetwork } from './network-steps';
import { enterOwnRegister } from './register-steps';

async function payInCash(page: Page): Promise<void> {
  await page.locator('#pay-btn').click();
  await page.locator('#quick-100').click();
  await page.locator('#pay-now').click();
  await expect(page.getByText('has been completed')).toBeVisible();
}

for (const [family, email, register, location, registerId, price] of [
  ['older', 'cashier@example.com', 'Express', 'Riyadh Main', 6, 60],
  ['newer', 'manager.new@example.com', 'Olaya 2', 'Olaya, Riyadh', 9, 66],
] as const) {
  test(`a till that dies right after a sale doesn’t sell it again (${family})`, async ({
    backEnd: _,
    server,
  }) => {
    test.setTimeout(180_000);
    const client = await signInClient(server, email);
    const countSales = async () => Number((await client.ask('GET', '/api/orders/invoices?type=all')).total);
    const before = await countSales();
    const device = await MortalDevice.create();
    const start = () => device.start(`${server.address}/classic-sell`);
    try {
      let page = await start();
      await page.evaluate(() => localStorage.setItem('language', 'en'));
      await page.reload();
      await enterOwnRegister(page, email, register, location);
      await page.evaluate(() => localStorage.setItem('offlineMode', 'true'));
      await page.reload();

      for (const isOnline of [true, false]) {
        await addToCart(page, '2009');
        // Only now is the cart on the disk.
        await device.close();
        page = await start();
        await expect(page.locator('app-sale-line')).toHaveCount(1);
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
      await expect.poll(countSales).toBe(before + 2);
      expect(await endShift(client, registerId)).toEqual({ sales: 2, owed: 0, taken: { Cash: 2 * price } });
    } finally {
      await device.remove();
    }
  });
}
