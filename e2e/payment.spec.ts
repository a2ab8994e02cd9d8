/*
 * Checks that each way of paying leads to the right charge, receipt and shift report, also when
 * the back end, the card terminal or the app itself fails midway. A test usually fills the cart
 * with one clock, disturbs the payment, and then compares what the simulated terminal was asked to
 * charge with what the back end reports. The simulator's record starts anew with each page load,
 * so counts of charges and prints cover the time since the last reload. `closeAndReport` closes
 * the register and therefore comes last.
 */
import type { Page } from '@playwright/test';
import type { RunningBackEnd } from '../back-end/back-end';
import { signInClient } from '../back-end/client.testing';
import type { SimulatedDevice } from '../src/platform/simulator';
import { addToCart } from './cart-steps';
import { endShift } from './end-shift';
import { expect, signIn, test } from './fixtures';
import { loseNetwork, regainNetwork, backEndRequests } from './network-steps';
import { printedReceipt } from './printed-receipt';
import { enterOwnRegister } from './register-steps';

/**
 * Identifies the clock both when it is added to the cart and when a test changes its stock through
 * the back end's `product` switch, so both steps concern the same product.
 */
const CLOCK = '2009';

/**
 * The app uses the back end's older API for the cashier and the newer API for the manager. The tests use both users to
 * cover both APIs.
 */
const cashier = {
  email: 'cashier@example.com',
  location: 'Riyadh Main',
  register: 'Express',
  registerId: 6,
  /** The price of a wall clock at the cashier's location, in SAR. The clock costs more at the manager's location. */
  price: '60.00',
};
/**
 * The price is text with two decimals, because tests look for it on the screen. They convert it
 * where they need a number: '66.00' becomes 66 in the report and 6600 in a charge on the phone.
 */
const manager = {
  email: 'manager.new@example.com',
  location: 'Olaya, Riyadh',
  register: 'Olaya 2',
  registerId: 9,
  price: '66.00',
};

const phone = { platform: 'android' } as const;
/**
 * The two devices record charges in different forms: this one as text in riyals, such as '60.00',
 * and the phone as a whole number of hundredths, such as 6600.
 */
const paymentDevice = { platform: 'android', model: 'Saturn1000F2' } as const;

/**
 * Everything is optional. Without a seller, `fillCart` uses the cashier; without a device, it
 * leaves the simulator's device alone; without a customer, it selects none.
 */
interface Shop {
  readonly seller?: typeof cashier;
  readonly device?: Pick<SimulatedDevice, 'platform'> & Partial<SimulatedDevice>;
  readonly customer?: { readonly id: number; readonly name: string };
}

/** Signs in, opens the sell page of the seller's register and adds a clock to the cart. */
async function fillCart(page: Page, { seller = cashier, device, customer }: Shop = {}): Promise<void> {
  await enterOwnRegister(page, seller.email, seller.register, seller.location);
  // `evaluate` passes a single argument to the page, so both values travel in one tuple.
  await page.evaluate(
    ([simulated, chosen]) => {
      if (simulated) window.simulator?.device(simulated);
      window.simulator?.connectTerminal();
      if (chosen) localStorage.setItem('selectedCustomer', JSON.stringify(chosen));
    },
    [device, customer] as const,
  );
  // The reload lets the app start with the device and customer set above. It also clears the
  // recorded calls, so a test begins with no charges. The clock is added afterwards.
  await page.reload();
  await addToCart(page, CLOCK);
}

/**
 * Doesn't wait for the cart to become empty, because one test calls it on a locked cart, which has
 * to keep its products.
 */
async function clearCart(page: Page): Promise<void> {
  await page.locator('#cart-menu button').click();
  await page.locator('#clear-cart button').click();
  await page.locator('#clear-button').click();
}

/** Returns the amounts that the app has asked the card terminal to charge since the page was loaded. */
function charges(page: Page): Promise<unknown[]> {
  // The pattern covers the charge calls of both kinds of terminal. Amounts are returned as they
  // were recorded, so an expected value must be '60.00' for one device and 6000 for the other.
  return page.evaluate(() =>
    (window.simulator?.calls ?? [])
      .filter(({ name }) => /purchase|submitTransaction/.test(name))
      .map(({ details }) => (details as { amount: unknown }).amount),
  );
}

/**
 * Returns the number of sales for which the app has started a card payment on the phone's own card terminal, whether or
 * not the payment succeeded.
 */
function chargedSales(page: Page): Promise<number> {
  return page.evaluate(() => {
    // Attempts that share a `crn` count as one sale. Two calls with the same `crn` therefore give
    // 1, while `charges` lists two amounts.
    const asked = (window.simulator?.calls ?? []).filter(({ name }) => name === 'softPos.purchase');
    return new Set(asked.map(({ details }) => (details as { crn: string }).crn)).size;
  });
}

/** Returns how many documents have been printed since the page was loaded. */
function printed(page: Page): Promise<number | undefined> {
  return page.evaluate(
    () => window.simulator?.calls.filter(({ name }) => name === 'printScreen.open').length,
  );
}

/**
 * Closes the register and returns the number of sales, the amount that customers owe, and the amount taken with each
 * payment method.
 */
async function closeAndReport(server: RunningBackEnd, { email, registerId } = cashier): Promise<object> {
  // Flattens the report, so that { sales: 1, owed: 0, taken: { Cash: 60 } } becomes { sales: 1,
  // owed: 0, Cash: 60 }. Compared with `toEqual`, an unexpected payment method then shows up as an
  // extra key. The client signs in by itself and doesn't depend on the state of the page.
  const { taken, ...others } = await endShift(await signInClient(server, email), registerId);
  return { ...others, ...taken };
}

/**
 * A payment of 100 covers either seller's price, so this works for 60.00 and 66.00 alike.
 */
async function payInCash(page: Page): Promise<void> {
  await page.locator('#pay-btn').click();
  await page.locator('#quick-100').click();
  await page.locator('#pay-now').click();
  await expectSold(page);
}

/** Pays by card for a clock that has just sold out, so that the back end refuses the sale. */
async function payForSoldOutClock(
  page: Page,
  backEnd: (devSwitch: string, body: object) => Promise<unknown>,
): Promise<void> {
  // The clock must already be in the cart, because a product without stock can't be added. The
  // function ends right after the tap on Pay, and callers wait for the refusal themselves.
  await backEnd('product', { sku: CLOCK, quantity: 0 });
  await page.locator('#pay-btn').click();
  await page.getByRole('radio', { name: 'Mada' }).check();
  await page.locator('#pay-now').click();
}

/**
 * Shows that the payment page has closed and the cart is empty, not that the back end has stored a
 * sale. The tests check that with the shift report.
 */
async function expectSold(page: Page): Promise<void> {
  await expect(page.locator('app-payment')).toHaveCount(0);
  await expect(page.locator('app-sale-line')).toHaveCount(0);
}

const nasser = { id: 4, name: 'Nasser' };
/**
 * `pay` runs while the payment page is open and only prepares the payment; the test taps Pay
 * itself. Leaving out `charged` means that the terminal must not be asked for money. In `taken`,
 * the key `owed` stands for the unpaid part, and the other keys are payment methods.
 */
const paymentCases: {
  name: string;
  language?: 'ar';
  shop?: Shop;
  pay: (page: Page) => Promise<void>;
  charged?: unknown[];
  change?: string;
  taken: Record<string, number>;
}[] = [
  {
    name: 'in cash, with change',
    language: 'ar',
    async pay(page) {
      // The first 50 leaves 10.00 of the 60.00 open. The second makes it 100, which gives 40.00 in
      // change.
      await page.locator('#quick-50').click();
      await expect(page.locator('#left-to-pay')).toContainText('10.00');
      await page.locator('#quick-50').click();
      await expect(page.locator('#change')).toContainText('40.00');
    },
    change: 'الباقي: 40.00 ريال',
    taken: { Cash: 60 },
  },
  {
    name: 'by card on the payment device',
    shop: { device: paymentDevice },
    pay: (page) => page.getByRole('radio', { name: 'Mada' }).check(),
    charged: ['60.00'],
    taken: { Mada: 60 },
  },
  {
    name: 'by card on the shop’s other terminal',
    shop: { device: paymentDevice },
    async pay(page) {
      await page.getByRole('radio', { name: 'Mada' }).check();
      // With this switch, the sale is still reported as Mada, but the device's built-in terminal
      // must not charge anything, so the case has no `charged`.
      await page.getByRole('switch', { name: 'Pay With Surepay' }).click();
    },
    taken: { Mada: 60 },
  },
  {
    name: 'by card on the phone',
    shop: { seller: manager, device: phone },
    pay: (page) => page.getByRole('radio', { name: 'Velmo Pay' }).check(),
    charged: [6600],
    taken: { 'Velmo Pay': 66 },
  },
  {
    name: 'by bank transfer',
    shop: { seller: manager, device: paymentDevice },
    pay: (page) => page.getByRole('radio', { name: 'Bank transfer' }).check(),
    taken: { 'Bank transfer': 66 },
  },
  {
    name: 'later',
    shop: { customer: nasser },
    pay: (page) => page.getByRole('radio', { name: 'Post Pay' }).check(),
    taken: { owed: 60 },
  },
  {
    name: 'with several payment methods',
    shop: { device: phone, customer: nasser },
    async pay(page) {
      await page.locator('#multi-pay').click();
      // 20.50 and 30 make 50.50, which leaves 9.50 of the 60.00 open. Another 20 in cash makes
      // 70.50, so 10.50 is change and the report shows 9.50 in cash. Just the first amount goes to
      // the phone's terminal, as 2050.
      await page.locator('#amount-SoftPos-5').fill('20.5');
      await page.locator('#amount-Card-2').fill('30');
      await expect(page.locator('#debt')).toContainText('9.50');
      await page.locator('#amount-Cash-1').fill('20');
      await expect(page.locator('#change')).toContainText('10.50');
    },
    charged: [2050],
    change: 'Change: 10.50 SAR',
    taken: { Cash: 9.5, Mada: 30, 'Velmo Pay': 20.5 },
  },
];

for (const { name, language, shop, pay, charged = [], change = '', taken } of paymentCases) {
  test(`the receipt and the shift report show how a sale was paid (${name})`, async ({
    openTill,
    server,
  }) => {
    const page = await openTill({ language });
    await fillCart(page, shop);
    await page.locator('#pay-btn').click();
    // A case without a seller is sold by the cashier, as in `fillCart`, so the cashier's price
    // applies.
    await expect(page.locator('#total-sale')).toContainText(shop?.seller?.price ?? cashier.price);
    await pay(page);
    // The double tap must not charge or sell twice. The list of charges and the single sale in the
    // report would both reveal it.
    await page.locator('#pay-now').dblclick();
    await expect(page.locator('ion-toast')).toContainText(/S\d{8}-\d+/);
    await expect(page.locator('ion-toast')).toContainText(change);
    await expectSold(page);
    expect(await charges(page)).toEqual(charged);
    const total = Number(shop?.seller?.price ?? cashier.price);
    // Separates the debt from the real payments, because the receipt lists them in different
    // fields.
    const { owed = 0, ...paid } = taken;
    // Prices include 15% tax, so the tax is 15/115 of the total, rounded to hundredths: 60.00
    // contains 7.83 and 66.00 contains 8.61. The payments may appear on the receipt in any order.
    expect(await printedReceipt(page)).toMatchObject({
      total,
      tax: Math.round((total * 100 * 15) / 115) / 100,
      owed,
      paid: expect.arrayContaining(Object.values(paid)),
    });
    // `taken` is spread last, so that its `owed`, if present, replaces the 0. Paying later thus
    // expects { sales: 1, owed: 60 }.
    expect(await closeAndReport(server, shop?.seller)).toEqual({ sales: 1, owed: 0, ...taken });
  });
}

test('all payment methods fit on the small screen of a device with a built-in card terminal', async ({
  openTill,
}) => {
  const page = await openTill();
  await page.setViewportSize({ width: 360, height: 640 });
  await fillCart(page, { device: paymentDevice });
  await page.locator('#pay-btn').click();
  // `all()` doesn't wait for elements to appear, so the count is checked first. Otherwise the loop
  // could run over an incomplete list and pass. A ratio of 1 requires each option to be entirely
  // visible.
  await expect(page.getByRole('radio')).toHaveCount(4);
  for (const way of await page.getByRole('radio').all()) await expect(way).toBeInViewport({ ratio: 1 });
});

test('after a sale, the change due to the customer stays on the screen until the next product is added to the cart', async ({
  openTill,
}) => {
  const page = await openTill();
  // Turn on animations, to check that the payment page still shows the correct amounts while it fades out.
  await page.emulateMedia({ reducedMotion: 'no-preference' });
  await fillCart(page);
  await page.locator('#pay-btn').click();
  await page.locator('#quick-100').click();
  // Keeps the set in the page and returns a handle to it, so that the observer can go on adding to
  // it after Pay is tapped. It notes the total and the change at each change of the document.
  // Equal texts collapse into one entry, and moments without these elements are skipped.
  const shown = await page.evaluateHandle(() => {
    const figures = new Set<string>();
    const note = () => {
      const amounts = document.querySelectorAll('#total-sale, #change app-amount');
      if (amounts.length > 0)
        figures.add(Array.from(amounts, ({ textContent }) => textContent.trim()).join(', '));
    };
    new MutationObserver(note).observe(document, { subtree: true, childList: true, characterData: true });
    return figures;
  });
  await page.locator('#pay-now').click();
  await expectSold(page);
  // One entry means that the amounts stayed at 60.00 and 40.00 until the page was gone. A brief
  // jump, for instance to zero when the cart is emptied, would have added a second entry.
  expect(await shown.evaluate((figures) => [...figures])).toEqual(['60.00 SAR, 40.00 SAR']);

  // Expects the message of the previous sale, starts the next cart and leaves the payment page
  // open, so the caller continues with the payment.
  const payAfter = async (change: string) => {
    const message = page.getByText(`Change: ${change} SAR`);
    await expect(message).toBeVisible();
    await addToCart(page, CLOCK);
    // The message that tells the cashier how much change to give is usually visible for ten seconds. When the next
    // product is added, the message must disappear at once.
    await expect(message).toBeHidden({ timeout: 1_000 });
    await page.locator('#pay-btn').click();
  };
  await payAfter('40.00');
  await page.locator('#quick-500').click();
  await expect(page.locator('#change')).toContainText('440.00');
  await page.locator('#pay-now').click();
  await expectSold(page);
  // The change of 440.00 (500 less 60) must still be shown after a reload, and must still
  // disappear with the next product.
  await page.reload();
  await payAfter('440.00');
});

test('while the back end can’t be reached, no card is charged, no matter how often the cashier taps Pay', async ({
  openTill,
  server,
}) => {
  const page = await openTill();
  // With offline mode allowed, the app could go on selling without the back end, so the test shows
  // that card payments are held back even then. The reload in `fillCart` makes the app start with
  // this setting.
  await page.evaluate(() => localStorage.setItem('offlineMode', 'true'));
  await fillCart(page, { device: phone, customer: nasser });
  const pay = page.locator('#pay-now').getByRole('button');
  const noInternet = page.locator('app-payment').getByText('No internet');
  await page.locator('#pay-btn').click();
  await page.getByRole('radio', { name: 'Velmo Pay' }).check();
  // Wait until the Pay button can be tapped, and remember its position. Later, the test taps this position even while
  // the button is disabled, which `pay.click()` wouldn't do.
  await pay.click({ trial: true });
  const place = await pay.boundingBox();
  if (!place) throw new Error('The Pay button is not visible.');
  const tapThere = () => page.mouse.click(place.x + place.width / 2, place.y + place.height / 2);
  // Simulate a Wi-Fi network without internet access: the browser still reports that the device is online, but all
  // requests fail.
  await page.route(backEndRequests, (route) => route.abort());
  await tapThere();
  await expect(page.locator('#refusal')).toContainText('nothing was charged');
  await expect(noInternet).toBeVisible();
  await tapThere();
  await expect(pay).toBeDisabled();
  await expect(page.getByRole('radio', { name: 'Velmo Pay' })).toBeChecked();

  // Nothing tells the page that requests work again. The app has to notice by itself, hence the
  // longer timeout.
  await page.unroute(backEndRequests);
  await expect(noInternet).toBeHidden({ timeout: 15_000 });
  await page.locator('#multi-pay').click();
  await page.locator('#amount-SoftPos-5').fill('20');
  await page.locator('#amount-Cash-1').fill('40');
  // This time the device itself reports the loss. The amounts typed before, 20 and 40, must stay:
  // they cover the 60.00, so no debt may appear.
  await loseNetwork(page);
  await expect(noInternet).toBeVisible();
  await expect(pay).toBeDisabled();
  await expect(page.locator('#debt')).toHaveCount(0);
  await regainNetwork(page);
  await pay.click();
  await expectSold(page);
  // One charge of 20.00 in total shows that none of the earlier taps reached the terminal.
  expect(await charges(page)).toEqual([2000]);
  expect(await closeAndReport(server)).toEqual({ sales: 1, owed: 0, Cash: 40, 'Velmo Pay': 20 });
});

test('after the cashier has tapped Pay, a tap on another payment method doesn’t change how the sale is paid', async ({
  backEnd,
  openTill,
  server,
}) => {
  const page = await openTill();
  await fillCart(page);
  // The delay keeps the sale in progress long enough for the second tap to land during it.
  await backEnd('slow', { ms: 2_000 });
  await page.locator('#pay-btn').click();
  // The position is measured before Pay is tapped. A click by coordinates arrives even if the
  // option is disabled by then, whereas `check()` would wait for it to become enabled.
  const transfer = await page.getByRole('radio', { name: 'Bank transfer' }).boundingBox();
  if (!transfer) throw new Error('The payment method "Bank transfer" is not visible.');
  await page.locator('#pay-now').click();
  await page.mouse.click(transfer.x + transfer.width / 2, transfer.y + transfer.height / 2);
  await expectSold(page);
  expect(await closeAndReport(server)).toEqual({ sales: 1, owed: 0, Cash: 60 });
});

test('if the app is closed while it prints a receipt, the products already paid for are not in the cart after the restart', async ({
  context,
  openTill,
  server,
}) => {
  // The logo never loads, so the app is still preparing the receipt when the test closes the page.
  await context.route('**/pictures/*', () => new Promise(() => undefined));
  const closed = await openTill();
  await fillCart(closed);
  await payInCash(closed);
  await closed.close();

  const page = await openTill();
  await expect(page.locator('#open-search')).toBeVisible();
  await expectSold(page);
  await addToCart(page, CLOCK);
  await payInCash(page);
  expect(await printedReceipt(page)).toMatchObject({ total: 60, paid: [60] });
  // Two sales of 60 show that the first was stored although its page was closed early, and that
  // the second cart held just its own clock.
  expect(await closeAndReport(server)).toEqual({ sales: 2, owed: 0, Cash: 120 });
});

test('a tab that is opened after a sale doesn’t claim that the app was restarted', async ({ openTill }) => {
  const page = await openTill();
  await fillCart(page);
  await payInCash(page);
  const newTab = await openTill({ path: '/classic-sell' });
  await expect(newTab.locator('#open-search')).toBeVisible();
  const claim = newTab.getByText('before the restart');
  // The rejection is the success here: the message didn't appear within two seconds. Checking for
  // a count of zero would pass at once, before the message had any time to show up.
  await expect(claim.waitFor({ timeout: 2_000 })).rejects.toThrow();
});

test('if the response to a sale is lost, the cart stays locked until the app knows that the sale was stored', async ({
  backEnd,
  openTill,
  server,
}) => {
  const page = await openTill();
  await fillCart(page, { seller: manager });
  // This sale uses up the only wall clock in stock. When the app sends the same sale again, the back end must recognize
  // the sale instead of reporting that the clock is sold out.
  await backEnd('product', { sku: CLOCK, quantity: 1 });
  // The high number makes the app's repeated attempts fail too, until the test sets it to 0.
  await backEnd('lose-sale-answers', { next: 99 });
  await page.locator('#pay-btn').click();
  await page.locator('#quick-100').click();
  await page.locator('#pay-now').click();
  await expect(page.getByText('No answer yet')).toBeVisible();
  await expect(page.locator('#change')).toContainText('34.00');
  await page.locator('.close-overlay').click();
  // Tries to empty the cart while the outcome of the sale is unknown. The app must refuse, and the
  // product must still be there after the reload.
  await clearCart(page);
  await expect(page.getByText('This cart is being paid for')).toBeVisible();

  await page.reload();
  await expect(page.locator('app-sale-line')).toHaveCount(1);
  await backEnd('lose-sale-answers', { next: 0 });
  // No button is tapped after the reload. The app has to ask again by itself, and the cart is
  // emptied once the answer gets through.
  await expect(page.locator('app-sale-line')).toHaveCount(0, { timeout: 15_000 });
  expect(await closeAndReport(server, manager)).toEqual({ sales: 1, owed: 0, Cash: 66 });
});

test('if the back end refuses a sale paid by card, the cashier can refund the customer or retry without a second charge', async ({
  backEnd,
  openTill,
  server,
}) => {
  const page = await openTill();
  await fillCart(page, { seller: manager, device: paymentDevice });
  await payForSoldOutClock(page, backEnd);
  await expect(page.locator('#refusal')).toContainText('Out of stock: “Wall clock');
  await expect(page.locator('#paid-by-card')).toContainText('66.00');
  await backEnd('product', { sku: CLOCK, quantity: 1 });
  await page.locator('.close-overlay').click();
  await page.locator('#pay-btn').click();
  // No payment method is chosen again. The app must remember the earlier charge and use it for
  // this attempt, so the list of charges still holds one entry.
  await page.locator('#pay-now').click();
  await expectSold(page);
  expect(await charges(page)).toEqual(['66.00']);

  // Put another wall clock in stock, because a sold-out product can't be added to the cart.
  await backEnd('product', { sku: CLOCK, quantity: 1 });
  await addToCart(page, CLOCK);
  await payForSoldOutClock(page, backEnd);
  const giveBack = page.getByRole('button', { name: 'Give customer 66.00 SAR back' });
  await giveBack.click();
  // Closing the overlay without confirming must leave the refused payment as it is. Just the tap
  // on `#given-back` ends it.
  await page.locator('.close-overlay').click();
  await expect(page.locator('#refusal')).toBeVisible();
  await giveBack.click();
  await page.locator('#given-back').click();
  await expectSold(page);
  // The report contains the first sale alone, because the second was given back and never became a
  // sale.
  expect(await closeAndReport(server, manager)).toEqual({ sales: 1, owed: 0, Mada: 66 });
});

test('if the back end refuses a sale after the card was charged, the cashier can refund the card and take cash instead', async ({
  backEnd,
  openTill,
  server,
}) => {
  const page = await openTill();
  await fillCart(page, { device: paymentDevice });
  await payForSoldOutClock(page, backEnd);
  await expect(page.locator('#paid-by-card')).toBeVisible();
  // While a charge is attached to the cart, the cashier can't switch to the other terminal.
  await expect(page.getByRole('switch', { name: 'Pay With Surepay' })).toBeDisabled();

  await backEnd('product', { sku: CLOCK, quantity: 1 });
  // Choosing cash makes the 60.00 on the card too much, so the app asks for a refund before it
  // closes the payment. The report must then show the cash and no Mada.
  await page.getByRole('radio', { name: 'Cash' }).check();
  await page.locator('#pay-now').click();
  await expect(page.getByText('The card was charged more than is due.')).toBeVisible();
  await page.locator('#given-back').click();
  await expectSold(page);
  expect(await closeAndReport(server)).toEqual({ sales: 1, owed: 0, Cash: 60 });
});

test('if a sale was charged to a card and then paid in cash offline, the app reminds the cashier to refund the card, even after a restart', async ({
  openTill,
  server,
}) => {
  const page = await openTill();
  await fillCart(page, { device: paymentDevice });
  await page.evaluate(() => localStorage.setItem('offlineMode', 'true'));
  await page.reload();
  const refusal = { status: 400, json: { message: 'Out of stock' } };
  // Refuses one request and lets later ones through. The refusal comes from the test and leaves
  // the stock alone, so the back end can still accept the offline sale later.
  await page.route('**/sell', (route) => route.fulfill(refusal), { times: 1 });
  await page.locator('#pay-btn').click();
  await page.getByRole('radio', { name: 'Mada' }).check();
  await page.locator('#pay-now').click();
  await expect(page.locator('#paid-by-card')).toBeVisible();

  await loseNetwork(page);
  await page.getByRole('radio', { name: 'Cash' }).check();
  await page.locator('#pay-now').click();
  const { number } = await printedReceipt(page);
  const refund = page.locator('ion-alert', { hasText: 'Refund 60.00 SAR on the card terminal' });
  await expect(refund).toBeVisible();
  // Reloads while the reminder is unanswered; it must come back and disappear only after the
  // cashier confirms.
  await page.reload();
  await refund.getByRole('button', { name: 'Money given back' }).click();
  await expect(refund).toHaveCount(0);
  await regainNetwork(page);
  const client = await signInClient(server, cashier.email);
  const find = () => client.ask('GET', `/api/orders/invoices?type=all&invoiceNumber=${number}`);
  // The offline sale reaches the back end some time after the network returns. Closing the
  // register before that could leave it out of the report.
  await expect.poll(async () => (await find()).result).toHaveLength(1);
  expect(await closeAndReport(server)).toEqual({ sales: 1, owed: 0, Cash: 60 });
});

test('even after a sign-out, the app reminds the cashier to refund a card payment whose sale the back end refused', async ({
  backEnd,
  openTill,
  server,
}) => {
  const page = await openTill();
  await fillCart(page, { device: paymentDevice });
  await payForSoldOutClock(page, backEnd);
  await expect(page.locator('#paid-by-card')).toBeVisible();
  await page.locator('.close-overlay').click();
  await page.locator('ion-menu-button').click();
  await page.locator('#logout').click();

  await signIn(page, cashier.email);
  // The cashier doesn't open the payment again. The app must show the open refund by itself after
  // the sign-in.
  await page.locator('#given-back').click();
  await expect(page.locator('app-payment')).toHaveCount(0);
  expect(await page.getByText('Something Went Wrong').count()).toBe(0);
  expect(await closeAndReport(server)).toEqual({ sales: 0, owed: 0 });
});

test('after a restart during a card payment, the app asks the cashier whether the card terminal has approved the payment', async ({
  openTill,
  server,
}) => {
  const page = await openTill();
  await fillCart(page, { device: paymentDevice });
  // Keeps the terminal waiting, so that the reload happens in the middle of the charge and the app
  // can't know the result.
  await page.evaluate(() => window.simulator?.set({ cards: 'neverAnswer' }));
  await page.locator('#pay-btn').click();
  await page.getByRole('radio', { name: 'Mada' }).check();
  await page.locator('#pay-now').click();
  await expect(page.getByText('Follow the steps')).toBeVisible();
  await page.reload();
  await expect(page.getByText('Did the card terminal approve 60.00 SAR?')).toBeVisible();
  await page.locator('#approved').click();
  await expectSold(page);
  // The record was emptied by the reload, so an empty list means that the app took the cashier's
  // word and didn't charge again.
  expect(await charges(page)).toEqual([]);
  expect(await closeAndReport(server)).toEqual({ sales: 1, owed: 0, Mada: 60 });
});

for (const seller of [cashier, manager]) {
  test(`a cart can still be paid in cash after a card was declined (${seller.email})`, async ({
    backEnd,
    openTill,
    server,
  }) => {
    const page = await openTill();
    await fillCart(page, { seller, device: phone });
    // Sets the terminal's answer before paying and opens the payment page only if it isn't open
    // yet, because after some of the steps below it already is.
    const payByPhone = async (cards: 'neverAnswer' | 'decline' | 'approve') => {
      await page.evaluate((answer) => window.simulator?.set({ cards: answer }), cards);
      if (!(await page.locator('app-payment').isVisible())) await page.locator('#pay-btn').click();
      await page.getByRole('radio', { name: 'Velmo Pay' }).check();
      await page.locator('#pay-now').click();
    };

    await payByPhone('neverAnswer');
    await expect(page.getByText('Follow the steps')).toBeVisible();
    await page.reload();
    await expect(page.getByText(`Did the card terminal approve ${seller.price} SAR?`)).toBeVisible();
    await page.locator('#not-approved').click();
    await expect(page.getByRole('radio', { name: 'Velmo Pay' })).toBeChecked();

    await payByPhone('decline');
    await expect(page.locator('#refusal')).toContainText('Transaction Declined');
    await page.locator('#pay-now').click();
    const halalas = Number(seller.price) * 100;
    // The reload has removed the interrupted attempt from the record. What remains is the declined
    // charge and its repetition, for the cashier 6000 twice. Both must carry the same `crn`, so
    // they count as one sale.
    await expect.poll(() => charges(page)).toEqual([halalas, halalas]);
    expect(await chargedSales(page)).toBe(1);
    expect(await printed(page)).toBe(0);
    await page.reload();
    await expect(page.locator('app-sale-line')).toHaveCount(1);

    // The terminal would approve now, but the back end's answers are lost. The app must then stop
    // before it charges the card, and the cart must survive the next reload.
    await backEnd('lose-sale-answers', { next: 99 });
    await payByPhone('approve');
    await expect(page.getByText('The card has not been charged')).toBeVisible();
    await page.reload();
    await backEnd('lose-sale-answers', { next: 0 });
    await expect(page.locator('app-sale-line')).toHaveCount(1);

    await payInCash(page);
    expect(await printedReceipt(page)).toMatchObject({ paid: [Number(seller.price)] });
    // Counted since the last reload: no card charge and one receipt, so the cash payment didn't
    // revive the card payment.
    expect([await charges(page), await printed(page)]).toEqual([[], 1]);
    await page.reload();
    await expect(page.getByText(/Sale S\d{8}-\d+ was completed before the restart/)).toBeVisible();
    await expect(page.locator('app-sale-line')).toHaveCount(0);
    expect(await closeAndReport(server, seller)).toEqual({ sales: 1, owed: 0, Cash: Number(seller.price) });
  });
}

test('a payment interrupted by a restart can be finished even if the user’s start page is the dashboard', async ({
  backEnd,
  openTill,
  server,
}) => {
  const page = await openTill();
  await fillCart(page, { seller: manager, device: paymentDevice });
  const payByCard = async () => {
    await page.locator('#pay-btn').click();
    await page.getByRole('radio', { name: 'Mada' }).check();
    await page.locator('#pay-now').click();
  };
  // Opening the bare address starts the app on this user's start page. Waiting for the dashboard
  // makes sure that the app has got there before the test goes on.
  const restart = async () => {
    await page.goto(server.address);
    await page.waitForURL('**/app-dashboard');
  };
  await backEnd('lose-sale-answers', { next: 99 });
  await payByCard();
  await expect(page.getByText('No answer yet')).toBeVisible();
  await restart();
  await backEnd('lose-sale-answers', { next: 0 });
  await expect(page.getByText('has been completed')).toBeVisible({ timeout: 15_000 });
  // The lost answer is settled in the background, so the user stays on the dashboard.
  await expect(page).toHaveURL(/app-dashboard/);

  await page.goto(`${server.address}/classic-sell`);
  await addToCart(page, CLOCK);
  await page.evaluate(() => window.simulator?.set({ cards: 'neverAnswer' }));
  await payByCard();
  await expect(page.getByText('Follow the steps')).toBeVisible();
  // Doesn't use `restart`, which waits for the dashboard: here the app needs an answer from the
  // cashier and has to end up on the sell page.
  await page.goto(server.address);
  await page.locator('#approved').click();
  await expectSold(page);
  await expect(page).toHaveURL(/classic-sell/);
  // Two clocks at 66.00 make 132, so both interrupted payments became exactly one sale each.
  expect(await closeAndReport(server, manager)).toEqual({ sales: 2, owed: 0, Mada: 132 });
});

test('if another device takes over the register during a payment, the cashier can finish this sale, but not start another', async ({
  backEnd,
  openTill,
  server,
}) => {
  const page = await openTill();
  await fillCart(page);
  await page.locator('#pay-btn').click();
  // The register is taken over after the payment page has opened, so the sale is already under
  // way. It must still be stored, and the notice that the tab is inactive follows.
  await backEnd('take-register', { registerId: cashier.registerId, email: cashier.email });
  await page.locator('#quick-100').click();
  await page.locator('#pay-now').click();
  await expect(page.locator('app-inactive-tab')).toBeVisible();
  expect(await closeAndReport(server)).toEqual({ sales: 1, owed: 0, Cash: 60 });
});
