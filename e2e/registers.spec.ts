/*
 * Drives the app in a browser to check how users choose, open, take over, switch and close a
 * register. Each test gets a page from `openTill`, signs in and then checks the address, the
 * visible texts, the local storage or the requests that the back end has logged. Where the order
 * of events matters, a route handler holds back or breaks a request, and the wait for that request
 * starts before the tap that sends it. The paths and selectors use register IDs: 1 is Front, 3 is
 * Back, 5 is Kiosk, 6 is Express and 10 is Olaya 3.
 */
import { signInClient } from '../back-end/client.testing';
import type { LoggedRequest } from '../back-end/http/request-log';
import type {} from '../src/platform/simulator';
import { addToCart } from './cart-steps';
import { expect, refuseNextSignIn, signIn, test } from './fixtures';
import { chooseRegister, enterOwnRegister, expectToSellOn, restart, signInToSell } from './register-steps';

/**
 * The log entries checked below identify this user as `userId: 3`.
 */
const cashier = 'cashier@example.com';
const inactiveTab = 'app-inactive-tab';

// The two cases differ in more than the language: Back must lead to the classic sell page and
// Kiosk to the custom one.
for (const { language, register, sellPage } of [
  { language: 'en', register: 'Back', sellPage: '**/classic-sell' },
  { language: 'ar', register: 'Kiosk', sellPage: '**/custom-sell' },
] as const) {
  test(`a cashier can count the cash and open a register (${language})`, async ({ backEnd, openTill }) => {
    const page = await openTill({ language });
    await signIn(page, cashier);
    await chooseRegister(page, 'Riyadh Main', register);
    await page.locator('#open-register').click();

    const amount = page.locator('#opening-amount');
    // The typed amount must replace the 0 in the field, and the letter must be ignored.
    await amount.click();
    // The click and the key presses imitate a real user. `fill` would replace the 0 by itself and
    // so couldn't show whether the field does.
    await page.keyboard.type('80x.5');
    await expect(amount).toHaveValue('80.5');
    // A count of notes replaces the typed amount instead of adding to it: one note of 500 gives
    // 500.00, not 580.50. The letter is ignored here too.
    await page.locator('[id="500 SAR"]').fill('1a');
    await expect(amount).toHaveValue('500.00');
    const hundreds = page.locator('.row', { has: page.locator('[id="100 SAR"]') });
    // The double click must count as two notes of 100. Together with three quarters and the
    // removed 500 row, this gives 2 × 100 + 3 × 0.25 = 200.75.
    await hundreds.getByRole('button').last().dblclick();
    await page.locator('[id="quarters"]').fill('3');
    await page.locator('#cc-close0').click();
    await expect(amount).toHaveValue('200.75');

    // The double click imitates an impatient cashier. The log must still contain a single request
    // for opening the register.
    await page.locator('#open-register-btn').dblclick();
    await page.waitForURL(sellPage);
    await expectToSellOn(page, register);
    // The back end's log shows what really arrived there, so a second request would be noticed
    // even if the page looked right.
    const opened = (await backEnd<LoggedRequest[]>('log')).filter(({ path }) => path.endsWith('/open'));
    expect(opened.map(({ body }) => body)).toEqual([{ userId: 3, openingAmount: 200.75 }]);
  });
}

test('if a register couldn’t be opened, the cashier can try again at once', async ({ backEnd, openTill }) => {
  const page = await openTill();
  await signIn(page, cashier);
  await chooseRegister(page, 'Riyadh Main', 'Back');
  await page.locator('#open-register').click();
  await page.waitForURL('**/open-register');
  await backEnd('status', { path: '/api/pos/registers', status: 500 });
  await page.locator('#open-register-btn').click();
  await expect(page.getByText('Something Went Wrong')).toBeVisible();
  // Without a status, the call ends the simulated failure, so the next tap can succeed.
  await backEnd('status', { path: '/api/pos/registers' });
  // The error message stays on the screen for two seconds. The tap has to succeed within one second, which shows that
  // the message doesn't cover the button.
  await page.locator('#open-register-btn').click({ timeout: 1000 });
  await page.waitForURL('**/classic-sell');
});

test('a register is opened only once, even if the cashier goes back and taps “Open” again while it is being opened', async ({
  backEnd,
  openTill,
}) => {
  const page = await openTill();
  await signIn(page, cashier);
  await chooseRegister(page, 'Riyadh Main', 'Back');
  await page.locator('#open-register').click();
  await page.locator('#opening-amount').fill('150');
  // Does nothing until the route handler below has run. The handler then stores the function that
  // lets the held request continue.
  let answer = () => {};
  await page.route('**/registers/3/open', async (route) => {
    await new Promise<void>((resolve) => (answer = resolve));
    await route.continue();
  });
  const asked = page.waitForRequest('**/registers/3/open');
  await page.locator('#open-register-btn').click();
  // The cashier may go back only after the request has left the app. Otherwise, the test wouldn't
  // cover an opening that is already under way.
  await asked;
  await page.locator('app-open-register ion-back-button').click();
  await chooseRegister(page, 'Riyadh Main', 'Back');
  // Releases the first request just before the next tap, without waiting for its response. The app
  // must cope with both happening at nearly the same time.
  answer();
  await page.locator('#open-register').click();
  await page.waitForURL('**/classic-sell');
  const opened = (await backEnd<LoggedRequest[]>('log')).filter(({ path }) => path.endsWith('/open'));
  expect(opened.map(({ body }) => body)).toEqual([{ userId: 3, openingAmount: 150 }]);
});

test('if the app restarts while a register is being opened, the manager can start again from the list of registers', async ({
  openTill,
}) => {
  const page = await openTill();
  await enterOwnRegister(page, 'manager@example.com', 'Front');
  // Loading this address directly imitates a restart on the page for opening a register. The
  // manager already has a register at this point, so the app must show the list for switching.
  await restart(page, '/open-register');
  await page.waitForURL('**/switch-location');
});

test('a cashier can’t sell on a register that another user has opened', async ({ openTill, server }) => {
  const page = await openTill();
  await signIn(page, cashier);
  await page.waitForURL('**/select-location-register');
  // An empty cart stored as `[]` serves as a marker. If the app cleared the cart data, `getItem`
  // would return null instead, and the check after the refusal would fail.
  await page.evaluate(() => localStorage.setItem('cartData', '[]'));
  await chooseRegister(page, 'Riyadh Main', 'Counter 2');
  const refusal = page.getByText('Register is already opened by another user');
  await expect(refusal).toBeVisible();
  await page.locator('app-register-row').getByRole('button', { name: 'Close', exact: true }).click();
  await expect(refusal).toBeHidden();

  await expect(page.locator('#register-4')).toBeDisabled();
  await expect(page.locator('#register-6')).toContainText('Your Register');

  // This register is still closed when the cashier selects it. Another user opens it before the cashier continues to
  // the next page.
  await page.locator('#register-3').click();
  // Ensures that the choice is complete before Noura opens the register. If she were faster, the
  // app could refuse the register already in the list, which is the case tested above.
  await expect(page.locator('#choose-register')).toContainText('Back');
  const noura = await signInClient(server, 'noura@example.com');
  await noura.ask('PUT', '/api/pos/registers/3/open', { openingAmount: 0 });
  await page.locator('#open-register').click();
  await expect(refusal).toBeVisible();
  expect(await page.evaluate(() => localStorage.getItem('cartData'))).toBe('[]');

  // Both users count the cash of the same register, and the other user is faster.
  await page.locator('#choose-register').click();
  await page.locator('#register-5').click();
  await page.locator('#open-register').click();
  await page.waitForURL('**/open-register');
  // This time the cashier is already on the page for counting the cash, so the refusal comes from
  // the attempt to open the register. The app must name the other user and go back to the choice
  // of registers.
  await noura.ask('PUT', '/api/pos/registers/5/open', { openingAmount: 0 });
  await page.locator('#open-register-btn').click();
  await expect(page.getByText('Noura has already opened Kiosk. Choose another register.')).toBeVisible();
  await expect(page).toHaveURL(/select-location-register$/);
});

test('only one device at a time can sell on a register, but another device can take over the register', async ({
  browser,
  openTill,
}) => {
  const first = await openTill();
  await enterOwnRegister(first);
  // A new browser context has its own local storage and therefore acts as a second device. Another
  // page in the same context would share the stored register with the first.
  const second = await openTill({ context: await browser.newContext() });
  await enterOwnRegister(second);

  // The register goes to the second device and then back to the first. After the loop, the first
  // device holds it, which the sign-out below relies on.
  for (const [taker, loser] of [
    [second, first],
    [first, second],
  ] as const) {
    await taker.locator('#it-inactivate-other').click();
    await expect(loser.locator(inactiveTab)).toContainText('Express is in use on another screen');
    await expectToSellOn(taker, 'Express');
  }

  // When the user signs out on the first device, the register must become free for the second device.
  await restart(first, '/select-location-register');
  await first.locator('#log-out').click();
  await first.waitForURL('**/auth/login');
  // The second device lost the register in the last pass of the loop. After the restart, it must
  // sell again without having to take over the register.
  await restart(second);
  await expectToSellOn(second, 'Express');
  await expect(second.locator(inactiveTab)).toBeHidden();
});

test('if a user signs out before the sell page has opened, the app forgets which register the user has chosen', async ({
  openTill,
}) => {
  const page = await openTill();
  await signIn(page, cashier);
  await chooseRegister(page, 'Riyadh Main', 'Express');
  let answer = () => {};
  await page.route('**/registers/6/auth', async (route) => {
    await new Promise<void>((resolve) => (answer = resolve));
    // The test answers this request itself, so the app gets a positive answer although the user
    // has already signed out.
    await route.fulfill({ json: true });
  });
  const asked = page.waitForRequest('**/registers/6/auth');
  await page.locator('#open-register').click();
  await asked;
  await page.locator('#log-out').click();
  await page.waitForURL('**/auth/login');

  // The late answer must have arrived before the local storage is checked. An earlier check would
  // pass even if the answer stored the register afterwards.
  const answered = page.waitForResponse('**/registers/6/auth');
  answer();
  await answered;
  await expect(page.locator('#login-btn')).toBeVisible();
  expect(await page.evaluate(() => localStorage.getItem('registerId'))).toBeNull();
});

test('after a user’s sign-in has expired, the next user can choose only from the locations of their own shop', async ({
  backEnd,
  openTill,
}) => {
  const page = await openTill();
  await signIn(page, cashier);
  await chooseRegister(page, 'Riyadh Main', 'Express');
  await expect(page.locator('#choose-register')).toContainText('Express');
  await refuseNextSignIn(page);
  await backEnd('expire-token', { email: cashier });
  await page.locator('#open-register').click();
  await page.waitForURL('**/auth/login');

  // The next user signs in on the same page, so anything that the cashier's session left in the
  // local storage is still there.
  await signInToSell(page, 'owner@north.example.com');
  await page.locator('#choose-location').click();
  const locations = page.locator('app-location-register-modal app-list-row');
  // Wait until the list has entries. While it is still empty, the check that Riyadh Main is
  // missing would pass without proving anything.
  await expect(locations).not.toHaveCount(0);
  await expect(locations.filter({ hasText: 'Riyadh Main' })).toHaveCount(0);
});

test('from the pages for switching or closing a register, Back returns to the sell page, unless closing has already begun', async ({
  openTill,
}) => {
  const page = await openTill();
  await enterOwnRegister(page, 'manager@example.com', 'Front');
  const pressBack = () => page.evaluate(() => window.simulator?.pressBack());
  for (const [button, url] of [
    ['#switch-register', '**/switch-location'],
    ['#close-register', '**/close-register'],
  ] as const) {
    await page.locator('ion-menu-button').click();
    await page.locator(button).click();
    await page.waitForURL(url);
    // Wait until the side menu is closed. Before that, the Back button would only close the menu.
    await expect(page.locator('ion-menu.show-menu')).toHaveCount(0);
    await pressBack();
    // Also prepares the next pass, which opens the side menu from the sell page.
    await expectToSellOn(page, 'Front');
  }

  await page.locator('ion-menu-button').click();
  await page.locator('#close-register').click();
  await page.waitForURL('**/close-register');
  // The handler neither forwards nor answers the request, so the closing stays unfinished while
  // Back is pressed.
  await page.route('**/registers/1/close', () => undefined);
  const asked = page.waitForRequest('**/registers/1/close');
  await page.locator('#cr-close-btn').click();
  await page.locator('#close-uncounted').click();
  await asked;
  await pressBack();
  // Here the timeout is the expected result: the sell page must not appear within one second.
  await expect(page.waitForURL(/-sell$/, { timeout: 1_000 })).rejects.toThrow();
});

test('a cashier can switch to a register at another location and back', async ({ openTill }) => {
  test.setTimeout(120_000);
  const page = await openTill();
  await enterOwnRegister(page);
  await addToCart(page, '2009');
  await restart(page, '/switch-location');
  await page.locator('app-register-row', { hasText: 'Your Register' }).getByRole('button').first().click();
  await expectToSellOn(page, 'Express');
  // The cart keeps its products if the cashier chooses the same register again.
  await expect(page.locator('app-sale-line')).toHaveCount(1);

  await restart(page, '/switch-location');
  await page.getByRole('button', { name: 'Olaya, Riyadh' }).click();
  await page.locator('#register-10').click();

  // Simulate a lost response: the back end opens the register, but the app's request fails. The app must still open the
  // sell page.
  await page.route('**/registers/10/open', async (route) => {
    await route.fetch();
    await route.abort();
  });
  await page.locator('#open-register-btn').click();
  await expectToSellOn(page, 'Olaya 3');
  // Unlike choosing the same register again, moving to another register must empty the cart.
  await expect(page.locator('app-sale-line')).toHaveCount(0);

  await restart(page, '/switch-location');
  await page.getByRole('button', { name: 'Riyadh Main' }).click();
  await page.locator('#register-6').click();
  await expectToSellOn(page, 'Express');
  // The product added on Express at the start must not come back with the register.
  await expect(page.locator('app-sale-line')).toHaveCount(0);
});
