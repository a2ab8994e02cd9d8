/*
 * Drives the app in a browser to check what surrounds the pages: the side menu, dialogs, scanning,
 * prompts, the date picker and the Back button. The tests open a till with the openTill fixture
 * and act on it as a user would. Device events and the record of device calls are reached through
 * window.simulator, which exists in the page and therefore needs page.evaluate. Remote
 * configuration is set through backEnd before the reload or sign-in that should pick it up, while
 * push messages go to a page that is already running.
 */
import type { Page } from '@playwright/test';
import type {} from '../src/platform/simulator';
import { openDeviceWithBarcode } from './fake-camera';
import { expect, signIn, test } from './fixtures';
import { enterOwnRegister } from './register-steps';

/** Signs in as the manager and opens a page for developers, which shows the components that several pages use. */
async function openSharedParts(page: Page): Promise<void> {
  await signIn(page, 'manager@example.com');
  await expect(page).toHaveURL(/app-dashboard/);
  // The absolute path replaces everything after the origin of the current URL, so the test doesn't
  // need to know the server's address. The dashboard check above has to come first, because this
  // full page load would otherwise interrupt the sign-in.
  await page.goto(new URL('/dev/shared-parts', page.url()).href);
  await expect(page.locator('ion-menu-button')).toBeVisible();
}

/** Restarts the app as if the device were an Android phone. */
async function becomePhone(page: Page): Promise<void> {
  // Without a simulator in the page, the optional chaining makes this a silent no-op, and the
  // reload would start the app on the old platform.
  await page.evaluate(() => window.simulator?.device({ platform: 'android' }));
  await page.reload();
}

/** Signs in as a cashier, and then opens the invoice list in the side menu. */
async function openInvoices(page: Page): Promise<void> {
  await enterOwnRegister(page);
  await page.locator('ion-menu-button').click();
  await page.locator('app-side-menu').getByText('Invoices', { exact: true }).click();
}

test('the user can change the language and sign out in the side menu', async ({ openTill }) => {
  const page = await openTill();
  await openSharedParts(page);
  await page.locator('ion-menu-button').click();
  await expect(page.locator('#sideMenu1')).toContainText('Sara');
  // The page must still react to taps after a double tap on the language button.
  await page.locator('#lang').dblclick();
  await expect(page.getByText('The language has been changed successfully')).toBeVisible();
  await expect(page.locator('html')).toHaveAttribute('dir', 'rtl');
  // A trial click runs Playwright's checks that the button is visible, enabled and not covered,
  // but doesn't click. It fails if an overlay from the double tap still lies over the page.
  await page.locator('ion-menu-button').click({ trial: true });

  // Swipe from the right edge, because the menu is on the right in Arabic.
  await expect(page.locator('#sideMenu2')).toBeAttached();
  await page.mouse.move(385, 400);
  await page.mouse.down();
  // The pointer travels 285 pixels to the left in 8 moves of about 36 pixels. A single jump would
  // give the menu's gesture handling no intermediate positions to follow.
  await page.mouse.move(100, 400, { steps: 8 });
  await page.mouse.up();
  await page.locator('#openconnect').click();
  await expect(page.locator('#i-connect')).toContainText('متصل');
  await page.locator('app-connection-modal').getByRole('button', { name: 'إغلاق' }).click();

  await page.locator('ion-menu-button').click();
  await page.locator('#logout').click();
  await expect(page).toHaveURL(/auth\/login/);
});

test('after a page has opened or the side menu has closed, the focus is on the heading of the page', async ({
  openTill,
}) => {
  const page = await openTill();
  await openInvoices(page);
  await expect(page).toHaveTitle('Invoices – Velmo POS');
  const heading = page.getByRole('heading', { name: 'Invoices' });
  await expect(heading).toBeFocused();

  await page.locator('ion-menu-button').click();
  // Wait until the focus has left the heading. Otherwise, the last check could pass at once with
  // the focus that the heading had before the menu opened.
  await expect(page.locator('ion-menu')).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(heading).toBeFocused();
});

test('the connection dialog shows whether the printer is connected', async ({ openTill }) => {
  const page = await openTill();
  await openSharedParts(page);
  // Local storage survives the reload in becomePhone, so the app starts with one saved printer
  // that is also plugged in.
  await page.evaluate(() => {
    const usb = { connectionType: 'USB', printerName: 'USB Thermal Printer', vid: 1155, pid: 22339 };
    const printer = { ...usb, templates: [{ id: 3, copies: 1 }] };
    localStorage.setItem('saved-printers', JSON.stringify([printer]));
    window.simulator?.plugPrinter();
  });
  await becomePhone(page);
  await page.locator('ion-menu-button').click();
  await page.locator('#openconnect').click();
  await expect(page.locator('#setup')).toBeVisible();

  // The dialog stays open while the printer is unplugged, so it must update its status by itself.
  await page.evaluate(() => window.simulator?.unplugPrinter());
  await expect(page.locator('#printer')).toContainText('Disconnected');
  await page.locator('#fix-issue').click();
  await page.waitForURL('**/available-printers?navPage=settings');
});

test('the app can read a barcode with the camera', async ({ openTill, playwright }, info) => {
  const device = await openDeviceWithBarcode('6281007012348', info, playwright);
  const page = await openTill({ context: device });
  await openSharedParts(page);
  await page.locator('#scan').click();
  await expect(page.locator('#code')).toHaveText('6281007012348');
  await expect(page.locator('#scn-boxDiv')).toBeHidden();
  // This context comes from the helper and not from openTill, so the test closes its browser
  // itself. In Playwright, browser() can return null, hence the optional chaining.
  await device.browser()?.close();
});

test('if the app isn’t allowed to use the camera, the user can type the code or open the device’s settings', async ({
  openTill,
}) => {
  const page = await openTill();
  await openSharedParts(page);
  await page.locator('#scan').click();
  // The last character is the Arabic-Indic digit one. The app must turn it into the ASCII digit,
  // so TSHIRT-١ becomes TSHIRT-1.
  await page.locator('#typed-code input').fill('TSHIRT-١');
  await page.keyboard.press('Enter');
  await expect(page.locator('#code')).toHaveText('TSHIRT-1');

  // From here on, the permission is still undecided. The first scan ends with the message about
  // the denied permission, and the second one offers the button that leads to the settings.
  await page.evaluate(() => window.simulator?.set({ cameraPermission: 'prompt' }));
  await page.locator('#scan').click();
  await expect(page.getByText('permission denied')).toBeVisible();
  await page.locator('#scan').click();
  await page.getByRole('button', { name: 'Open Setting' }).click();
  const calls = await page.evaluate(() => window.simulator?.calls.map(({ name }) => name));
  expect(calls).toContain('device.openAppSettings');
});

test('the user can postpone an optional update, but not a required one', async ({ backEnd, openTill }) => {
  const page = await openTill();
  const details = {
    versionCodeAndroid: '999999',
    isForceUpdate: 1,
    updatetitleMajor_en: '<b>Update</b> needed',
    updateMsgMajor_en: 'Please <b>update</b>.',
    updatetitleMinor_en: 'New version',
  };
  await backEnd('remote-configuration', { updateDetails: JSON.stringify(details) });
  await becomePhone(page);
  const prompt = page.locator('ion-alert');
  // Text matching sees the tags as characters only if the app has escaped them. Had the app
  // inserted the title as HTML, its text would be "Update needed" and this check would fail.
  await expect(prompt).toContainText('<b>Update</b> needed');
  await expect(prompt).toContainText('Please <b>update</b>.');
  // An array must match the whole list of buttons, so this also proves that a required update has
  // no Later button.
  await expect(prompt.getByRole('button')).toHaveText(['Update']);
  await prompt.getByRole('button').click();
  // The calls follow the tap with a delay, so poll for them. arrayContaining ignores their order
  // and any other calls that the simulator has recorded.
  await expect
    .poll(() => page.evaluate(() => window.simulator?.calls.map(({ name }) => name)))
    .toEqual(expect.arrayContaining(['device.openInOtherApp', 'device.exitApp']));
  await expect(prompt).toBeVisible();

  // With isForceUpdate at 0 instead of 1, the app must take the Minor title in place of the Major
  // one and let the user close the prompt.
  await backEnd('remote-configuration', { updateDetails: JSON.stringify({ ...details, isForceUpdate: 0 }) });
  await page.reload();
  await expect(prompt).toContainText('New version');
  await prompt.getByRole('button', { name: 'Later' }).click();
  await expect(prompt).toBeHidden();
});

test('a push message can’t add HTML to the page or run a script', async ({ backEnd, openTill }) => {
  const page = await openTill();
  await becomePhone(page);
  await expect(page.locator('#login-btn')).toBeVisible();
  // The app stores this token in the background after the start. Sending a push message earlier
  // would race with the registration.
  await expect.poll(() => page.evaluate(() => localStorage.getItem('FCMToken'))).toBeTruthy();
  const prompt = page.locator('ion-alert');
  const session = { type: 'session', title: '<b>Live</b> now', summaryText: 'Join <img src=x> us' };

  await backEnd('push', { ...session, url: 'javascript:document.title="run"' });
  await expect(prompt).toContainText('<b>Live</b> now');
  await expect(prompt).toContainText('Join <img src=x> us');
  await prompt.getByRole('button', { name: 'Join' }).click();
  await expect(prompt).toBeHidden();
  // The tap on Join has closed the prompt, but the javascript: address must not have opened a
  // second page in this context.
  expect(page.context().pages()).toHaveLength(1);

  await backEnd('push', { ...session, url: new URL('/platform/', page.url()).href });
  // Start waiting before the tap, because the event for the new page could otherwise fire before
  // anyone listens.
  const opened = page.context().waitForEvent('page');
  await prompt.getByRole('button', { name: 'Join' }).click();
  expect((await opened).url()).toContain('/platform/');
});

test('a phone is registered for push messages in the user’s language until the user signs out', async ({
  openTill,
}) => {
  const page = await openTill();
  await becomePhone(page);
  await expect.poll(() => page.evaluate(() => localStorage.getItem('FCMToken'))).toBeTruthy();
  const sent: string[] = [];
  page.on('request', (request) => {
    if (!request.url().endsWith('/api/merchants/token')) return;
    const { language } = request.postDataJSON() as { language: string };
    // A request without an authorization header gets a suffix, as in "POST en without a token", so
    // the exact comparisons below also check that the user was signed in at that moment.
    sent.push(`${request.method()} ${language}${request.headers().authorization ? '' : ' without a token'}`);
  });

  await signIn(page, 'manager@example.com');
  await page.locator('ion-menu-button').click();
  await page.locator('#lang').click();
  await expect.poll(() => sent).toEqual(['POST en', 'POST ar']);
  await page.locator('ion-menu-button').click();
  await page.locator('#logout').click();
  // The third entry is undefined until the sign-out request has been sent. The header must still
  // be there, so the app has to send this request before it drops the token.
  await expect.poll(() => sent.at(2)).toBe('DELETE ar');
});

test('announcements appear one after another, each only once a day', async ({ backEnd, openTill }) => {
  const announcement = (id: number, title: string) => ({
    id,
    title,
    isActive: true,
    platform: 'android ios',
    expireDate: '31-12-2999',
    intervalType: 'day',
    intervalCount: 1,
    popupType: 'simple',
    description: 'Prices with <b>tax</b>',
    buttonName: 'Got it',
  });
  const entries = [announcement(71, 'First'), announcement(72, 'Second')];
  await backEnd('remote-configuration', { marketingPopupMobile: JSON.stringify(entries) });
  const page = await openTill();
  // Managers start on the dashboard, where the app shows the announcements.
  await signIn(page, 'manager@example.com');
  const popup = page.locator('app-marketing-popup').getByRole('dialog');
  await expect(popup).toContainText('First');
  await expect(popup).toContainText('<b>tax</b>');
  await popup.getByRole('button', { name: 'Close' }).click();
  await expect(popup).toContainText('Second');
  await popup.getByRole('button', { name: 'Got it' }).click();
  await expect(popup).toBeHidden();

  await page.reload();
  // Wait for the sales figure first. Directly after the reload, the popup is hidden in any case,
  // so the next check would prove nothing.
  await expect(page.locator('#sales')).toContainText('SAR');
  await expect(popup).toBeHidden();
});

// In a right-to-left calendar, the next day is on the left, so the key that moves forward differs
// between the languages.
for (const { language, forward } of [
  { language: 'en', forward: 'ArrowRight' },
  { language: 'ar', forward: 'ArrowLeft' },
] as const) {
  test(`dates and times can be chosen with the keyboard (${language})`, async ({ openTill }) => {
    const page = await openTill({ language });
    await openSharedParts(page);
    await page.locator('#pick-range').click();
    const press = async (...keys: string[]) => {
      for (const key of keys) await page.keyboard.press(key);
    };
    // Ionic moves the focus into a modal when it opens. Focusing a day before that could be
    // undone.
    await expect(page.locator('ion-modal:focus-within')).toBeVisible();
    // Choose the range from the second day of this month to the tenth day of next month.
    await page.locator('app-range-calendar [tabindex="0"]').focus();
    // The focus starts on day 1. The forward key and Enter choose day 2, PageDown goes to day 2 of
    // the next month, ArrowDown adds a week to reach day 9, and the forward key and Enter choose
    // day 10.
    await press(forward, 'Enter', 'PageDown', 'ArrowDown', forward, 'Enter');
    await page.locator('ion-radio[value=specific]').click();
    await page.locator('#time-to').click();
    await page.getByRole('slider').focus();
    // The expected end time is 13:00, so these two steps must lead to hour 1, the single step
    // below to minute 0, and the PM button turns 1 into 13.
    await press('ArrowUp', 'ArrowUp');
    await page.locator('#clock-minute').click();
    await page.getByRole('slider').focus();
    await press('ArrowUp');
    await page.locator('#clock-pm').click();
    await page.locator('#clock-ok').click();
    await page.locator('#apply-picker').click();

    const now = new Date();
    const [year, month] = [now.getFullYear(), now.getMonth()];
    // Months count from 0, and in December month + 1 is 12, which Date turns into January of the
    // next year. JSON writes the dates in UTC, so the browser and the test process must use the
    // same time zone.
    const date = { from: new Date(year, month, 2), to: new Date(year, month + 1, 10, 13) };
    await expect(page.locator('#range')).toContainText(JSON.stringify(date));
  });
}

test('pressing the Back button twice opens only one dialog that asks whether to close the app', async ({
  openTill,
}) => {
  const page = await openTill();
  await expect(page).toHaveURL(/auth\/login/);
  const question = page.locator('ion-alert', { hasText: 'Do you want to close the app?' });
  for (const answer of ['Stay', 'Exit']) {
    // Both presses happen in one call, so the second one arrives before the test could react to
    // the first dialog. Answering Stay in the first round also checks that the question can be
    // asked again.
    await page.evaluate(() => {
      window.simulator?.pressBack();
      window.simulator?.pressBack();
    });
    // Playwright refuses to click if the locator matches several elements, so a second dialog
    // makes this line fail.
    await question.getByRole('button', { name: answer }).click();
    await expect(question).toHaveCount(0);
  }
  const calls = await page.evaluate(() => window.simulator?.calls.map(({ name }) => name));
  expect(calls).toContain('device.exitApp');
});

test('on the invoice list, as on other main pages, the Back button asks whether to close the app', async ({
  openTill,
}) => {
  const page = await openTill();
  await openInvoices(page);
  // A press before the route has changed would test the Back button on the previous page.
  await page.waitForURL('**/invoice-list?navPage=Invoices');
  // Wait until the side menu is closed. Before that, the Back button would only close the menu.
  await expect(page.locator('ion-menu.show-menu')).toHaveCount(0);

  await page.evaluate(() => window.simulator?.pressBack());

  await expect(page.locator('ion-alert', { hasText: 'Do you want to close the app?' })).toBeVisible();
});
