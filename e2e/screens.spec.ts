import type { Page } from '@playwright/test';
import { addToCart } from './cart-steps';
import { expect, test } from './fixtures';
import { scan } from './hand-scanner';
import { enterOwnRegister, signInToSell } from './register-steps';

const message = (page: Page) => page.locator('ion-toast .toast-wrapper');

async function tapMessageAndSearch(page: Page): Promise<void> {
  await message(page).click();
  await expect(message(page)).toBeHidden({ timeout: 1_000 });
  await page.getByText('Search or scan to add products').click();
  await expect(page.getByRole('searchbox')).toBeFocused();
}

async function tapNextArticle(page: Page): Promise<void> {
  await page.locator('app-product-tile .tap-area', { hasText: 'Phone cover' }).click();
  await expect(message(page)).toBeHidden({ timeout: 1_000 });
  await expect(page.locator('#summary-btn, #pay-summary')).toContainText('15.00');
}

const list = { email: 'cashier@example.com', register: 'Express' };
const tiles = { email: 'manager@example.com', register: 'Front' };

for (const { name, width, height, email, register, language, goOn } of [
  {
    name: 'on a phone in landscape format',
    width: 568,
    height: 320,
    language: 'en',
    ...list,
    goOn: tapMessageAndSearch,
  },
  { name: 'on a card device', width: 360, height: 640, language: 'ar', ...tiles, goOn: tapNextArticle },
  { name: 'on a tablet', width: 1280, height: 800, language: 'en', ...tiles, goOn: tapNextArticle },
] as const) {
  test.describe(name, () => {
    test.use({ viewport: { width, height }, screen: { width, height } });

    test('all buttons stay visible during a sale, even while a message shows how much change the customer gets', async ({
      openTill,
    }) => {
      const page = await openTill({ language });
      await enterOwnRegister(page, email, register);
      await scan(page, '2009', 'A code of nobody');
      await expect(page.getByRole('alert')).toContainText('A code of nobody');
      const buttons = page.locator('#summary-btn, #pay-btn, #pay-summary');
      for (const button of await buttons.all()) await expect(button).toBeInViewport({ ratio: 1 });

      await buttons.last().click();
      await page.locator('#quick-100').click();
      await page.locator('#pay-now').click();
      await expect(page.locator('app-payment')).toHaveCount(0);
      await expect(message(page)).toContainText('40.00');
      expect(await coveredButtons(page)).toEqual([]);
      await goOn(page);
    });
  });
}

test.describe('on an upright tablet', () => {
  test.use({ viewport: { width: 768, height: 1024 }, screen: { width: 768, height: 1024 } });

  test('the message after a sale covers the whole title of the page, not only half of it', async ({
    openTill,
  }) => {
    const page = await openTill();
    await enterOwnRegister(page, list.email, list.register);
    await addToCart(page, '2009');
    await page.locator('#pay-btn').click();
    await page.locator('#quick-100').click();
    await page.locator('#pay-now').click();
    await expect(message(page)).toContainText('40.00');
    const title = await page.getByRole('heading', { name: 'Sell' }).boundingBox();
    const box = await message(page).boundingBox();
    expect(box?.x).toBeLessThanOrEqual(title?.x ?? NaN);
  });
});

test('with the text size set to 200 %, register names and the buttons of the sell page are still fully visible', async ({
  openTill,
}) => {
  const page = await openTill();
  await page.setViewportSize({ width: 360, height: 640 });
  await page.addStyleTag({ content: ':root { font-size: 200% }' });
  await signInToSell(page, 'cashier@example.com');
  await page.locator('#choose-location').click();
  await page.getByRole('button', { name: 'Riyadh Main' }).click();
  await page.locator('#choose-register').click();
  const names = page.locator('app-register-row .name');
  await expect(names.filter({ hasText: 'Express' })).toBeVisible();
  expect(
    await names.evaluateAll((all) => all.filter((name) => name.scrollWidth > name.clientWidth).length),
  ).toBe(0);
  await names.filter({ hasText: 'Express' }).click();
  await page.locator('#open-register').click();
  await page.waitForURL(/-sell$/);
  for (const button of ['#summary-btn', '#pay-btn', '#reconnect-terminal'])
    await expect(page.locator(button)).toBeInViewport({ ratio: 1 });
});

/**
 * Returns the buttons and fields that are at least partly covered by the message after a cash payment. This message
 * tells the cashier how much change to give.
 */
async function coveredButtons(page: Page): Promise<string[]> {
  const box = await message(page).boundingBox();
  if (!box) throw new Error('The message is not visible.');
  return page.locator('button, ion-button, ion-menu-button, input').evaluateAll(
    (buttons, { x, y, width, height }) =>
      buttons
        .filter((button) => button.checkVisibility() && !button.closest('ion-toast'))
        .filter((button) => {
          const { left, right, top, bottom } = button.getBoundingClientRect();
          return left < x + width && right > x && top < y + height && bottom > y;
        })
        .map((button) => button.outerHTML),
    box,
  );
}
