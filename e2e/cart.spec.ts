import type { Page } from '@playwright/test';
import { addToCart } from './cart-steps';
import { expect, test } from './fixtures';
import { scan } from './hand-scanner';
import { enterOwnRegister } from './register-steps';

/** Signs in as a manager, who may change prices and delete lines. */
const enterAsManager = (page: Page) =>
  enterOwnRegister(page, 'manager.new@example.com', 'Olaya 2', 'Olaya, Riyadh');

const footer = (page: Page) => page.locator('#summary-btn');
const summaryTotal = (page: Page) => page.locator('#pay-summary');
const discount = (page: Page) => page.locator('#general-discount');

test('the customer gets either the discount on the whole cart or the products’ own discounts, whichever saves more', async ({
  openTill,
}) => {
  const page = await openTill();
  await enterAsManager(page);
  await addToCart(page, '2009', '2014');
  await footer(page).click();
  await expect(summaryTotal(page)).toContainText('88.00');

  await discount(page).fill('10');
  await expect(summaryTotal(page)).toContainText('79.20');
  // The discount field has the focus. If the cashier scans a product now, its code must not be entered as the discount.
  await scan(page, '6281000012345');
  await expect(discount(page)).toHaveValue('10');
  await discount(page).fill('101');
  await expect(page.getByText('Discount should be between 0 to 100')).toBeVisible();
  await expect(summaryTotal(page)).toContainText('88.00');

  await page.getByRole('button', { name: 'SR' }).click();
  await discount(page).fill('89');
  await expect(page.getByText('Discount can’t be more than the total')).toBeVisible();
  await expect(summaryTotal(page)).toContainText('88.00');
  // The discount type is still SAR, so entering 20.5 lowers the total by 20.50 SAR, not by 20.5 %.
  await discount(page).fill('20.5');
  await expect(summaryTotal(page)).toContainText('67.50');
  await page.locator('.close-overlay').click();
  await expect(footer(page)).toContainText('67.50');

  await page.getByRole('button', { name: 'Mug' }).click();
  await page.locator('#line-quantity').fill('3');
  await expect(page.locator('#line-total')).toContainText('66.00');
  await page.locator('#confirm-line').click();
  await expect(footer(page)).toContainText('111.50');

  await page.getByRole('button', { name: 'Mug' }).click();
  await page.locator('#line-discount').fill('50');
  await page.locator('#confirm-line').click();
  await expect(page.getByText('The discount on the cart was removed')).toBeVisible();
  await expect(footer(page)).toContainText('99.00');

  // The app applies either the discounts on single products or the discount on the whole cart, whichever saves more.
  // The discount on the mugs saves 33 SAR. A discount of 5 % on the whole cart would save only 6.60 SAR, so the app
  // must not apply the 5 %.
  await footer(page).click();
  await discount(page).fill('5');
  await expect(page.getByText('Not applied: the products’ own discounts are higher')).toBeVisible();
  await expect(summaryTotal(page)).toContainText('99.00');
  await discount(page).fill('50');
  await expect(summaryTotal(page)).toContainText('66.00');
  await discount(page).fill('');
  await expect(summaryTotal(page)).toContainText('99.00');
});

test('the cashier can change the price or the discount of a product in the cart', async ({ openTill }) => {
  const page = await openTill({ language: 'ar' });
  await enterAsManager(page);
  await addToCart(page, '2009');
  const line = page.locator('app-sale-line');
  await line.getByRole('button').click();
  // The new price is higher than the original price, so the original price must not be shown crossed out.
  await page.locator('#line-price').fill('70.777');
  await expect(page.locator('#line-total')).toContainText('70.78');
  await expect(page.locator('app-edit-quantity app-amount[struck]')).toHaveCount(0);
  await page.locator('#line-price').fill('٤٩٫٥');
  await expect(page.locator('app-edit-quantity app-amount[struck]')).toContainText('66.00');
  await expect(page.locator('#line-discount')).toHaveValue('25');
  await page.locator('#line-discount').fill('101');
  await expect(page.getByText('يجب أن يكون الخصم بين 0 و100')).toBeVisible();
  await expect(page.locator('#line-total')).toContainText('66.00');
  await page.locator('#line-discount').fill('12.5');
  await expect(page.locator('#line-price')).toHaveValue('57.75');
  await expect(page.locator('#line-total')).toContainText('57.75');
  await page.locator('#confirm-line').click();
  await expect(line).toContainText('57.75');
  await expect(footer(page)).toContainText('57.75');
  await footer(page).click();
  await expect(summaryTotal(page)).toContainText('57.75');
});

test('a manager can delete a single line or empty the whole cart', async ({ openTill }) => {
  const page = await openTill();
  await enterAsManager(page);
  await addToCart(page, '2009', '2014', '1001');
  const line = page.locator('app-sale-line');
  await line.filter({ hasText: 'Mug' }).getByRole('button').click();
  await page.locator('#delete-line').click();
  await page.locator('#delete-button').click();
  await expect(line).toHaveCount(2);
  await expect(line.filter({ hasText: 'Mug' })).toHaveCount(0);

  await page.locator('#cart-menu button').click();
  await page.locator('#clear-cart button').click();
  await page.locator('#clear-button').click();
  await expect(line).toHaveCount(0);
  expect(await page.evaluate(() => localStorage.getItem('cartData'))).toBeNull();
});

test('if the back end refuses to sell a product, even a cashier without delete permission can remove it from the cart', async ({
  backEnd,
  openTill,
}) => {
  await backEnd('promotion', { id: 1, amount: 80 });
  const page = await openTill();
  await enterOwnRegister(page);
  await addToCart(page, '2009');
  const line = page.locator('app-sale-line');

  // Because of a promotion, the coffee costs less than the shop has paid for it. So the app must refuse to add the
  // coffee to the cart.
  await page.locator('#open-search button').click();
  await page.getByRole('searchbox').fill('1001');
  await page.keyboard.press('Enter');
  await expect(page.getByText('price below cost')).toBeVisible();
  await page.locator('.leave-search').click();
  await expect(line).toHaveCount(1);
  await line.getByRole('button').click();
  await expect(page.locator('#confirm-line')).toBeVisible();
  await expect(page.locator('#delete-line')).toHaveCount(0);
  await page.locator('.close-overlay').click();

  // Act as if another device had sold the last clock, so that the back end refuses this sale.
  await backEnd('product', { sku: '2009', quantity: 0 });
  await page.locator('#pay-btn').click();
  await page.locator('#quick-100').click();
  await page.locator('#pay-now').click();
  await expect(page.locator('#refusal')).toContainText('Out of stock: “Wall clock');
  await page.reload();
  await line.getByRole('button').click();
  await page.locator('#delete-line').click();
  await page.locator('#delete-button').click();
  await expect(line).toHaveCount(0);
});
