import type { Page } from '@playwright/test';
import { signInClient } from '../back-end/client.testing';
import { expect, test } from './fixtures';
import { enterOwnRegister } from './register-steps';

const YOGHURT = '5101';

/**
 * The two layouts of the sell page, in which the test sells yoghurt. The shop has three batches of yoghurt: 3 units in
 * the oldest, 2 in the next and 5 in the newest. The oldest batch must be sold first.
 */
const screens: {
  screen: string;
  enter: (page: Page) => Promise<void>;
  add: (page: Page) => Promise<void>;
  total: string;
  /** The number of units that each batch still has after the sale. Sold-out batches are left out. */
  left: Record<string, number>;
}[] = [
  {
    screen: 'list',
    enter: (page) => enterOwnRegister(page),
    async add(page) {
      await page.locator('#open-search button').click();
      await page.keyboard.type(YOGHURT);
      await page.keyboard.press('Enter');
      await page.locator('app-sale-line').getByRole('button', { name: 'Yoghurt' }).click();
      await page.locator('#line-quantity').fill('4');
      await expect(page.locator('#line-batches tbody tr')).toContainText([/Y-1\s*3/, /Y-2\s*1/]);
      await page.locator('#confirm-line').click();
    },
    total: '16.00',
    left: { 'Y-2': 1, 'Y-3': 5 },
  },
  {
    screen: 'tile',
    enter: (page) => enterOwnRegister(page, 'manager@example.com', 'Front'),
    async add(page) {
      await page.locator('app-category-bar').getByRole('button', { name: 'Food' }).click();
      const tile = page.locator('app-product-tile', { hasText: 'Yoghurt' });
      await tile.locator('.tap-area').click({ clickCount: 2 });
      await tile.locator('.packs').click();
      await page.locator('app-counted-row').getByRole('button', { name: 'One more' }).click();
      await page.locator('app-product-chooser #add-order-btn').click();
    },
    total: '23.00',
    left: { 'Y-3': 4 },
  },
];

for (const { screen, enter, add, total, left } of screens) {
  test(`the oldest batches of a product are sold first (${screen} layout)`, async ({ openTill, server }) => {
    const page = await openTill();
    await enter(page);
    await add(page);
    await expect(page.locator('#summary-btn')).toContainText(total);
    await page.locator('#pay-btn').click();
    await page.locator('#pay-now').click();
    await expect(page.locator('ion-toast')).toContainText(/S\d{8}-\d+/);

    const client = await signInClient(server, 'manager@example.com');
    const found = await client.ask('GET', `/api/pos/locations/1/scanner/${YOGHURT}`);
    const [row] = found.ProductVariantToStockLocations as {
      VariantToTracks: { trackNo: string; quantity: number }[];
    }[];
    const batches = row?.VariantToTracks.filter(({ quantity }) => quantity > 0);
    expect(Object.fromEntries((batches ?? []).map(({ trackNo, quantity }) => [trackNo, quantity]))).toEqual(
      left,
    );
  });
}
