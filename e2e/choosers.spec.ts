/*
 * These browser tests cover what happens between picking a product and having it in the cart:
 * choosing a variant, packs, extras or serial numbers, or creating the product first. Every test
 * opens a till and enters a register before it picks anything. The first test goes through
 * categories and tiles, the others through the search. Steps build on the cart and the dialogs
 * left by the steps before them, so their order matters. Some tests hold back or fail back-end
 * answers to check what the cashier can do meanwhile.
 */
import type { Page } from '@playwright/test';
import { expect, test } from './fixtures';
import { enterOwnRegister } from './register-steps';

/**
 * The text filter matches any part of a line, so a pack size such as "× 6" finds a line as well as
 * a product name does.
 */
const line = (page: Page, name: string) => page.locator('app-sale-line').filter({ hasText: name });
const add = (page: Page) => page.locator('app-product-chooser #add-order-btn button');

/**
 * `fill` replaces the previous text, so a test can search again without leaving the search. Enter
 * submits the text.
 */
async function search(page: Page, text: string): Promise<void> {
  await page.getByRole('searchbox').fill(text);
  await page.getByRole('searchbox').press('Enter');
}

/**
 * The dialog must already be open. The keys go to whatever element has the focus, so without the
 * first check the start of a serial number could be lost. Nothing waits between two serial
 * numbers, so the field must also be ready again right after Enter, as it has to be for a scanner.
 */
async function enterSerials(page: Page, ...serials: readonly string[]): Promise<void> {
  await expect(page.locator('#serial-number input')).toBeFocused();
  for (const serial of serials) {
    await page.keyboard.type(serial);
    await page.keyboard.press('Enter');
  }
}

test.describe('the cashier can add only as many units of a product as are in stock', () => {
  test.use({ viewport: { width: 1280, height: 800 }, screen: { width: 1280, height: 800 } });

  test('only variants and packs that are in stock can be added to the cart', async ({ openTill }) => {
    const page = await openTill();
    await enterOwnRegister(page, 'manager@example.com', 'Front');
    const category = (name: string) => page.locator('app-category-bar').getByRole('button', { name });
    const tile = (name: string) => page.locator('app-product-tile').filter({ hasText: name });
    await category('Clothes').click();
    await tile('Shirt').locator('.tap-area').click();
    const value = (name: string) => page.locator('app-variant-picker').getByRole('button', { name });
    await value('L').click();
    await value('Black').click();
    // A combination that doesn't exist disables the button. Blue exists but is out of stock, so
    // there the button can be tapped and the refusal comes as a message.
    await expect(page.getByText('Variant for this option is not available')).toBeVisible();
    await expect(add(page)).toBeDisabled();
    await value('Blue').click();
    await add(page).click();
    await expect(page.getByText('out of stock')).toBeVisible();
    await value('White').click();
    await add(page).click();

    await category('Drinks').click();
    await tile('Cola').locator('.packs').click();
    const more = (size: string) =>
      page.locator('app-counted-row', { hasText: size }).getByRole('button', { name: 'One more' });
    await more('× 12').click();
    // One pack of 12 and two packs of 6 take 12 + 2 × 6 = 24 units. Both buttons must then be
    // disabled, because packs of either size draw on the same stock.
    for (let count = 1; count <= 2; count++) await more('× 6').click();
    await expect(more('× 6')).toBeDisabled();
    await expect(more('× 12')).toBeDisabled();
    await add(page).click();

    await expect(line(page, 'Shirt L White')).toContainText('79.00');
    await expect(line(page, '× 6')).toContainText('2 × 13.50');
    // Two quick taps ask for single units on top of the 24 units that are in the cart as packs, so
    // the stock check has to count those packs too.
    await tile('Cola').locator('.tap-area').click({ clickCount: 2 });
    await expect(page.getByText('not enough in stock')).toBeVisible();
    // The shirt costs 79.00 and the two packs of 6 cost 27.00. The remaining 27.50 is all the
    // other Cola in the cart, so a unit that was wrongly let in would change the total.
    await expect(page.locator('app-invoice-summary')).toContainText('133.50');
  });
});

test('the app asks for a product’s extras or serial numbers before it adds the product to the cart', async ({
  openTill,
}) => {
  const page = await openTill({ language: 'ar' });
  await enterOwnRegister(page);
  await page.locator('#open-search button').click();
  await search(page, '6001');
  // An empty quantity must block adding instead of counting as 0 or 1.
  await page.locator('#chosen-quantity').fill('');
  await expect(add(page)).toBeDisabled();
  await page.locator('#chosen-quantity').fill('2');
  // The extra is entered per burger: 1 Cheese with a quantity of 2 appears in the cart as "Cheese
  // × 2".
  await page.locator('app-counted-row', { hasText: 'Cheese' }).getByRole('textbox').fill('1');
  await add(page).click();
  await expect(page.locator('app-product-chooser')).toHaveCount(0);

  const refusal = page.getByText('الرقم التسلسلي المدخل غير موجود');
  await search(page, '5001');
  await enterSerials(page, 'sold long ago');
  await expect(refusal).toBeVisible();
  await enterSerials(page, 'PH-1001', 'PH-1002');
  await expect(page.locator('app-serial-chooser li')).toHaveText(['PH-1001', 'PH-1002']);
  await page.locator('#serials-done').click();
  await expect(page.locator('app-serial-chooser')).toHaveCount(0);
  // The message has to be gone before the second round. Otherwise, the next check for it would
  // pass on the old message.
  await expect(refusal).toBeHidden();

  await search(page, '5001');
  // PH-1002 is already in the cart from the first round, so it must be refused just like an
  // unknown serial number. PH-1003 is still free and brings the line to 2 + 1 = 3 phones.
  await enterSerials(page, 'PH-1002');
  await expect(refusal).toBeVisible();
  await enterSerials(page, 'PH-1003');
  await page.locator('#serials-done').click();

  await page.locator('.leave-search').click();
  await expect(line(page, 'Burger')).toContainText('Cheese × 2');
  await expect(line(page, 'Phone')).toContainText('3 × 2,299.00');
});

test('the serial number dialog can’t be confirmed while the stock is loading, and ignores repeated scans', async ({
  openTill,
}) => {
  const page = await openTill();
  await enterOwnRegister(page);
  await page.locator('#open-search button').click();
  await search(page, '5001');
  await enterSerials(page, 'PH-1001');
  await page.locator('#serials-done').click();
  await page.locator('.leave-search').click();
  await line(page, 'Phone').getByRole('button', { name: 'Phone' }).click();

  // Scan the serial number PH-1002 twice while the app is still loading the product's serial numbers. The app must add
  // the phone only once.
  const scanned = Promise.withResolvers<undefined>();
  // This has to be in place before the dialog opens. It holds the product request until both scans
  // are done, so that the check of the disabled button really happens during loading.
  await page.route('**/api/products/*', async (route) => {
    await scanned.promise;
    await route.continue();
  });
  await page.locator('#add-serials').click();
  await enterSerials(page, 'PH-1002', 'PH-1002');
  await expect(page.locator('#serials-done button')).toBeDisabled();
  scanned.resolve(undefined);
  // PH-1001 comes from the cart line that was opened, not from a scan in this dialog.
  await expect(page.locator('app-serial-chooser li')).toHaveText(['PH-1001', 'PH-1002']);
  await expect(page.locator('#serials-done button')).toBeEnabled();
});

test('if the latest stock doesn’t arrive, a wrong serial number keeps the cashier waiting only for a few seconds', async ({
  openTill,
}) => {
  const page = await openTill();
  await enterOwnRegister(page);
  await page.locator('#open-search button').click();
  // The handler neither answers nor aborts the request, so it stays pending. The app has to stop
  // waiting on its own.
  await page.route('**/api/products/*', () => undefined);
  await search(page, '5001');
  await enterSerials(page, 'PH-1001', 'sold long ago');
  await expect(page.locator('#serials-done ion-spinner')).toBeVisible();
  await expect(page.getByText('The entered Serial is not exist')).toBeVisible();
  await page.locator('#serials-done').click();
  await expect(page.locator('app-serial-chooser')).toHaveCount(0);
});

test('a cashier with the necessary permission can create a new product during a sale', async ({
  backEnd,
  openTill,
}) => {
  const page = await openTill();
  await enterOwnRegister(page);
  await page.locator('#open-search button').click();
  await search(page, 'Lampshade');
  const make = page.getByRole('button', { name: /Add .*Lampshade.* as new product/ });
  await make.click();
  await expect(page.getByText('You don’t have permission to create a product')).toBeVisible();
  // This replaces the whole stored list of permissions. The page isn't reloaded, so the next tap
  // works only if the app takes the change into account without a restart.
  await page.evaluate(() => {
    localStorage.setItem('userPermissions', JSON.stringify([{ eventPath: 'product.detail.create' }]));
  });
  await make.click();
  const create = page.locator('#create-and-add button');
  await expect(page.locator('#product-price')).toBeFocused();
  await expect(create).toBeDisabled();
  // The price is typed without selecting a field, which relies on the focus checked above.
  await page.keyboard.type('12.5');
  await page.locator('#product-sku input').fill('1001');
  await create.click();
  await expect(page.getByText('Another product has this SKU')).toBeVisible();

  await page.locator('#product-sku input').fill('777001');
  // The back end now fails for this path until the call without a `status` below. The form must
  // keep its values after the error, because the next tap sends them again without any new input.
  await backEnd('status', { path: '/api/products', status: 500 });
  await create.click();
  await expect(page.getByText('Something Went Wrong')).toBeVisible();
  await backEnd('status', { path: '/api/products' });
  await create.click();
  await expect(page.getByText('Lampshade is created and added to cart successfully')).toBeVisible();
  await page.locator('.leave-search').click();
  await expect(line(page, 'Lampshade')).toContainText('12.50');
});
