import type { Page } from '@playwright/test';
import { signInClient, type TestClient } from '../back-end/client.testing';
import { paymentMethods } from '../back-end/registers/demo-registers';
import type { PaymentMethod } from '../back-end/state';
import { expect, test } from './fixtures';
import { printedReceipt } from './printed-receipt';
import { enterOwnRegister, restart } from './register-steps';

const manager = 'manager@example.com';
const register = '/api/pos/registers/1';

/**
 * Sells clocks for 60 SAR each by calling the back end directly. Without `paidWith`, the customer owes the whole
 * amount.
 */
async function sellClocks(client: TestClient, quantity: number, paidWith?: PaymentMethod) {
  const amount = 60 * quantity;
  const reference = crypto.randomUUID();
  const sale = await client.ask('POST', `${register}/sell`, {
    ...{ registerId: 1, userId: 1 },
    customerId: 4,
    taxation: 'Inclusive',
    products: [{ sku: '2009', name: 'Clock', quantity, price: 60 }],
    payments: paidWith ? [{ PaymentMethod: paidWith, amount }] : [],
    transactionReferenceId: reference,
  });
  if (paidWith?.type === 'SoftPos') await client.ask('POST', '/api/dev/charge', { reference });
  return sale;
}

async function returnClock(client: TestClient, sale: Awaited<ReturnType<typeof sellClocks>>) {
  const [line] = sale.VariantToInvoices as { id: number }[];
  await client.ask('POST', `${register}/return`, {
    saleInvoiceId: sale.id,
    transactionReferenceId: crypto.randomUUID(),
    products: [{ sellVariantId: line?.id, quantity: -1, promotionQuantity: 0 }],
    payments: [{ PaymentMethod: paymentMethods.cash, amount: -60 }],
  });
}

async function sellClockOnTill(page: Page): Promise<void> {
  await page.locator('#open-search button').click();
  await page.getByRole('searchbox').fill('2009');
  await page.keyboard.press('Enter');
  await expect(page.locator('#summary-btn')).toContainText('60.00');
  await page.locator('.leave-search').click();
  await page.locator('#pay-btn').click();
  await page.locator('#quick-100').click();
  await page.locator('#pay-now').click();
  await expect(page.locator('app-payment')).toHaveCount(0);
  // The browser ignores taps while it prints.
  await printedReceipt(page);
}

/** Returns the table of payment methods from the printed shift report: name, expected amount and counted amount. */
async function printedMethods(page: Page): Promise<unknown> {
  const rows = await page.waitForFunction(() => {
    const printed = window.simulator?.calls
      .filter(({ name }) => name === 'printScreen.open')
      .map(({ details }) => new DOMParser().parseFromString(String(details), 'text/html'))
      .find((paper) => paper.querySelector('.vm__receipt'));
    const table = printed && [...printed.querySelectorAll('table')].at(-1);
    return table && [...table.rows].map(({ cells }) => [...cells].map(({ textContent }) => textContent));
  });
  return rows.jsonValue();
}

test('the shift report shows the expected and the counted amount of each payment method', async ({
  backEnd,
  openTill,
  server,
}) => {
  await backEnd('product', { sku: '2009', quantity: 50 });
  const client = await signInClient(server, manager);
  const page = await openTill({ language: 'ar' });
  await enterOwnRegister(page, manager, 'Front');
  await sellClockOnTill(page);
  for (const method of Object.values(paymentMethods)) await sellClocks(client, 1, method);
  await returnClock(client, await sellClocks(client, 2, paymentMethods.cash));
  const { id: debt } = await sellClocks(client, 1);
  await client.ask('POST', '/api/payments/receive-debit-from-customer', {
    registerId: 1,
    paymentMethod: paymentMethods.mada,
    transactionReferenceId: crypto.randomUUID(),
    invoicesDetails: [{ id: debt, amount: 40 }],
  });

  await page.locator('ion-menu-button').click();
  await page.locator('#close-register').click();
  await page.locator('#use-counter').click();
  await page.locator('[id="50 SAR"]').fill('2');
  await page.locator('#addCash').click();
  // The cashier has counted two notes of 50 SAR. The "Clear" button must not only empty the amount field, but also
  // remove the two notes from the note counter, so that the next count starts at 0.
  await page
    .locator('app-amount-field', { has: page.locator('#use-counter') })
    .locator('app-clear-button')
    .click();
  await page.locator('#use-counter').click();
  await page.locator('[id="500 SAR"]').fill('1');
  await page.locator('[id="100 SAR"]').fill('4');
  await page.locator('[id="half SAR"]').fill('1');
  await expect(page.locator('#addCash')).toContainText('900.50');
  await page.locator('#addCash').click();
  await expect(page.locator('app-cash-counter')).toHaveCount(0);
  await page.locator('#cash-2').fill('299');
  await page.locator('#cash-3').fill('3,055');
  // Simulate a lost response: the back end closes the register, but the app's request fails. The app must still print
  // the shift report.
  await page.route(
    `**${register}/close`,
    async (route) => {
      await route.fetch();
      await route.abort();
    },
    { times: 1 },
  );
  await page.locator('#cr-close-btn').dblclick();
  await page.waitForURL('**/select-location-register');

  expect(await printedMethods(page)).toEqual([
    [expect.anything(), expect.anything(), expect.anything()],
    // Before this test, the drawer contained 743.54 SAR. The test adds cash sales of 60, 60 and 120 SAR, and refunds 60
    // SAR.
    ['نقداً', String(743.54 + 60 + 60 + 120 - 60), '900.5'],
    // Customers paid 199 SAR with Mada before this test. The test adds a sale of 60 SAR and a debt payment of 40 SAR.
    ['مدى', String(199 + 60 + 40), '299'],
    ['تحويل بنكي', String(2_995 + 60), '3055'],
    ['رصيد العميل', '60', '0'],
    ['فيلمو باي', String(400 + 60), ''],
    [expect.anything(), '', ''],
    ['10000001', '460', ''],
  ]);
  expect(await page.evaluate(() => localStorage.getItem('registerId'))).toBeNull();
});

test('if the app restarts before the answer to the closing request arrives, it prints the shift report after the restart', async ({
  openTill,
}) => {
  const page = await openTill();
  await enterOwnRegister(page, manager, 'Front');
  await restart(page, '/close-register');
  await page.locator('#cash-2').fill('299');
  const closed = Promise.withResolvers<undefined>();
  // The back end closes the register, but the app never gets the answer.
  await page.route(
    `**${register}/close`,
    async (route) => {
      await route.fetch();
      closed.resolve(undefined);
    },
    { times: 1 },
  );
  await page.locator('#cr-close-btn').click();
  await closed.promise;
  await restart(page);
  expect(await printedMethods(page)).toContainEqual(['Mada', '199', '299']);
  await expect(page.getByText('Front Closed Successfully')).toBeVisible();
});
