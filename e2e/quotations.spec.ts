import type { Page } from '@playwright/test';
import type {} from '../src/platform/simulator';
import { addToCart } from './cart-steps';
import { expect, test } from './fixtures';
import { scan } from './hand-scanner';
import { printedReceipt } from './printed-receipt';
import { enterOwnRegister, restart, signInToSell } from './register-steps';

test.beforeEach(async ({ backEnd }) => {
  // Cakes cost 100 SAR (buy 2, get 1 free) and burgers 20 SAR, plus 5 SAR for cheese. All these prices are without tax.
  await backEnd('prices', { withTax: false });
  await backEnd('product', { sku: '6401', price: 100 });
  await backEnd('product', { sku: '6001', price: 20, extraPrice: 5 });
});

const newer = { email: 'manager.new@example.com', register: 'Olaya 2', location: 'Olaya, Riyadh' };
const older = { email: 'manager@example.com', register: 'Front', location: 'Riyadh Main' };

async function search(page: Page, sku: string): Promise<void> {
  await page.getByRole('searchbox').fill(sku);
  await page.getByRole('searchbox').press('Enter');
}

/** Adds 2 burgers with cheese and 3 cakes to the cart. */
async function fillCart(page: Page): Promise<void> {
  await page.locator('#open-search button').click();
  await search(page, '6001');
  await page.locator('#chosen-quantity').fill('2');
  await page.locator('app-counted-row', { hasText: 'Cheese' }).getByRole('textbox').fill('1');
  await page.locator('app-product-chooser #add-order-btn button').click();
  await expect(page.locator('app-product-chooser')).toHaveCount(0);
  for (let cake = 1; cake <= 3; cake++) {
    await search(page, '6401');
    await expect(page.locator('app-sale-line', { hasText: 'Cake' })).toContainText(`${cake} ×`);
  }
  await page.locator('.leave-search').click();
}

const phone = { width: 390, height: 844 };
const tablet = { width: 1280, height: 800 };

/** Enters a discount on the whole cart, in percent or SAR, and waits until the cart shows the new total. */
async function giveDiscount(page: Page, type: '%' | 'SR', amount: string, total = '258.75'): Promise<void> {
  await page.locator('#summary-btn, #summary-total').click();
  await page.locator('app-general-discount').getByRole('button', { name: type }).click();
  await page.locator('#general-discount').fill(amount);
  await expect(page.locator('#pay-summary')).toContainText(total);
  if (await page.locator('app-summary-sheet').isVisible()) await page.locator('.close-overlay').click();
}

/** Creates a quotation from the cart, and checks that the total on the printed quotation is 258.75 SAR. */
async function quote(page: Page): Promise<void> {
  await openForm(page);
  await create(page);
}

async function openForm(page: Page): Promise<void> {
  if (await page.locator('#quote-cart').isHidden()) await page.locator('#cart-menu button').click();
  await page.locator('#quote-cart').click();
}

async function create(page: Page): Promise<void> {
  // The expiry date must have the same format in every language.
  const [year, month, day] = (await page.locator('#quotation-expiry').inputValue()).split('-');
  await expect(page.locator('app-date-field')).toContainText([day, month, year].join('-'));
  await page.locator('#create-quotation').dblclick();
  await expect(page.locator('app-create-quotation')).toHaveCount(0);
  expect((await printedReceipt(page)).total).toBe(258.75);
  await expect(page.locator('app-sale-line')).toHaveCount(0);
}

const newest = (page: Page) => page.locator('app-quotation-card').first();

async function openQuotations(page: Page): Promise<void> {
  await page.locator('app-sell-header ion-menu-button').click();
  await page.locator('app-side-menu').getByText('Quotations', { exact: true }).click();
  await expect(page.locator('app-quotation-card')).toHaveCount(10);
}

async function sell(page: Page, total: string): Promise<void> {
  await page.locator('#pay-btn, #pay-summary').click();
  await expect(page.locator('#total-sale')).toContainText(total);
  await page.getByRole('radio', { name: 'Bank transfer' }).check();
  await page.locator('#pay-now').click();
  await expect(page.locator('app-payment')).toHaveCount(0);
  await expect.poll(async () => (await printedReceipt(page)).paid).toEqual([Number(total)]);
}

for (const { name, seller, screen, withMug } of [
  { name: 'on a phone', seller: newer, screen: phone, withMug: '278.55' },
  { name: 'on a tablet', seller: older, screen: tablet, withMug: '276.75' },
]) {
  test.describe(name, () => {
    test.use({ viewport: screen, screen });

    test('after a quotation is turned into a sale, its discount in percent also applies to products added later', async ({
      openTill,
    }) => {
      const page = await openTill();
      await enterOwnRegister(page, seller.email, seller.register, seller.location);
      await fillCart(page);
      await giveDiscount(page, '%', '10');
      await quote(page);

      await openQuotations(page);
      await newest(page).locator('.tap-area').click();
      await expect(page.locator('app-quote-details .with-total')).toContainText('258.75');
      await expect(page.locator('app-quote-details .extra')).toContainText(/Cheese\s*2\s*5\.00.*10\.00/);
      await page.locator('#convert-quotation').click();
      // The quotation has a discount of 10 %. The customer also buys a mug, which must get this discount, too.
      await scan(page, '2014');
      await expect(page.locator('#summary-btn, #pay-summary')).toContainText(withMug);
      await expect(page.locator('app-sale-line', { hasText: 'Cake' })).toBeVisible();
      await expect(page).toHaveURL(/-sell$/);
      await sell(page, withMug);
    });
  });
}

test('if part of a quotation is sold out, the cashier can sell the rest with a proportionally lower discount', async ({
  backEnd,
  openTill,
}) => {
  const page = await openTill();
  await enterOwnRegister(page, newer.email, newer.register, newer.location);
  await fillCart(page);
  await giveDiscount(page, '%', '26', '212.75');
  await openForm(page);
  await page.locator('#create-quotation').click();
  await expect(page.getByText('You can’t give more than 25 % discount')).toBeVisible();
  await page.getByRole('button', { name: 'Cancel' }).click();
  await giveDiscount(page, 'SR', '25');
  await quote(page);

  await backEnd('product', { sku: '6401', quantity: 0 });
  await page.route(/api\/quotations\/\d+$/, async (route) => {
    const response = await route.fetch();
    const quotation = (await response.json()) as object;
    await route.fulfill({ response, json: { ...quotation, expiryDate: '2020-12-13T00:00:00.000Z' } });
  });
  await addToCart(page, '2009');
  const convert = async () => {
    await openQuotations(page);
    await newest(page).locator('.convert').click();
  };
  // `convert` replaces the content of the cart with the products of the quotation. The cart still contains a wall clock
  // that isn't part of the quotation. So the app must ask the cashier before it removes the clock.
  await convert();
  await page.locator('#cancel-button').click();
  await expect(page.locator('app-sale-line')).toHaveCount(1);
  await convert();
  await page.locator('#clear-button').click();
  await expect(page.locator('#error-toast')).toContainText(
    /expired on 13-12-2020.*Cake.*Discount in the quotation: 25.00 SAR, now: 5.00 SAR.*Total in the quotation: 258.75 SAR, now: 51.75 SAR/,
  );
  await sell(page, '51.75');
});

test('a quotation is sold at the current prices, and the cashier is told how the total has changed', async ({
  backEnd,
  openTill,
}) => {
  const page = await openTill();
  await enterOwnRegister(page, newer.email, newer.register, newer.location);
  await fillCart(page);
  await giveDiscount(page, 'SR', '25');
  // The first request to create the quotation fails. The form must then keep everything that the cashier has entered.
  await page.route('**/api/quotations', (route) => route.abort(), { times: 1 });
  await openForm(page);
  await page.locator('#quotation-terms textarea').fill('Delivery is free');
  await page.locator('#create-quotation').click();
  await expect(page.getByText('The quotation could not be created')).toBeVisible();
  await expect(page.locator('#quotation-terms textarea')).toHaveValue('Delivery is free');
  await create(page);

  // The price of a cake rises from 100 to 120 SAR without tax. From now on, the shop's prices include 15 % tax, so the
  // new price is entered as 138 SAR.
  await backEnd('prices', { withTax: true });
  await backEnd('product', { sku: '6401', price: 138 });
  await openQuotations(page);
  await newest(page).locator('.convert').click();
  await expect(page.getByText('Total in the quotation: 258.75 SAR, now: 304.75 SAR')).toBeVisible();
  await sell(page, '304.75');
});

test('the filter still shows the typed customer name when it is reopened, and clearing the name lists all quotations again', async ({
  openTill,
}) => {
  const page = await openTill();
  await signInToSell(page, older.email);
  await restart(page, '/quotation-list');
  const quotations = page.locator('app-quotation-card');
  await expect(quotations).toHaveCount(10);
  const name = page.locator('app-filter-quotation').getByRole('searchbox');

  await page.locator('#open-filter button').click();
  await name.fill('Nobody');
  await expect(page.getByText('No result found')).toBeVisible();
  await page.locator('#apply-filters').click();
  await expect(quotations).toHaveCount(0);

  await page.locator('#open-filter button').click();
  await expect(name).toHaveValue('Nobody');
  await name.fill('');
  await page.locator('#apply-filters').click();
  await expect(quotations).toHaveCount(10);
});
