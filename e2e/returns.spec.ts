import type { Page } from '@playwright/test';
import type { RunningBackEnd } from '../back-end/back-end';
import { signInClient } from '../back-end/client.testing';
import { demoState } from '../back-end/demo-merchant';
import { paymentMethods } from '../back-end/registers/demo-registers';
import { type DemoSale, newerSaleBody, olderSaleBody } from '../back-end/sales/demo-sale';
import { addToCart } from './cart-steps';
import { endShift } from './end-shift';
import { expect, signIn, test } from './fixtures';
import { printedReceipt } from './printed-receipt';
import { enterOwnRegister, restart } from './register-steps';

const { cash, mada, velmoPay } = paymentMethods;
const phone = { platform: 'android' } as const;
const paymentDevice = { platform: 'android', model: 'Saturn1000F2' } as const;

/**
 * The back end has an older and a newer API for sales and returns. The app uses the older API for some users and the
 * newer API for others. Therefore, most tests run twice, with one user for each API.
 */
const older = {
  family: 'older',
  language: 'en',
  email: 'cashier@example.com',
  registerId: 6,
  register: ['Express', 'Riyadh Main'],
  serials: ['PH-1001', 'PH-1002', 'PH-1003'],
  /** The price of a phone cover in SAR. */
  cover: 15,
  /** The price of a wall clock in SAR. */
  clock: 60,
  /** The expected refund in SAR for the first of two returns that belong to the same sale. */
  firstPart: '1,979.65',
  returnPath: '/api/pos/registers/6/return',
} as const;
const newer = {
  family: 'newer',
  language: 'ar',
  email: 'manager.new@example.com',
  registerId: 9,
  register: ['Olaya 2', 'Olaya, Riyadh'],
  serials: ['PH-2001', 'PH-2002', 'PH-2003'],
  cover: 16.5,
  clock: 66,
  firstPart: '2,178.04',
  returnPath: '/api/vostane/pos/return',
} as const;
type Till = typeof older | typeof newer;

/**
 * Makes a sale without the app, by sending requests directly to the back end. Returns the invoice number and the HTTP
 * client, which stays signed in for further requests.
 */
async function sell(server: RunningBackEnd, till: Till, sale: Omit<DemoSale, 'registerId'>) {
  const { family, email, registerId } = till;
  const client = await signInClient(server, email);
  const shop = demoState(server.address).merchants.get('demo');
  if (!shop) throw new Error('The demo shop is missing.');
  const whole = { ...sale, registerId };
  const id = crypto.randomUUID();
  await (family === 'older'
    ? client.ask('POST', `/api/pos/registers/${registerId}/sell`, olderSaleBody(shop, whole, id))
    : client.ask('POST', '/api/vostane/pos/sell', newerSaleBody(shop, whole, id)));
  if (sale.paidWith.includes(velmoPay)) await client.ask('POST', '/api/dev/charge', { reference: id });
  const { result } = await client.ask('GET', '/api/orders/invoices?sellType=SELL&limit=1&offset=0');
  const [{ invoiceNumber } = { invoiceNumber: '' }] = result as { invoiceNumber: string }[];
  return { client, number: invoiceNumber };
}

/**
 * Signs in and opens the invoice list. Writes the register's ID directly to the local storage, which is faster than
 * choosing the register in the app.
 */
async function enterTill(
  page: Page,
  { email, registerId }: Till,
  device: typeof phone | typeof paymentDevice = phone,
): Promise<void> {
  await signIn(page, email);
  await page.waitForURL(/app-dashboard|select-location-register/);
  await page.evaluate(
    ([id, simulated]) => {
      localStorage.setItem('registerId', String(id));
      window.simulator?.device(simulated);
      window.simulator?.connectTerminal();
    },
    [registerId, device] as const,
  );
  await restart(page, '/invoice-list');
}

/** Connects the phone as a card terminal. The page must already show the dialog for refunding the customer. */
async function connectTerminal(page: Page): Promise<void> {
  await page.locator('app-return-payment li ion-button').click();
  const terminals = page.locator('app-payment-management');
  await terminals.locator('app-list-row ion-button').first().click();
  await expect(terminals.locator('#disconnect-terminal')).toBeVisible();
  await terminals.locator('.close-overlay').click();
}

/** Returns the details of all card payments (`purchase`) or all card refunds (`refund`) that the app has started. */
function cardCalls(page: Page, name: 'purchase' | 'refund'): Promise<unknown[]> {
  return page.evaluate(
    (wanted) =>
      (window.simulator?.calls ?? []).filter((call) => call.name === wanted).map(({ details }) => details),
    `softPos.${name}`,
  );
}

/** Finds a sale in the invoice list by scanning the barcode on its receipt. */
async function scanSale(page: Page, number: string): Promise<void> {
  await page.locator('#open-search button').click();
  await page.locator('#scan-invoice button').click();
  await expect(page.locator('#ex-1')).toBeVisible();
  await page.evaluate((code) => window.simulator?.scan(code), number);
  await expect(page.locator('app-invoice-card')).toHaveCount(1);
}

const lineOf = (page: Page, name: string) => page.locator('app-return-line', { hasText: name });

async function chooseUnits(page: Page, name: string, units: number): Promise<void> {
  const line = lineOf(page, name);
  await line.locator('.select-line').check();
  await line.locator('.quantity input').click();
  await page.keyboard.type(String(units));
  await page.keyboard.press('Tab');
}

for (const till of [older, newer]) {
  const { family, language, cover } = till;

  test(`returning a sale in two parts refunds exactly the amount that the customer paid (${family} API)`, async ({
    openTill,
    server,
  }) => {
    const { client, number } = await sell(server, till, {
      lines: [
        { sku: '2011', quantity: 3 },
        { sku: '5001', quantity: 3, serials: till.serials },
        // For every two muffins, the customer gets a third one for free. The fourth muffin has the normal price.
        { sku: '6403', quantity: 4 },
      ],
      invoiceDiscount: 0.15,
      paidWith: [cash],
    });
    const page = await openTill({ language });
    await enterTill(page, till);
    await scanSale(page, number);
    await page.locator('.return').click();
    await chooseUnits(page, 'Phone cover', 1);
    await page.getByRole('button', { name: 'Phone', exact: true }).click();
    await page.getByRole('checkbox', { name: till.serials[1] }).check();
    await page.locator('app-return-group input').check();
    await expect(page.locator('#return-summary-btn')).toContainText(till.firstPart);
    await page.locator('#return-btn').click();
    // This sale has no customer who could get store credit.
    await expect(page.getByRole('radio', { name: /Store credit|رصيد العميل/ })).toBeDisabled();
    await page.locator('#return-now').dblclick();
    await expect(page).toHaveURL(/invoice-list/);
    // Before the return, the invoice list showed only the scanned sale. Now it must show the new return as well. Only
    // sales have a `.return` button, so the entry without this button is the return.
    const returned = page.locator('app-invoice-card', { hasNot: page.locator('.return') });
    await expect(returned.first()).toBeVisible();
    // Otherwise, the app would print the receipt after the restart, and the browser ignores taps while it prints. Returns
    // of the newer API have no receipt.
    if (till === older) await printedReceipt(page);
    // After a restart, the app shows the number of the completed return, so that the cashier doesn't refund the money
    // again.
    await page.reload();
    await expect(page.locator('ion-toast')).toContainText(/R\d{8}-\d+/);

    await page.locator('app-choice-row button').first().click();
    await page.locator('.return').first().click();
    await expect(page.locator('app-return-group input')).toBeDisabled();
    await chooseUnits(page, 'Phone cover', 2);
    await lineOf(page, 'Muffin').locator('.select-line').check();
    await page.getByRole('button', { name: 'Phone', exact: true }).click();
    await expect(page.getByRole('checkbox', { name: till.serials[1] })).toBeDisabled();
    await page.getByRole('checkbox', { name: till.serials[0] }).check();
    await page.getByRole('checkbox', { name: till.serials[2] }).check();
    await page.locator('#return-summary-btn').click();
    await page.locator('#return-from-summary').click();
    await page.locator('#return-now').click();
    await expect(page).toHaveURL(/invoice-list/);
    expect((await endShift(client, till.registerId)).taken).toEqual({});
  });

  test(`a card is refunded only up to the amount paid with it, and the rest is refunded in cash (${family} API)`, async ({
    openTill,
    server,
  }) => {
    const page = await openTill({ language });
    const [register, location] = till.register;
    await enterOwnRegister(page, till.email, register, location);
    await page.evaluate(() => {
      window.simulator?.device({ platform: 'android' });
      window.simulator?.connectTerminal();
    });
    await addToCart(page, '2011', '2009');
    await page.locator('#pay-btn').click();
    await page.locator('#multi-pay').click();
    await page.locator('#amount-SoftPos-5').fill('20');
    await page.locator('#amount-Cash-1').fill(String(cover + till.clock - 20));
    await page.locator('#pay-now').click();
    await expect(page.locator('app-payment')).toBeHidden();
    const [purchase] = (await cardCalls(page, 'purchase')) as { transactionUUID: string }[];
    await page.locator('ion-menu-button').click();
    await page.locator('#logout').click();
    await page.waitForURL('**/auth/login');

    await enterOwnRegister(page, till.email, register, location);
    await page.locator('ion-menu-button').click();
    await page
      .locator('ion-menu')
      .getByText(/Invoices|الفواتير/)
      .click();
    const returnProduct = async (name: string) => {
      await page.locator('.return').first().click();
      await lineOf(page, name).locator('.select-line').check();
      await page.locator('#return-btn').click();
    };
    const velmoPayRow = page.locator('app-return-payment li').last();
    await returnProduct('Phone cover');
    // The sign-out has disconnected the card terminal. The payment method Velmo Pay can't be chosen until the terminal
    // is connected again.
    await expect(velmoPayRow.getByRole('radio')).toBeDisabled();
    await connectTerminal(page);
    await velmoPayRow.click();
    await expect(page.locator('.payout')).toHaveCount(0);
    await page.locator('#return-now').click();
    await page.locator('#refund-done').click();
    await expect(page).toHaveURL(/invoice-list/);
    await page.locator('app-choice-row button').first().click();

    const left = 20 - cover;
    await returnProduct('Wall clock');
    await velmoPayRow.click();
    await expect(page.locator('.payout')).toContainText([left.toFixed(2), (till.clock - left).toFixed(2)]);
    await page.locator('#return-now').click();
    await page.locator('#refund-done').click();
    await expect(page).toHaveURL(/invoice-list/);
    const named = { transactionReferenceRetrievalNumber: purchase?.transactionUUID };
    expect(await cardCalls(page, 'refund')).toMatchObject([
      { ...named, amount: cover * 100 },
      { ...named, amount: left * 100 },
    ]);
    const client = await signInClient(server, till.email);
    expect((await endShift(client, till.registerId)).taken).toEqual({});
  });

  test(`a card is refunded only once, even if a restart interrupts the return (${family} API)`, async ({
    backEnd,
    openTill,
    server,
  }) => {
    const { client } = await sell(server, till, {
      lines: [{ sku: '2011', quantity: 3 }],
      paidWith: [velmoPay],
    });
    const page = await openTill({ language });
    await enterTill(page, till);
    await page.locator('.return').first().click();
    await chooseUnits(page, 'Phone cover', 1);
    await page.locator('#return-btn').click();
    await page.locator('app-return-payment li').last().click();

    const path = till.returnPath;
    await backEnd('status', { path, status: 503 });
    const refunds = () =>
      page.evaluate(() => window.simulator?.calls.filter(({ name }) => name === 'softPos.refund').length);
    await page.locator('#return-now').click();
    await page.locator('#refund-done').click();
    await expect(page.locator('#next-customer')).toBeVisible();
    expect(await refunds()).toBe(1);

    await page.reload();
    await expect(page.locator('app-return-payment')).toBeVisible();
    await backEnd('status', { path });
    await expect(page).toHaveURL(/invoice-list/, { timeout: 20_000 });
    expect(await refunds()).toBe(0);
    expect((await endShift(client, till.registerId)).taken).toEqual({ 'Velmo Pay': 2 * cover });
  });

  test(`the app reminds the cashier to refund the card on the card terminal, even after a restart (${family} API)`, async ({
    backEnd,
    openTill,
    server,
  }) => {
    const { client, number } = await sell(server, till, {
      lines: [{ sku: '2011', quantity: 3 }],
      paidWith: [cash, [mada, 20]],
    });
    const page = await openTill({ language });
    await enterTill(page, till, paymentDevice);
    await page.locator('.return').first().click();
    await chooseUnits(page, 'Phone cover', 2);
    await page.locator('#return-btn').click();
    await page.getByRole('radio', { name: /Mada|مدى/ }).check();
    await expect(page.getByRole('radio', { name: 'Velmo Pay' })).toHaveCount(0);
    await expect(page.locator('.payout')).toContainText(['20.00', (2 * cover - 20).toFixed(2)]);
    await expect(page.locator('#by-hand')).toContainText('20.00');

    // The back end responds to the return with an error, and the cashier closes the refund dialog. When the back end
    // works again, the app must send the return again and remind the cashier to refund the card.
    const path = till.returnPath;
    await backEnd('status', { path, status: 503 });
    await page.locator('#return-now').click();
    await page.locator('#next-customer').click();
    await expect(page.locator('app-return-payment')).toHaveCount(0);
    await backEnd('status', { path });
    await expect(page.locator('ion-toast')).toContainText(number);

    await page.locator('#return-btn').click();
    const owed = page.locator('app-payment-progress h3');
    await expect(owed).toBeVisible();
    // The reminder to finish this return stays open for 20 seconds. It must not cover the dialog's close button.
    await page.locator('.close-overlay').click({ timeout: 7_000 });
    await expect(owed).toContainText('20.00');
    await restart(page, '/invoice-list');
    await expect(page.locator('ion-toast')).toContainText(number);
    await page.locator('.return').first().click();
    await expect(owed).toContainText('20.00');
    await page.locator('#given-back').click();
    await expect(page).toHaveURL(/invoice-list/);
    // The cashier was told not to hand out cash before the return was recorded. So the app must say when to do this.
    const handOut = page.locator('ion-alert');
    await expect(handOut).toContainText(number);
    await expect(handOut).toContainText((2 * cover - 20).toFixed(2));
    // A restart can close this alert before the cashier has read it, so the app shows it again.
    await restart(page, '/invoice-list');
    await expect(handOut).toContainText((2 * cover - 20).toFixed(2));
    await page.locator('#cash-handed-out').click();
    await expect(handOut).toHaveCount(0);
    await restart(page, '/invoice-list');
    await expect(page.locator('ion-toast')).toContainText(/R\d{8}-\d+/);
    await expect(handOut).toHaveCount(0);
    await expect(page.locator('.open-payment')).toHaveCount(0);
    expect((await endShift(client, till.registerId)).taken).toEqual({ Cash: cover });
  });

  test(`a return lowers a customer’s debt, and the customer can pay the rest in two parts (${family} API)`, async ({
    openTill,
    server,
  }) => {
    const { client } = await sell(server, till, {
      lines: [{ sku: '2011', quantity: 3 }],
      paidWith: [cash],
      unpaid: 'everything',
      customerId: 4,
    });
    const page = await openTill({ language });
    await enterTill(page, till);
    await page.locator('.return').first().click();
    await chooseUnits(page, 'Phone cover', 1);
    await page.locator('#return-btn').click();
    await expect(page.locator('#give-customer')).toContainText('0.00');
    await page.locator('#return-now').click();
    await expect(page).toHaveURL(/invoice-list/);
    await page.locator('app-choice-row button').first().click();

    const debtor = page.locator('app-invoice-card').first();
    await debtor.locator('.receive-debit').click();
    await expect(page.locator('#total-debit')).toContainText((2 * cover).toFixed(2));
    await page.locator('#debit-amount').fill('0.001');
    await expect(page.locator('#missing-input')).toContainText(/Enter the amount|أدخل المبلغ/);
    await page.locator('#debit-amount').fill('12.345');
    await expect(page.locator('#remaining-debit')).toContainText((2 * cover - 12.35).toFixed(2));
    await page.locator('#debit-amount').fill('12.5');
    await expect(page.locator('#missing-input')).toContainText(/payment method|طريقة الدفع/);
    await page.locator('app-receive-debit li').last().click();
    let sent = 0;
    await page.route('**/receive-debit*', async (route) => {
      if (sent++ > 0) return route.fallback();
      await route.fetch();
      await route.abort('connectionreset');
    });
    await page.locator('#pay-debit').dblclick();
    await expect(page.locator('app-receive-debit')).toHaveCount(0);

    await debtor.locator('.receive-debit').click();
    const rest = 2 * cover - 12.5;
    await expect(page.locator('#total-debit')).toContainText(rest.toFixed(2));
    await page.locator('#debit-amount').fill(String(rest));
    await page.locator('app-receive-debit li').first().click();
    await page.locator('#pay-debit').click();
    await expect(page.locator('app-receive-debit')).toHaveCount(0);
    expect(sent).toBe(3);
    expect((await endShift(client, till.registerId)).taken).toEqual({ Cash: rest, 'Velmo Pay': 12.5 });
  });
}

test('if a customer pays a debt on a separate card terminal, the built-in terminal doesn’t charge the card again', async ({
  openTill,
  server,
}) => {
  const { client } = await sell(server, older, {
    lines: [{ sku: '2011', quantity: 1 }],
    paidWith: [cash],
    unpaid: 'everything',
    customerId: 4,
  });
  const page = await openTill();
  await enterTill(page, older, paymentDevice);
  const pay = async (amount: string) => {
    await page.locator('.receive-debit').first().click();
    await page.locator('#debit-amount').fill(amount);
    await page.getByRole('radio', { name: 'Mada' }).check();
    if (amount === '10') await page.getByRole('switch', { name: 'Pay With Surepay' }).click();
    await page.locator('#pay-debit').click();
    await expect(page.locator('app-receive-debit')).toHaveCount(0);
  };
  await pay('10');
  await pay('5');
  const charged = await page.evaluate(() =>
    window.simulator?.calls.flatMap(({ name, details }) =>
      name.endsWith('submitTransaction') ? details : [],
    ),
  );
  expect(charged).toEqual([{ amount: '5.00' }]);
  expect((await endShift(client, older.registerId)).taken).toEqual({ Mada: 15 });
});

test('after a restart during a card refund, the app names the sale and asks whether the refund was approved', async ({
  openTill,
  server,
}) => {
  const { client, number } = await sell(server, older, {
    lines: [{ sku: '2011', quantity: 1 }],
    paidWith: [velmoPay],
  });
  const page = await openTill();
  await enterTill(page, older);
  await page.evaluate(() => window.simulator?.set({ cards: 'neverAnswer' }));
  await page.locator('.return').first().click();
  await lineOf(page, 'Phone cover').locator('.select-line').check();
  await page.locator('#return-btn').click();
  await page.locator('app-return-payment li').last().click();
  await page.locator('#return-now').click();
  await expect(page.getByText('Follow the steps')).toBeVisible();

  await restart(page);
  await expect(page.getByText(`Return not finished: ${number}`)).toBeVisible();
  await restart(page, '/invoice-list');
  await page.locator('.return').first().click();
  await page.locator('#approved').click();
  await expect(page).toHaveURL(/invoice-list/);
  await expect(page.getByText('Return not finished')).toHaveCount(0);
  expect((await endShift(client, older.registerId)).taken).toEqual({});
});
