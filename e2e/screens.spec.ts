/*
 * Checks in a browser that the layout holds up on small, rotated and upright screens, with
 * enlarged text and in Arabic. Each test opens its own till, brings the app to the critical screen
 * and then measures positions or sizes, or taps at exact coordinates. The tests about cash sales
 * share one locator for the message with the change, and the helpers that dismiss this message or
 * look for buttons beneath it build on it. Measurements don't retry, so a waiting assertion or
 * action has to settle the page first.
 */
import type { Locator, Page } from '@playwright/test';
import { addToCart } from './cart-steps';
import { expect, signIn, test } from './fixtures';
import { scan } from './hand-scanner';
import { enterOwnRegister, restart, signInToSell } from './register-steps';

/**
 * Targets the visible box inside the toast. The ion-toast element itself spans the whole screen,
 * so its bounding box would seem to cover every button.
 */
const message = (page: Page) => page.locator('ion-toast .toast-wrapper');

/**
 * Continues after a sale in the list layout: a tap must dismiss the message within a second, and
 * the search field must then be usable.
 */
async function tapMessageAndSearch(page: Page): Promise<void> {
  await message(page).click();
  await expect(message(page)).toBeHidden({ timeout: 1_000 });
  await page.getByText('Search or scan to add products').click();
  await expect(page.getByRole('searchbox')).toBeFocused();
}

/**
 * Continues after a sale in the tile layout: tapping a product must also dismiss the message. The
 * total of 15.00 is the price of the Phone cover alone, so nothing is left of the previous sale.
 */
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
      // all() returns the current matches without waiting, so the alert above has to be visible
      // first. A ratio of 1 means that no part of a button may be outside the viewport.
      for (const button of await buttons.all()) await expect(button).toBeInViewport({ ratio: 1 });

      await buttons.last().click();
      await page.locator('#quick-100').click();
      await page.locator('#pay-now').click();
      await expect(page.locator('app-payment')).toHaveCount(0);
      // The product with code 2009 costs 60.00 and the cashier enters 100, so the change is 40.00.
      // The unknown code adds nothing.
      await expect(message(page)).toContainText('40.00');
      // This has to run before goOn, which makes the message disappear.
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
    // If the title has no box, NaN makes the comparison fail instead of letting it pass unnoticed.
    expect(box?.x).toBeLessThanOrEqual(title?.x ?? NaN);
  });
});

test('with the text size set to 200 %, register names and buttons are still fully visible', async ({
  openTill,
}) => {
  const page = await openTill();
  await page.setViewportSize({ width: 360, height: 640 });
  // Doubles all sizes given in rem. The style belongs to the loaded document, so a full page load
  // during this test would drop it.
  await page.addStyleTag({ content: ':root { font-size: 200% }' });
  await signInToSell(page, 'cashier@example.com');
  await page.locator('#choose-location').click();
  await page.getByRole('button', { name: 'Riyadh Main' }).click();
  await page.locator('#choose-register').click();
  const names = page.locator('app-register-row .name');
  await expect(names.filter({ hasText: 'Express' })).toBeVisible();
  // Text that is wider than its element has a scrollWidth above its clientWidth. Such a name would
  // be cut off.
  expect(
    await names.evaluateAll((all) => all.filter((name) => name.scrollWidth > name.clientWidth).length),
  ).toBe(0);
  await names.filter({ hasText: 'Express' }).click();
  await page.locator('#choose-register').scrollIntoViewIfNeeded();
  await expect(page.locator('#choose-register')).toBeInViewport({ ratio: 1 });
  await page.locator('#open-register').click();
  await page.waitForURL(/-sell$/);
  // Unlike the other buttons in this test, these must fit on the screen without scrolling.
  for (const button of ['#summary-btn', '#pay-btn', '#reconnect-terminal'])
    await expect(page.locator(button)).toBeInViewport({ ratio: 1 });
  await scan(page, '2009');
  await page.locator('app-sale-line').getByRole('button').click();
  const more = page.locator('app-quantity-stepper button').last();
  await more.scrollIntoViewIfNeeded();
  await expect(more).toBeInViewport({ ratio: 1 });
});

test('on a small phone, the calendar of the date filter shows all seven days of a week', async ({
  openTill,
}) => {
  const page = await openTill();
  await page.setViewportSize({ width: 320, height: 568 });
  await signIn(page, 'manager@example.com');
  await page.locator('#choose-dates').click();
  const days = page.locator('app-range-calendar .days button');
  for (let day = 0; day < 7; day++) await expect(days.nth(day)).toBeInViewport({ ratio: 1 });
});

test('a tap right next to a checkbox ticks or unticks it', async ({ openTill }) => {
  const page = await openTill();
  await enterOwnRegister(page, tiles.email, tiles.register);
  await restart(page, '/app-dashboard');
  const tapBeside = async (checkbox: Locator) => {
    // Wait until the checkbox reacts to taps. Right after a dialog has opened, the app ignores taps near the tap that
    // opened the dialog.
    await checkbox.click({ trial: true });
    // The tap lands 6 pixels to the left of and above the corner of the checkbox, so outside its
    // box. If there is no box, the tap misses the page and the assertions after it fail.
    const { x, y } = (await checkbox.boundingBox()) ?? { x: 0, y: 0 };
    await page.mouse.click(x - 6, y - 6);
  };
  await page.locator('#choose-branches').click();
  const allBranches = page.locator('#all-branches');
  await expect(allBranches).toHaveJSProperty('checked', true);
  // Measures the drawn square inside ion-checkbox, because the whole element can be larger and a
  // tap beside the square could still be inside it.
  await tapBeside(allBranches.locator('[part="container"]'));
  await expect(allBranches).toHaveJSProperty('checked', false);

  await restart(page, '/invoice-list');
  await page.locator('.return').first().click();
  const product = page.locator('.select-line').first();
  await tapBeside(product);
  await expect(product).toBeChecked();
});

test('on an upright tablet, the field for a discount keeps its height while the cashier types', async ({
  openTill,
}) => {
  const page = await openTill();
  await page.setViewportSize({ width: 768, height: 1024 });
  await enterOwnRegister(page, tiles.email, tiles.register);
  await page.locator('app-product-tile .tap-area', { hasText: 'Phone cover' }).click();
  await page.locator('#summary-total').click();
  const field = page.locator('app-general-discount .field');
  const before = await field.boundingBox();
  await page.locator('#general-discount').fill('10');
  // Waits until the discount has taken effect (10 % off 15.00 leaves 13.50), so that the height is
  // measured after the page has been updated.
  await expect(page.locator('#pay-summary')).toContainText('13.50');
  await expect(field).toBeInViewport({ ratio: 1 });
  expect((await field.boundingBox())?.height).toBe(before?.height);
});

test('with the app in Arabic, a long English customer name is cut off at its end, not at its beginning', async ({
  openTill,
}) => {
  const page = await openTill({ language: 'ar' });
  await enterOwnRegister(page, list.email, list.register);
  await page.evaluate(() => {
    const customer = { id: 4, name: 'Abdulrahman bin Abdulaziz Trading Company' };
    localStorage.setItem('selectedCustomer', JSON.stringify(customer));
  });
  await restart(page);
  await addToCart(page, '2009');
  await page.locator('#pay-btn').click();
  const name = page.locator('app-search-customers .name');
  await expect(name).toHaveText(/^Abdulrahman/);
  // The beginning of an English name is its left edge, even in a right-to-left page. If the box
  // starts at 20 and the text at -30, the result is 50 and the first 50 pixels are hidden. Zero or
  // less means that the beginning is visible.
  const hiddenWidth = await name.evaluate((element) => {
    const text = document.createRange();
    text.selectNodeContents(element);
    return element.getBoundingClientRect().left - text.getBoundingClientRect().left;
  });
  expect(hiddenWidth).toBeLessThanOrEqual(0);
});

/**
 * Returns the buttons and fields that are at least partly covered by the message after a cash payment. This message
 * tells the cashier how much change to give.
 */
async function coveredButtons(page: Page): Promise<string[]> {
  const box = await message(page).boundingBox();
  // Without this error, a message that has already gone could be mistaken for one that covers
  // nothing.
  if (!box) throw new Error('The message is not visible.');
  return page.locator('button, ion-button, ion-menu-button, input').evaluateAll(
    (buttons, { x, y, width, height }) =>
      buttons
        .filter((button) => button.checkVisibility() && !button.closest('ion-toast'))
        .filter((button) => {
          const { left, right, top, bottom } = button.getBoundingClientRect();
          // Two rectangles overlap only if they do so in both directions. Touching edges don't
          // count: with a message from 0 to 56, a button whose top is 56 is free, but one at 55 is
          // covered.
          return left < x + width && right > x && top < y + height && bottom > y;
        })
        .map((button) => button.outerHTML),
    box,
  );
}
