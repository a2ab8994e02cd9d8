import type { Page } from '@playwright/test';
import { expect, test } from './fixtures';
import { enterOwnRegister, restart } from './register-steps';

const savedPrinters = (page: Page) =>
  page.evaluate(() => JSON.parse(localStorage.getItem('saved-printers') ?? '[]') as unknown[]);

async function openPrinters(page: Page): Promise<void> {
  await page.locator('#printer-hint').click();
  await page.waitForURL('**/available-printers');
}

async function chooseModel(page: Page, model: string): Promise<void> {
  await page.locator('#ptest-btn').click();
  await page.locator('#printer-model').click();
  await page.getByRole('radio', { name: model }).click();
}

test('a network printer is added by its address, tested, and keeps its templates', async ({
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
  // As an Arabic keyboard writes it, with the blank that phones like to add.
  await page.locator('#printer-address input').fill('١٩٢.١٦٨.١.٥٠ ');
  await page.locator('#save-printer').dblclick();
  await page.waitForURL('**/available-printers');

  await page.getByRole('button', { name: 'Assign Template' }).click();
  await page.locator('#saveBtn').click();
  await page.locator('#at-template0').click();
  await page.getByRole('radio', { name: 'Sale receipt' }).click();
  await page.locator('#assignTemplateBtn').click();
  await page.locator('#at-template1').click();
  await expect(page.getByRole('radio')).toHaveText([
    'Kitchen: drinks',
    'Kitchen: everything',
    'Kitchen: the rest',
  ]);
  await page.getByRole('radio', { name: 'Kitchen: everything' }).click();
  await page.getByRole('button', { name: 'One more' }).last().click();
  await page.locator('#saveBtn').click();

  await page.locator('#activeP-testBtn0').click();
  await expect(page.getByText('Print success')).toBeVisible();
  const papers = await request.get(new URL('/printers/192.168.1.50/papers', page.url()).href);
  expect(await papers.json()).toHaveLength(1);

  await restart(page);
  await openPrinters(page);
  await expect(page.locator('#activeP-templates0')).toHaveText('2 Associated template');
  await page.locator('#activeP-editBtn0').click();
  await expect(page.locator('#at-template1')).toContainText('Kitchen: everything');
  await expect(page.getByRole('textbox', { name: 'Copies' }).last()).toHaveValue('2');
  await page.locator('#prevBtn').click();

  await chooseModel(page, 'TA Printer');
  await page.locator('#printer-address input').fill('192.168.1.50');
  await page.locator('#save-printer').click();
  await expect(page.getByText('Already exist, please enter different IP address')).toBeVisible();
  await page.locator('app-printer ion-back-button').click();
  await page.locator('#activeP-deleteBtn0').click();
  expect(await savedPrinters(page)).toEqual([]);
  await page.locator('#ap-dismiss').click();
  await page.waitForURL('**/*-sell');
});

test('Bluetooth and Epson printers are found by their searches', async ({ openTill }) => {
  const page = await openTill();
  await enterOwnRegister(page);
  await page.evaluate(() => {
    window.simulator?.addDemoPrinters();
    window.simulator?.set({ bluetooth: 'off' });
  });
  await openPrinters(page);

  await chooseModel(page, 'Sunmi v2 Pro');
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
  expect(await savedPrinters(page)).toMatchObject([
    { connectionType: 'USB' },
    { connectionType: 'Bluetooth', printerName: 'Pocket Printer', printerModel: 'Sunmi v2 Pro' },
    { connectionType: 'Ethernet', printerModel: 'TM-M30', target: 'TCP:192.168.1.60' },
  ]);
});

test('a USB printer that was plugged in before the till was started is found, too', async ({ openTill }) => {
  const page = await openTill();
  await enterOwnRegister(page);
  const usb = { deviceName: 'Counter Printer', vid: 1155, pid: 22339 };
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

test('receipts and kitchen tickets come out where they belong, whatever other printers do', async ({
  openTill,
  backEnd,
  request,
}) => {
  const [hanging, counter, kitchen] = ['192.168.1.50', '192.168.1.51', '192.168.1.52'];
  await backEnd('settings', { 'pos.on.multiTemplateEnabled': '1' });
  await backEnd('printer', { address: hanging, mode: 'hang' });
  const page = await openTill();
  await enterOwnRegister(page);
  const inNetwork = (printerAddress: string, id: number) => ({
    ...{ connectionType: 'Ethernet', printerName: 'TA Printer', printerAddress },
    templates: [{ id, copies: 1 }],
  });
  const off = { ...inNetwork('192.168.1.60', 3), printerModel: 'TM-M30', target: 'TCP:192.168.1.60' };
  await page.evaluate(
    (printers) => localStorage.setItem('saved-printers', JSON.stringify(printers)),
    [off, inNetwork(hanging, 3), inNetwork(counter, 3), inNetwork(kitchen, 8)],
  );
  await restart(page);

  const papers = async (address: string) => {
    const answer = await request.get(new URL(`/printers/${address}/papers`, page.url()).href);
    return ((await answer.json()) as unknown[]).length;
  };
  await page.locator('#open-search button').click();
  for (const sales of [1, 2]) {
    await page.getByRole('searchbox').fill('1001');
    await page.keyboard.press('Enter');
    await page.locator('#pay-btn').click();
    await page.locator('#quick-100').click();
    await page.locator('#pay-now').click();
    await expect.poll(() => papers(counter)).toBe(sales);
    await expect.poll(() => papers(kitchen)).toBe(sales);
    // Told once, then no more.
    if (sales === 1) await page.getByRole('alertdialog').getByRole('button', { name: 'Cancel' }).click();
  }
  expect(await papers(hanging)).toBe(0);
});
