/*
 * Runs the app in a browser and checks how printers are added, remembered and used, including what
 * happens when one of them fails. Printers get into the app through its own pages, or are written
 * straight into the `saved-printers` entry of local storage before a restart. Tests steer the
 * device through `window.simulator` and the network printers through `backEnd`. They read results
 * from the page, from the papers that a network printer has received and from the simulator's
 * recorded calls. A sale can end before its printing does, so paper counts are polled unless the
 * page already shows that printing is over.
 */
import type { Page } from '@playwright/test';
import { addToCart } from './cart-steps';
import { countStoredRows } from './count-stored-rows';
import { expect, test } from './fixtures';
import { scan } from './hand-scanner';
import { chooseRegister, enterOwnRegister, restart, signInToSell, takeOwnRegister } from './register-steps';

/**
 * A missing entry counts as an empty list, so a test can expect `[]` whether the app removes the
 * entry or stores an empty array.
 */
const savedPrinters = (page: Page) =>
  page.evaluate(() => JSON.parse(localStorage.getItem('saved-printers') ?? '[]') as unknown[]);

async function openPrinters(page: Page): Promise<void> {
  await page.locator('#printer-hint').click();
  await page.waitForURL('**/available-printers');
}

/**
 * Must start on the list of printers and ends on the form for the new printer, with the model
 * chosen but nothing saved.
 */
async function chooseModel(page: Page, model: string): Promise<void> {
  await page.locator('#ptest-btn').click();
  await page.locator('#printer-model').click();
  await page.getByRole('radio', { name: model }).click();
}

test('the hint that explains the printer button is shown only once, even after a restart or a new sign-in', async ({
  openTill,
}) => {
  const page = await openTill();
  await signInToSell(page, 'cashier@example.com');
  await chooseRegister(page, 'Riyadh Main', 'Express');
  await page.locator('#open-register').click();
  const hint = page.getByRole('dialog', { name: 'Multiple Printers' });
  await expect(hint).toBeVisible();
  // If the cashier scans the first product while the hint about the printer button is still open, the app must add the
  // product and close the hint.
  await scan(page, '2009');
  await expect(page.locator('app-sale-line')).toHaveCount(1);
  await expect(hint).toBeHidden();
  // On a busy machine, the keystrokes of this scan may arrive so late that the app takes them for typed text and opens
  // the search. If so, close the search.
  const leaveSearch = page.locator('.leave-search');
  if (await leaveSearch.isVisible()) await leaveSearch.click();

  // No line below looks for the hint itself. Playwright clicks a button only when nothing covers
  // it, so a hint that came back over the button would hold up `openPrinters` until the test times
  // out.
  await openPrinters(page);
  await page.goBack();
  await restart(page);
  await openPrinters(page);

  await page.goBack();
  await page.locator('ion-menu-button').click();
  await page.locator('#logout').click();
  await signInToSell(page, 'cashier@example.com');
  await chooseRegister(page, 'Riyadh Main', 'Express');
  await page.locator('#open-register').click();
  await openPrinters(page);
});

test('a network printer added by its IP address still has its assigned print templates after a restart', async ({
  openTill,
  request,
}) => {
  const page = await openTill();
  await enterOwnRegister(page);
  await openPrinters(page);

  await chooseModel(page, 'TA Printer');
  await page.locator('#printer-name input').fill('Kitchen');
  await page.locator('#save-printer').click();
  await expect(page.getByText('Enter IP Address')).toBeVisible();
  // Use Arabic digits and a space at the end, because a phone's keyboard may enter them.
  await page.locator('#printer-address input').fill('١٩٢.١٦٨.١.٥٠ ');
  await page.locator('#save-printer').dblclick();
  await page.waitForURL('**/available-printers');

  await page.getByRole('button', { name: 'Assign Template' }).click();
  // Saving before a template is chosen must not leave this page, because the next click needs the
  // field of the first template.
  await page.locator('#saveBtn').click();
  await page.locator('#at-template0').click();
  await page.getByRole('radio', { name: 'Sale receipt' }).click();
  await page.locator('#assignTemplateBtn').click();
  await page.locator('#at-template1').click();
  // With an array, `toHaveText` compares the whole list in order. So `Sale receipt`, which the
  // first field already uses, must no longer be on offer.
  await expect(page.getByRole('radio')).toHaveText([
    'Kitchen: drinks',
    'Kitchen: everything',
    'Kitchen: the rest',
  ]);
  await page.getByRole('radio', { name: 'Kitchen: everything' }).click();
  // `last()` picks the button of the second template. It raises the copies from 1 to 2, the value
  // expected after the restart.
  await page.getByRole('button', { name: 'One more' }).last().click();
  await page.locator('#saveBtn').click();

  await page.locator('#activeP-testBtn0').click();
  await expect(page.getByText('Print success')).toBeVisible();
  // The paper is looked up under the address in Latin digits. It is only found there if the app
  // has converted the Arabic digits and dropped the space at the end.
  const papers = await request.get(new URL('/printers/192.168.1.50/papers', page.url()).href);
  expect(await papers.json()).toHaveLength(1);

  await restart(page);
  await openPrinters(page);
  await expect(page.locator('#activeP-templates0')).toHaveText('2 Associated templates');
  await page.locator('#activeP-editBtn0').click();
  await expect(page.locator('#at-template1')).toContainText('Kitchen: everything');
  await expect(page.getByRole('textbox', { name: 'Copies' }).last()).toHaveValue('2');
  await page.locator('#prevBtn').click();

  await chooseModel(page, 'TA Printer');
  // This is the address that was entered in Arabic digits above, so the app must compare the
  // converted form to notice the duplicate.
  await page.locator('#printer-address input').fill('192.168.1.50');
  await page.locator('#save-printer').click();
  await expect(page.getByText('Already exist, please enter different IP address')).toBeVisible();
  await page.locator('app-printer ion-back-button').click();
  await page.locator('#activeP-deleteBtn0').click();
  // One deletion must empty the list: neither the double click on the save button nor the refused
  // duplicate may have left a second entry.
  expect(await savedPrinters(page)).toEqual([]);
  await page.locator('#ap-dismiss').click();
  await page.waitForURL('**/*-sell');
});

test('the printer search finds Bluetooth and Epson printers', async ({ openTill }) => {
  const page = await openTill();
  await enterOwnRegister(page);
  await page.evaluate(() => {
    window.simulator?.addDemoPrinters();
    window.simulator?.set({ bluetooth: 'off' });
  });
  await openPrinters(page);

  await chooseModel(page, 'Sunmi v2 Pro');
  // Bluetooth is now on but not allowed, so the search must end in an alert. After permission is
  // given, the same button must work without reopening the form.
  await page.evaluate(() => window.simulator?.set({ bluetooth: 'on', bluetoothAllowed: false }));
  await page.locator('#search-bluetooth').click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Close' }).click();
  await page.evaluate(() => window.simulator?.set({ bluetoothAllowed: true }));
  await page.locator('#search-bluetooth').click();
  await expect(page.locator('#paired-devices')).toContainText('Pocket Printer');
  await page.locator('#connect-device').click();
  await page.waitForURL('**/available-printers');

  await chooseModel(page, 'Epson TM-M30 Series');
  await page.locator('#search-printer').click();
  await page.locator('app-device-list').getByRole('button', { name: 'TM-M30' }).dblclick();
  await page.waitForURL('**/available-printers');
  await expect(page.locator('#otherP-name2')).toHaveText('TM-M30');
  // `toMatchObject` ignores further fields but requires exactly three entries, so the double click
  // on the Epson printer must add it only once. The USB printer is listed although no step here
  // searches for it, which is why the Epson printer has index 2.
  expect(await savedPrinters(page)).toMatchObject([
    { connectionType: 'USB' },
    { connectionType: 'Bluetooth', printerName: 'Pocket Printer', printerModel: 'Sunmi v2 Pro' },
    { connectionType: 'Ethernet', printerModel: 'TM-M30', target: 'TCP:192.168.1.60' },
  ]);
});

test('a USB printer is found even if it was connected before the app started', async ({ openTill }) => {
  const page = await openTill();
  await enterOwnRegister(page);
  const usb = { deviceName: 'Counter Printer', vid: 1155, pid: 22339 };
  // This must come before `restart`, so that the printer is already connected when the app starts.
  await page.evaluate((printer) => window.simulator?.set({ usbPrinters: [printer] }), usb);
  await restart(page);
  await openPrinters(page);
  await page.locator('#ptest-btn').click();
  await page.locator('#search-usb').click();
  await page.waitForURL('**/settings/added-printers');
  await expect(page.getByText('Connected')).toBeVisible();
  await page.locator('app-added-printer ion-back-button').click();
  await expect(page.locator('#otherP-name0')).toHaveText('Counter Printer');
  await expect(page.locator('#ap-assign0')).toBeVisible();
});

test.describe('the other printers work even if one printer hangs and another one is turned off', () => {
  const [hanging, counter, kitchen] = ['192.168.1.50', '192.168.1.51', '192.168.1.52'];
  // The simulator doesn't get this Epson printer until a test passes it to `set`. Until then, the
  // saved printer `Bar` points to a target that can't be reached.
  const off = { deviceName: 'Bar', target: 'TCP:192.168.1.60', ipAddress: '', macAddress: '', bdAddress: '' };
  // Each printer gets one template with one copy, so a sale should produce exactly one paper on
  // each working printer.
  const inNetwork = (printerName: string, printerAddress: string, id: number) => ({
    ...{ connectionType: 'Ethernet', printerName, printerAddress },
    templates: [{ id, copies: 1 }],
  });
  // The two failing printers come first on purpose of the check: an app that printed strictly one
  // after the other would keep `Counter` and `Kitchen` waiting.
  const printers = [
    { ...inNetwork('Bar', '192.168.1.60', 3), printerModel: 'TM-M30', target: off.target },
    inNetwork('Grill', hanging, 8),
    inNetwork('Counter', counter, 3),
    inNetwork('Kitchen', kitchen, 8),
  ];

  // Skips the printer form. The restart makes the app start with the new list, and the page must
  // already show the app, because local storage belongs to its origin.
  async function setUp(page: Page, saved: readonly object[]): Promise<void> {
    await page.evaluate((list) => localStorage.setItem('saved-printers', JSON.stringify(list)), saved);
    await restart(page);
  }

  async function enterWithPrinters(page: Page, saved: readonly object[] = printers): Promise<void> {
    await enterOwnRegister(page);
    await setUp(page, saved);
  }

  // Returns as soon as the cart is empty, which says nothing about the printers. Callers must wait
  // for papers or warnings themselves.
  async function sell(page: Page): Promise<void> {
    await addToCart(page, '1001');
    await page.locator('#pay-btn').click();
    await page.locator('#quick-100').click();
    await page.locator('#pay-now').click();
    await expect(page.locator('app-sale-line')).toHaveCount(0);
  }

  // Counts the papers received up to this moment, without retrying. Poll it while something may
  // still be printing.
  const papers = async (page: Page, address: string) => {
    const answer = await page.request.get(new URL(`/printers/${address}/papers`, page.url()).href);
    return ((await answer.json()) as unknown[]).length;
  };
  // `hasText` finds any part of the text and ignores case, so `Kitchen` would also match `Old
  // kitchen`. The locator searches anew at each use, so it stays valid after a restart.
  const missingPrintsOf = (page: Page, name: string) =>
    page.locator('app-printer-warnings section', { hasText: name });

  test.beforeEach(async ({ backEnd }) => {
    await backEnd('settings', { 'pos.on.multiTemplateEnabled': '1' });
    await backEnd('printer', { address: hanging, mode: 'hang' });
  });

  test('a printer that fails doesn’t delay the other printers, and its documents can be printed later', async ({
    openTill,
    backEnd,
  }) => {
    // Allow more time for this test, because the app waits a while before it reports that a printer hangs.
    test.slow();
    const page = await openTill();
    await enterWithPrinters(page);
    const started = Date.now();
    await sell(page);
    // The two working printers must print within two seconds after the sale. If the machine is so busy that the sale
    // itself took longer, allow the printers as much time as the sale took.
    const timeout = Math.max(2_000, Date.now() - started);
    await expect
      .poll(() => Promise.all([counter, kitchen].map((printer) => papers(page, printer))), {
        intervals: [100],
        timeout,
      })
      .toEqual([1, 1]);
    await expect(missingPrintsOf(page, 'Bar')).toContainText('Not printed: order 51');
    await expect(missingPrintsOf(page, 'Grill')).toContainText('Not printed: order 51', { timeout: 25_000 });
    // The cashier must be able to go on selling while the warnings are shown.
    await addToCart(page, '1001');

    await backEnd('printer', { address: hanging, mode: 'ready' });
    await page.evaluate((printer) => window.simulator?.set({ epsonPrinters: [printer] }), off);
    for (const name of ['Grill', 'Bar']) {
      await missingPrintsOf(page, name).getByRole('button', { name: 'Print again' }).dblclick();
      await expect(missingPrintsOf(page, name)).toHaveCount(0);
    }
    // Prints on `Bar` are counted from the simulator's calls. Exactly one is expected, so neither
    // the failed attempt during the sale nor the second click of the double click may add another.
    const onEpson = () => window.simulator?.calls.filter(({ name }) => name === 'epson.printImage').length;
    expect(await page.evaluate(onEpson)).toBe(1);
    expect(await Promise.all([hanging, counter, kitchen].map((printer) => papers(page, printer)))).toEqual([
      1, 1, 1,
    ]);
  });

  test('after a restart, no document is printed twice, and documents that weren’t printed can still be printed', async ({
    openTill,
    backEnd,
  }) => {
    const page = await openTill();
    await enterWithPrinters(page);
    await sell(page);
    // Both working printers must finish before the restart, or it could interrupt them. `Grill`
    // isn't awaited: its print is still open, so the app can't know whether paper came out and
    // later asks the cashier to check.
    await expect.poll(() => papers(page, counter)).toBe(1);
    await expect.poll(() => papers(page, kitchen)).toBe(1);
    await expect(missingPrintsOf(page, 'Bar')).toBeVisible();
    await restart(page);
    await page.waitForURL(/-sell$/);
    await expect(missingPrintsOf(page, 'Bar')).toContainText('Not printed: order 51');
    await expect(missingPrintsOf(page, 'Grill')).toContainText('Check the printer first');

    await backEnd('printer', { address: hanging, mode: 'ready' });
    await missingPrintsOf(page, 'Grill').getByRole('button', { name: 'Print again' }).click();
    await expect(missingPrintsOf(page, 'Grill')).toHaveCount(0);
    await missingPrintsOf(page, 'Bar').getByRole('button', { name: 'Close' }).click();
    // Wait until the device no longer stores any unprinted documents. Otherwise, the app would warn about them again
    // after the restart.
    await expect.poll(() => countStoredRows(page, 'demo', 'config', 'paper/')).toBe(0);
    await restart(page);
    // Wait for the sell page first. On a page that is still loading, the check for zero warnings
    // would pass at once.
    await expect(page.locator('#pay-btn')).toBeVisible();
    await expect(page.locator('app-printer-warnings section')).toHaveCount(0);
    // The single paper on the hanging printer comes from `Print again`. The restart must not have
    // sent any document a second time.
    expect(await Promise.all([hanging, counter, kitchen].map((printer) => papers(page, printer)))).toEqual([
      1, 1, 1,
    ]);
  });

  test('if the kitchen printer fails, the cashier can set up another printer and print the missing kitchen tickets there', async ({
    openTill,
  }) => {
    const page = await openTill();
    await enterWithPrinters(page, [
      inNetwork('Old kitchen', '192.168.1.99', 8),
      inNetwork('Counter', counter, 3),
    ]);
    await sell(page);
    await sell(page);
    const missed = missingPrintsOf(page, 'Old kitchen');
    await expect(missed).toContainText('Not printed: orders 51 52');
    const again = missed.getByRole('button', { name: 'Print again' });
    await again.click();
    await expect(missed).toContainText('Failed again');
    // If the app is open in several tabs, only the tab that the cashier used last warns about unprinted kitchen
    // tickets.
    const other = await openTill();
    await expect(missingPrintsOf(other, 'Old kitchen')).toContainText('Not printed: orders 51 52');
    await expect(missed).toHaveCount(0);
    await restart(page);
    await expect(missed).toContainText('Not printed: orders 51 52');
    await expect(missingPrintsOf(other, 'Old kitchen')).toHaveCount(0);
    await other.close();

    await page.locator('ion-menu-button').click();
    await page.locator('#logout').click();
    // Unprinted tickets stay with the device, not with the user, so the next user must see the
    // same warning.
    await signInToSell(page, 'noura@example.com');
    await takeOwnRegister(page, 'Counter 2', 'Riyadh Main');
    await expect(missed).toContainText('Not printed: orders 51 52');

    await openPrinters(page);
    // Deleting `Old kitchen` moves `Counter` up to index 0, so the edit button below belongs to
    // `Counter`. Until it gets a kitchen template, `Print again` has no printer to use.
    await page.locator('#activeP-deleteBtn0').click();
    await again.click();
    await expect(missed).toContainText('No printer is set up for this');
    await page.locator('#activeP-editBtn0').click();
    await page.locator('#assignTemplateBtn').click();
    await page.locator('#at-template1').click();
    await page.getByRole('radio', { name: 'Kitchen: everything' }).click();
    await page.locator('#saveBtn').click();
    await expect(page.locator('#activeP-templates0')).toHaveText('2 Associated templates');

    await again.dblclick();
    await expect(page.locator('app-printer-warnings section')).toHaveCount(0);
    // Two sale receipts plus two reprinted kitchen tickets make 4. If the double click printed the
    // tickets twice, there would be 6.
    expect(await papers(page, counter)).toBe(4);
    await restart(page);
    await expect(page.locator('#pay-btn')).toBeVisible();
    await expect(page.locator('app-printer-warnings section')).toHaveCount(0);
  });

  test('if a shift report wasn’t printed, it can still be printed after another user has signed in', async ({
    openTill,
    backEnd,
  }) => {
    const page = await openTill();
    await enterOwnRegister(page, 'manager@example.com', 'Front');
    // The printer must refuse before the register is closed, because closing it is what prints the
    // report.
    await backEnd('printer', { address: counter, mode: 'refuse' });
    await setUp(page, [inNetwork('Counter', counter, 3)]);
    await page.locator('ion-menu-button').click();
    await page.locator('#close-register').click();
    await page.locator('#cr-close-btn').click();
    await page.locator('#close-uncounted').click();
    await page.waitForURL('**/select-location-register');
    const missed = missingPrintsOf(page, 'Counter');
    await expect(missed).toContainText('Not printed: The register report Front');

    await page.locator('#log-out').click();
    await page.waitForURL('**/auth/login');
    await restart(page);
    await signInToSell(page, 'cashier@example.com');
    await backEnd('printer', { address: counter, mode: 'ready' });
    await missed.getByRole('button', { name: 'Print again' }).click();
    await expect(missed).toHaveCount(0);
    // The refused attempt left no paper, so the only one is the report that the second user
    // printed.
    expect(await papers(page, counter)).toBe(1);
  });
});
