/*
 * Checks how users get into the app and out of it, and what still works when tokens expire,
 * requests fail or the network is gone. The usual pattern is to sign in on a healthy back end,
 * then cause a failure and restart the app or continue on the page. Failures come from two places:
 * backEnd changes how the server answers, while page.route intercepts requests inside the browser.
 * The order matters throughout, because a failure must be in place before the request it should
 * hit, and a wait must begin before the action that triggers the awaited event.
 */
import type { Page, Route } from '@playwright/test';
import type { LoggedRequest } from '../back-end/http/request-log';
import { demoPassword } from '../back-end/sign-in/demo-users';
import type {} from '../src/platform/simulator';
import { addToCart } from './cart-steps';
import { countStoredRows } from './count-stored-rows';
import { expect, refuseNextSignIn, signIn, test } from './fixtures';
import { backEndRequests } from './network-steps';
import { printedReceipt } from './printed-receipt';
import {
  enterOwnRegister,
  expectToSellOn,
  openSellingFromStart,
  restart,
  takeOwnRegister,
} from './register-steps';

/**
 * The patterns aren't anchored, so they also match a URL with a query, such as
 * select-location-register?navPage=Invoices.
 */
const chooseRegister = /select-location-register/;
const signInPage = /auth\/login/;
const storedSecrets = (page: Page) => countStoredRows(page, 'secure-store', 'values');

test('a new device asks for the language, and then shows all texts in the chosen language', async ({
  openTill,
}) => {
  // With null, no language is chosen in advance, so the app has to ask for one.
  const page = await openTill({ language: null });
  await page.locator('#language2').click();

  await expect(page.getByRole('heading', { name: 'مرحبًا بعودتك' })).toBeVisible();
  await expect(page.locator('html')).toHaveAttribute('dir', 'rtl');
  await page.locator('#select-lang').click();
  await page.locator('#language1').click();
  await expect(page.getByRole('heading', { name: 'Welcome Back' })).toBeVisible();
});

test('after a wrong password, only the password has to be typed again', async ({ openTill }) => {
  const page = await openTill();
  await page.locator('#login-btn').click();
  // Both fields are empty, so the message must appear once for the email address and once for the
  // password.
  await expect(page.getByText('Required field')).toHaveCount(2);

  // The capital letter is deliberate: after the password is corrected, the sign-in must succeed
  // although the address is stored in lower case elsewhere in these tests.
  await signIn(page, 'Cashier@example.com', 'wrong');
  await expect(page.locator('#lp-error-msg')).toContainText('Wrong Email or Password');
  await page.locator('#password-input input').fill(demoPassword);
  await page.keyboard.press('Enter');
  await expect(page).toHaveURL(chooseRegister);
});

test('a user without permission to sell sees a message and is signed out', async ({ openTill }) => {
  const page = await openTill();
  await signIn(page, 'noaccess@example.com');
  await expect(page.locator('ion-alert')).toContainText('No Permission');
  await page.locator('#cancel-button').click();
  await expect(page).toHaveURL(signInPage);

  // The restart shows that no session was left on the device that could sign the user in again.
  await restart(page);
  await expect(page.locator('#login-btn')).toBeVisible();
});

test('a user whose account was disabled is signed out the next time the app starts', async ({ openTill }) => {
  const page = await openTill();
  await signIn(page, 'cashier@example.com');
  await expect(page).toHaveURL(chooseRegister);

  // This has to be set before the restart, because the app contacts the back end about the stored
  // sign-in while it starts.
  await refuseNextSignIn(page, 'User is disabled.');
  await restart(page);
  await expect(page.getByText('User is disabled.')).toBeVisible();
  await expect(page).toHaveURL(signInPage);
  expect(await page.evaluate(() => localStorage.getItem('userSchema'))).toBeNull();
});

test('if the token has expired before the app starts, the app renews it and opens the requested page', async ({
  backEnd,
  openTill,
}) => {
  const page = await openTill();
  await signIn(page, 'cashier@example.com');
  await expect(page).toHaveURL(chooseRegister);
  await backEnd('expire-token', { email: 'cashier@example.com' });

  await restart(page, '/select-location-register?navPage=Invoices');
  await page.getByRole('button', { name: 'Choose Location' }).click();
  // The location can only be listed if the back end accepts the request, so its name shows that
  // the token was renewed.
  await expect(page.getByText('Riyadh Main')).toBeVisible();
  await expect(page).toHaveURL(/select-location-register\?navPage=Invoices/);
});

test('after a user’s sign-in has expired, the next user finds none of the previous user’s data', async ({
  backEnd,
  openTill,
}) => {
  const page = await openTill();
  await signIn(page, 'cashier@example.com');
  await expect(page).toHaveURL(chooseRegister);
  // The value 1 marks data of the first user. The check after the second sign-in searches by this
  // value and not by key, so the app may store the same keys again for the new user.
  await page.evaluate(() => {
    for (const key of ['registerId', 'cartData', 'nearpayConnectedTerminalData'])
      localStorage.setItem(key, '1');
  });
  await page.locator('#choose-location').click();
  await page.getByRole('button', { name: 'Riyadh Main' }).click();
  await page.locator('#choose-register').click();
  // Refuse the renewal before the token expires. In the reverse order, a background request could
  // renew the token in between, and the sign-in page would never open.
  await refuseNextSignIn(page);
  await backEnd('expire-token', { email: 'cashier@example.com' });
  // The token has expired, so the app must open the sign-in page when the user taps a register. The tap may fail,
  // because a background request may open the sign-in page before the tap.
  const tap = page.locator('app-register-row').getByRole('button').first().click();
  // Promise.any ignores a rejected promise as long as another one succeeds, so a failed tap is
  // harmless if the sign-in page has opened.
  await Promise.any([tap, page.waitForURL(signInPage)]);
  await expect(page).toHaveURL(signInPage);

  await signIn(page, 'trainee@example.com');
  await expect(page).toHaveURL(chooseRegister);
  const left = await page.evaluate(() => Object.entries(localStorage).filter(([, value]) => value === '1'));
  expect(left).toEqual([]);

  // After a restart, the user must still be signed in, even if the URL is unknown or belongs to a page for signed-out
  // users.
  for (const path of ['/a-page-of-another-version', '/auth/select-language']) {
    await restart(page, path);
    await expect(page).toHaveURL(chooseRegister);
  }
});

test('if the token expires while the app is open, the app renews it and stays on the page', async ({
  backEnd,
  openTill,
}) => {
  const page = await openTill();
  await signIn(page, 'cashier@example.com');
  await expect(page).toHaveURL(chooseRegister);
  await backEnd('expire-token', { email: 'cashier@example.com' });
  await page.locator('#choose-location').click();
  await page.getByRole('button', { name: 'Riyadh Main' }).click();
  await page.locator('#choose-register').click();
  // Waits for at least one register. The rows need a successful request after the expiry, so they
  // prove the renewal.
  await expect(page.locator('app-register-row')).not.toHaveCount(0);
  await expect(page).toHaveURL(chooseRegister);
});

test('the app starts even if the back end doesn’t respond and the data on the device is damaged', async ({
  openTill,
}) => {
  const page = await openTill();
  await signIn(page, 'cashier@example.com');
  await expect(page).toHaveURL(chooseRegister);

  // The JSON text breaks off in the middle of a key, so parsing it throws an error.
  await page.evaluate(() => localStorage.setItem('@@STATE', '{"SharedStateModel":{"reg'));
  // The handler neither answers nor aborts the request, so it stays pending. This differs from a
  // refused connection, which the app would notice at once.
  await page.route(backEndRequests, () => undefined);
  await restart(page);
  await expect(page.locator('#choose-location')).toBeVisible();
});

// The two cases fail differently. An aborted request is a network error, whereas the hotspot
// answers successfully, but with HTML where the app expects data.
for (const [place, answer] of [
  ['with Wi-Fi but no internet', (route: Route) => route.abort()],
  ['behind the sign-in page of a Wi-Fi hotspot', (route: Route) => route.fulfill({ body: '<html></html>' })],
] as const) {
  test(`without a connection to the back end, the app still opens the sell page and reports that it is offline (${place})`, async ({
    openTill,
  }) => {
    const page = await openTill();
    await enterOwnRegister(page);
    await page.route(backEndRequests, answer);
    // Start waiting for the "connection lost" message before the test restarts the app. The message is visible for only
    // two seconds, so the test could miss it otherwise.
    const told = page.getByText('Internet Connection Disconnected').waitFor();
    let hasFailed = false;
    const failure = page.getByText('Something Went Wrong').waitFor({ timeout: 10_000 });
    // If the message doesn't appear within 10 seconds, the wait rejects. The catch handles that
    // expected outcome, which would otherwise be an unhandled rejection.
    void failure.then(() => (hasFailed = true)).catch(() => undefined);
    await restart(page);
    await told;
    await expectToSellOn(page, 'Express');
    // The app must only report the lost connection. It must not show an error for each failed request as well, because
    // the cashier can't do anything about these errors.
    expect(hasFailed).toBe(false);
    await expect(page.locator('app-inactive-tab')).toBeHidden();

    const regained = page.getByText('Internet Connection Connected').waitFor();
    // The app isn't restarted here. It must notice by itself that the back end answers again.
    await page.unrouteAll();
    await regained;
  });
}

test('a sign-in or sign-out in one browser tab also applies to all other tabs', async ({ openTill }) => {
  const page = await openTill();
  await signIn(page, 'cashier@example.com');
  await expect(page).toHaveURL(chooseRegister);
  // This till opens without a sign-in of its own, so it relies on sharing the stored session with
  // the first one.
  const other = await openTill();
  await expect(other).toHaveURL(chooseRegister);
  await page.locator('#log-out').click();
  await expect(other).toHaveURL(signInPage);

  await signIn(other, 'trainee@example.com');
  await expect(other).toHaveURL(chooseRegister);
  await expect(page).toHaveURL(chooseRegister);
});

test('a user who has signed in before can start the app without a network and stays signed in', async ({
  openTill,
}) => {
  const page = await openTill();
  await signIn(page, 'cashier@example.com');
  await expect(page).toHaveURL(chooseRegister);

  // Simulate a device without a network. Only the app's own files can still be loaded, because they are stored on the
  // device.
  await page.route(backEndRequests, (route) => route.abort());
  // An init script runs before the page's own scripts on every load, so the restarted app sees
  // onLine as false from its first line.
  await page.addInitScript(() =>
    Object.defineProperty(navigator, 'onLine', { configurable: true, get: () => false }),
  );
  const lost = page.getByText('Internet Connection Disconnected').waitFor();
  await restart(page);
  await lost;
  await expect(page).toHaveURL(chooseRegister);

  // So far, the app has only used stored data. When the network returns, the app must sign the user in without leaving
  // the page.
  await page.unrouteAll();
  const completed = page.waitForResponse('**/api/subscribed-apps');
  // Removing the routes doesn't undo the init script, so onLine can't announce the change by
  // itself. The simulator has to report the network's return.
  await page.evaluate(() => window.simulator?.regainNetwork());
  await completed;
  await expect(page).toHaveURL(chooseRegister);
});

test('the app starts even if feature flags can’t be loaded', async ({ backEnd, openTill }) => {
  await backEnd('status', { path: '/cloud/remote-configuration', status: 503 });
  await backEnd('status', { path: '/cloud/flags', status: 503 });
  await backEnd('status', { path: '/api/stock-location', status: 500 });
  const page = await openTill();
  await signIn(page, 'cashier@example.com');
  await expect(page).toHaveURL(chooseRegister);

  // The sign-in above has left a session on the device. Now the service behind the sign-in fails
  // too, and the restarted app must get by with that session.
  await backEnd('user-pool', { down: true });
  await restart(page);
  await expect(page).toHaveURL(chooseRegister);
});

/**
 * Needs a cart with at least one item. The toast must contain a number of the form S, eight
 * digits, a hyphen and more digits, for example S12345678-9, which tells that the sale was
 * completed.
 */
async function payInCash(page: Page): Promise<void> {
  await page.locator('#pay-btn').click();
  await page.locator('#quick-100').click();
  await page.locator('#pay-now').click();
  await expect(page.locator('ion-toast')).toContainText(/S\d{8}-\d+/);
}

const START_GROUPS = 5;
/**
 * The same article, 2009, must come to 60.00 for the first seller and 66.00 for the second, so the
 * test notices if amounts are mixed up between them.
 */
const sellers = [
  { email: 'cashier@example.com', register: 'Express', location: 'Riyadh Main', total: '60.00' },
  { email: 'manager.new@example.com', register: 'Olaya 2', location: 'Olaya, Riyadh', total: '66.00' },
];

for (const { email, register, location, total } of sellers) {
  test(`a user can still sell if optional requests fail during the sign-in or the start of the app (${email})`, async ({
    backEnd,
    openTill,
  }) => {
    test.setTimeout(120_000);
    // Calling this without a status lifts the failure, so the paths are answered normally again.
    const set = async (paths: readonly string[], status?: number) => {
      for (const path of paths) await backEnd('status', { path, status });
    };
    const page = await openTill();
    // The wrong password leaves the email address in the form. After the right password is filled
    // in, the attempts below need nothing but a tap on the button.
    await signIn(page, email, 'wrong');
    await page.locator('#password-input input').fill(demoPassword);
    // The sign-in sends these two requests. If one of them fails, the user sees an error message. When the back end
    // responds again, the next tap on the sign-in button must work.
    for (const path of ['/cloud/user-pool', '/api/merchants']) {
      await set([path], 503);
      // The error message of the previous attempt may still be visible, so wait for the response to this attempt.
      const refusal = page.waitForResponse((response) => response.url().includes(path));
      await page.locator('#login-btn').click();
      await refusal;
      await expect(page.locator('ion-loading')).toHaveCount(0);
      await expect(page.locator('#lp-error-msg')).toContainText('Something Went Wrong');
      await set([path]);
    }
    const dispensable = ['/cloud/flags', '/api/stock-location', '/api/subscribed-apps', '/api/taxes'];
    await set(dispensable, 503);
    await page.locator('#login-btn').click();
    await openSellingFromStart(page);
    await takeOwnRegister(page, register, location);
    await addToCart(page, '2009');
    // The taxes aren't loaded yet. The app must not accept a payment, because the total would lack the tax.
    await page.locator('#pay-btn').click();
    await expect(page.getByText('The prices are still being loaded')).toBeVisible();
    await set(dispensable);
    // The taxes arrive some time after the failure is lifted, so tap again until the total is
    // right. The short inner timeout ends a vain attempt after one second instead of using up the
    // whole wait.
    await expect(async () => {
      await page.locator('#pay-btn').click();
      await expect(page.locator('#total-sale')).toContainText(total, { timeout: 1_000 });
    }).toPass();

    // The total on the summary button must match after every restart, which also shows that the
    // cart has survived it.
    const start = async () => {
      await restart(page);
      await openSellingFromStart(page);
      await expect(page.locator('#summary-btn')).toContainText(total);
    };
    const before = (await backEnd<LoggedRequest[]>('log')).length;
    const isSynced = page.waitForResponse('**/products/variants/change-set');
    await start();
    await isSynced;
    // The log holds all requests so far. Cutting off the first part leaves those sent since the
    // restart, and the wait for the change set includes requests that follow the opening of the
    // sell page.
    const asked = (await backEnd<LoggedRequest[]>('log')).slice(before);
    const paths = [...new Set(asked.map(({ path }) => path))];
    for (let group = 0; group < START_GROUPS; group++) {
      // Spreads the paths over five restarts. With 12 paths, group 0 takes the indexes 0, 5 and
      // 10, and group 1 takes 1, 6 and 11, so every path fails exactly once while most others
      // work.
      const failing = paths.filter((_, index) => index % START_GROUPS === group);
      await set(failing, 503);
      await start();
      await set(failing);
    }
  });
}

for (const { email, register, location, total } of sellers) {
  test(`the user ${email} can sell after signing in again, even if the shop’s settings can’t be loaded`, async ({
    backEnd,
    openTill,
  }) => {
    const page = await openTill();
    // These waits begin before the sign-in, so no response is missed. All four must arrive before
    // the sign-out, because the second sign-in depends on what the device has kept of them.
    const known = ['taxes', 'taxes/configuration', 'pos/settings', 'pos/templates'].map((path) =>
      page.waitForResponse(`**/api/${path}`),
    );
    await enterOwnRegister(page, email, register, location);
    await Promise.all(known);
    await page.locator('ion-menu-button').click();
    await page.locator('#logout').click();
    await expect(page).toHaveURL(signInPage);

    await backEnd('status', { path: '/api/taxes', status: 503 });
    await page.route('**/api/pos/templates', () => undefined);
    await enterOwnRegister(page, email, register, location);
    await addToCart(page, '2009');
    await payInCash(page);
    // Number turns "60.00" into 60. The receipt must show the full total although the request for
    // the taxes has just failed.
    expect(await printedReceipt(page)).toMatchObject({ total: Number(total) });
  });
}

for (const [email, location] of [
  ['owner@north.example.com', 'Tabuk'],
  ['owner@south.example.com', 'Abha'],
] as const) {
  test(`the user ${email} can sell at once on a new device, even if the shop has no tax settings`, async ({
    backEnd,
    openTill,
  }) => {
    // Status 204 means a successful answer without a body, which is how a shop without tax
    // settings looks to the app.
    await backEnd('status', { path: '/api/taxes/configuration', status: 204 });
    const page = await openTill();
    await page.route('**/api/pos/templates', () => undefined);
    await enterOwnRegister(page, email, 'Till', location);
    await addToCart(page, '9001');
    await payInCash(page);
  });
}

test('a sign-out deletes the user’s data from the device, but the next sign-in restores the shop’s printer settings', async ({
  backEnd,
  openTill,
}) => {
  const page = await openTill({ language: 'ar' });
  await signIn(page, 'cashier@example.com');
  await expect(page).toHaveURL(chooseRegister);
  // Proves that something is stored at all. Otherwise, the check for 0 after the sign-out would
  // pass without any deletion.
  expect(await storedSecrets(page)).toBeGreaterThan(0);
  await page.evaluate(() => {
    localStorage.setItem('visitedOfflineInfo', 'true');
    localStorage.setItem('saved-printers', '[{"printerName":"Kitchen"}]');
    localStorage.setItem('offlineMode', 'true');
  });

  await page.getByRole('button', { name: 'تسجيل الخروج' }).click();
  await expect(page).toHaveURL(signInPage);
  // The deletion may still be running when the sign-in page appears, so poll for it.
  await expect.poll(() => storedSecrets(page)).toBe(0);
  const kept = await page.evaluate(() => Object.keys(localStorage));
  // The order of the keys in local storage isn't defined, so sort them before comparing.
  expect(kept.sort()).toEqual(['language', 'visitedOfflineInfo']);

  const later = await backEnd<{ path: string; authorized: boolean }[]>('log');
  // No request to the API may have been sent without a token, for instance by work that was still
  // running during the sign-out.
  expect(later.filter(({ path, authorized }) => path.startsWith('/api') && !authorized)).toEqual([]);

  // The Back button must not open the pages that the user visited before the sign-out.
  await page.evaluate(() => history.pushState(null, '', '/invoice-list'));
  await page.evaluate(() => history.pushState(null, '', '/settings'));
  // Goes from /settings back to /invoice-list. Both entries were added without loading a page, so
  // the app itself has to handle the step and return to the sign-in page.
  await page.goBack();
  await expect(page).toHaveURL(signInPage);
  // A different user of the shop signs in here, so the restored settings can't depend on who
  // signed out.
  await signIn(page, 'manager@example.com');
  await page.waitForURL('**/app-dashboard');
  // The sign-out has moved the shop's printers and settings from the local storage to a database on the device. The
  // next sign-in must restore them.
  const setUp = await page.evaluate(() => [
    localStorage.getItem('saved-printers'),
    localStorage.getItem('offlineMode'),
  ]);
  expect(setUp).toEqual(['[{"printerName":"Kitchen"}]', 'true']);
});
