/*
 * Tests printing from the sale to the paper, with a test till and a simulated device that records
 * what each network printer received. Most tests assign templates to printers, then sell an
 * article or call PrintService directly, and poll until the papers arrive, because printing goes
 * on after the call returns. Some tests stop the app halfway with a promise that never settles,
 * restart the till and check that the stored notes lead to the missing papers. Services are
 * injected again after each restart, so that a test doesn't keep using instances from before it.
 */
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { firstValueFrom, of } from 'rxjs';
import { afterEach, expect, it, vi } from 'vitest';
import { expectInConsole } from '../core/console.testing';
import { AssignPrintersService } from '../core/settings/assign-printers-service';
import { eventually } from '../core/timing/eventually.testing';
import { newer, older, TestTill } from '../payment/till.testing';
import { Device } from '../platform/device/device';
import { PaymentDevice } from '../platform/device/payment-device';
import { Simulator } from '../platform/simulator';
import { readCode, readQrCode } from '../receipts/read-qr-code.testing';
import { ReceiptPrinter } from '../receipts/receipt-printer';
import { SaleCartService } from '../sale/cart/sale-cart-service';
import { SetTemplateSettings } from '../state/shared-state-actions';
import { PrintDialogOutput } from './outputs/print-dialog-output';
import { PrintService } from './print-service';
import { PrintoutSender } from './printouts/printout-sender';
import type { SavedPrinter } from './saved/saved-printer';
import { SavedPrinters } from './saved/saved-printers';

let till: TestTill;
afterEach(async () => {
  // Ionic attaches alerts and toasts to the document, outside the component that opened them, so a
  // warning from one test could otherwise still be there in the next.
  document.querySelectorAll('ion-alert, ion-toast').forEach((overlay) => overlay.remove());
  await till.close();
});

const receipt = { id: 3, copies: 1 };
const [stuck, counter, kitchen] = ['192.168.1.50', '192.168.1.51', '192.168.1.52'];

/**
 * isControlledByApp accepts each Ethernet printer, whatever its model, so documents for these
 * printers are sent directly and don't open the print dialog.
 */
function inNetwork(printerAddress: string, ...templates: { id: number; copies: number }[]): SavedPrinter {
  return { connectionType: 'Ethernet', printerName: 'TA Printer', printerAddress, templates };
}

interface Paper {
  readonly prints: readonly object[];
  readonly picture: string;
}

/**
 * Asks the device, not the app, so the tests see what reached the printer and not what the app
 * believes it has sent. Each call fetches the current list.
 */
async function papersOf(address: string): Promise<readonly Paper[]> {
  const answer = await fetch(`${till.device.address}/printers/${address}/papers`);
  return (await answer.json()) as Paper[];
}

/**
 * A function, because `till` changes from test to test and the query has to run on the database of
 * the current one. A count of 0 means that no document is left to print.
 */
const notes = () => till.database.config.where('key').startsWith('paper/');

it.each([
  { family: 'older', seller: older, total: '34.50' },
  { family: 'newer', seller: newer, total: '37.95' },
])('if one printer is broken, the other printers still print each sale ($family API)', async (sold) => {
  expectInConsole('An Epson printer could not print.', 'The printer at 192.168.1.50 could not print.');
  till = await TestTill.open(sold.seller, true, true);
  await till.device.callDevSwitch('settings', { 'pos.on.multiTemplateEnabled': '1' });
  await till.device.callDevSwitch('printer', { address: stuck, mode: 'hang' });
  await till.restart();
  const saved = TestBed.inject(SavedPrinters);
  // This printer fails in a different way from `stuck`: it is addressed through its Epson model
  // and target, and none of the test's switches turns it on. Both have the receipt template, so
  // each sale meets two failures.
  const epson = { printerModel: 'TM-M30', target: 'TCP:192.168.1.60', templates: [receipt] };
  saved.add({ ...epson, connectionType: 'Ethernet', printerName: 'Off' });
  saved.add(inNetwork(stuck, receipt));
  saved.add(inNetwork(counter, { id: 3, copies: 2 }, { id: 9, copies: 1 }));
  saved.add(inNetwork(kitchen, { id: 8, copies: 1 }));

  // The second sale shows that the failures of the first one don't block the printers that work.
  for (const sales of [1, 2]) {
    await till.add('1001');
    await till.payInCash();
    expect(TestBed.inject(SaleCartService).isEmpty()).toBe(true);
    // Each sale adds two papers at the counter and one in the kitchen. Nothing is printed for
    // template 9, so after two sales the counts are 4 and 2.
    await eventually(async () => {
      expect(await papersOf(counter)).toHaveLength(2 * sales);
      expect(await papersOf(kitchen)).toHaveLength(sales);
    });
  }
  // In the order in which the printers were added: the Epson printer is marked as faulty, the
  // hanging one has no mark, and the two that printed are marked as working.
  expect(saved.all().map(({ configErr }) => configErr)).toEqual([true, undefined, false, false]);

  const codes = [...(await papersOf(counter)), ...(await papersOf(kitchen))].map(async ({ picture }) => {
    const drawn = await createImageBitmap(await (await fetch(till.device.address + picture)).blob());
    // Keeps the part of the barcode before the first hyphen. On a kitchen ticket this part is
    // empty, which tells the two kinds of paper apart.
    const [number] = (await readCode(drawn, 'Code128')).split('-');
    return [(await readQrCode(drawn))[3], number];
  });
  // The fourth field of a receipt's QR code is the total. A kitchen ticket has no such field,
  // hence `undefined` below.
  const ofReceipt = [sold.total, expect.stringMatching(/^S\d{8}/) as string];
  const ofTicket = [undefined, ''];
  expect(await Promise.all(codes)).toEqual([...Array<unknown>(4).fill(ofReceipt), ofTicket, ofTicket]);
});

it('after a restart, prints the receipt and kitchen tickets that weren’t printed before the app closed', async () => {
  till = await TestTill.open(older, true, true);
  await till.device.callDevSwitch('settings', { 'pos.on.multiTemplateEnabled': '1' });
  await till.restart();
  const saved = TestBed.inject(SavedPrinters);
  saved.add(inNetwork(counter, receipt));
  saved.add(inNetwork(kitchen, { id: 8, copies: 2 }));
  const printing = vi.spyOn(TestBed.inject(PrintService), 'printOrder');
  // The promise never settles, so the documents are noted but not printed, as if the app had
  // closed at this moment.
  printing.mockReturnValue(new Promise(() => undefined));
  await till.add('1001');
  await till.payInCash();
  await till.device.until(() => expect(printing).toHaveBeenCalled());

  await till.restart();
  // Not awaited, because the polling below decides when the recovery has done its work.
  void TestBed.inject(ReceiptPrinter).recover();
  await eventually(async () => {
    // The kitchen printer is set to 2 copies, so one sale makes one paper at the counter and two
    // in the kitchen.
    expect([(await papersOf(counter)).length, (await papersOf(kitchen)).length]).toEqual([1, 2]);
    expect(await notes().count()).toBe(0);
  });
});

it('if the app was closed before the print dialog for a receipt opened, opens the dialog after the restart', async () => {
  till = await TestTill.open(older, true, true);
  // Stops the app one step later than in the previous test: the order has passed through
  // PrintService, but the dialog never reports back. There are no saved printers, so planPrint
  // sends the receipt to the dialog.
  const opening = vi
    .spyOn(TestBed.inject(PrintDialogOutput), 'openAll')
    .mockReturnValue(new Promise(() => undefined));
  await till.add('1001');
  await till.payInCash();
  await till.device.until(() => expect(opening).toHaveBeenCalled());

  await till.restart();
  void TestBed.inject(ReceiptPrinter).recover();
  await eventually(async () => {
    const { calls } = TestBed.inject(Simulator);
    // Exactly one call, so the recovery neither loses the receipt nor opens the dialog twice.
    expect(calls.filter(({ name }) => name === 'printScreen.open')).toHaveLength(1);
    expect(await notes().count()).toBe(0);
  });
});

it('can still print documents that were stored, but not printed, by an earlier version of the app', async () => {
  till = await TestTill.open(older, true, true);
  // Resolves without printing, so the sale leaves a note that the test can rewrite.
  vi.spyOn(TestBed.inject(PrintService), 'printOrder').mockResolvedValue();
  await till.add('1001');
  await till.payInCash();
  const share = {
    printer: inNetwork(kitchen, receipt),
    state: 'stopped',
    isDoubtful: false,
    templateIds: [3, 3],
  };
  // Puts the stored data into the older form, which lists template IDs for a printer instead of
  // single documents. The two entries of 3 stand for two copies of the receipt.
  await notes().modify((row) => void Object.assign(row.value as object, { open: [share] }));

  await till.restart();
  // The note names the kitchen printer, but only the counter printer is saved, so the reprint has
  // to find another printer with template 3.
  TestBed.inject(SavedPrinters).add(inNetwork(counter, receipt));
  void TestBed.inject(ReceiptPrinter).recover();
  const papers = TestBed.inject(PrintoutSender);
  await eventually(() =>
    expect(papers.warnings()).toMatchObject([{ orderNumbers: ['51'], doubtful: ['order 51'] }]),
  );
  papers.printAgain(papers.warnings()[0]?.key ?? '');
  await eventually(async () => {
    // The counter printer is set to one copy, so the two papers come from the two template IDs in
    // the note.
    expect(await papersOf(counter)).toHaveLength(2);
    expect(await notes().count()).toBe(0);
  });
});

it('a receipt can be reprinted on a printer that doesn’t use the shop’s default receipt template', async () => {
  till = await TestTill.open();
  const template = { id: 12, name: 'Gift receipt', typeId: 1, versionNumber: 2, settings: {} };
  vi.spyOn(TestBed.inject(AssignPrintersService), 'getTemplates').mockReturnValue(of([template]));
  await firstValueFrom(TestBed.inject(Store).dispatch(new SetTemplateSettings()));
  // The printer has only template 12. It gets the page only if receiptTemplateIds finds this
  // template in the settings and adds it to the default one.
  TestBed.inject(SavedPrinters).add(inNetwork(counter, { id: 12, copies: 1 }));

  await TestBed.inject(PrintService).print('<body>');
  await eventually(async () => expect(await papersOf(counter)).toHaveLength(1));
});

it('a long page is printed to its end, and isn’t shrunk to fit', async () => {
  till = await TestTill.open();
  // The 2 copies have no effect: singlePage asks for a reprint, so each of the two pages is
  // printed once.
  TestBed.inject(SavedPrinters).add(inNetwork(counter, { id: 3, copies: 2 }));
  for (const height of [777, 3_000]) {
    await TestBed.inject(PrintService).print(`<body style="margin: 0; height: ${height}px">`);
  }
  // Both pages grow by a factor of about 1.2, from 777 to 928 and from 3,000 to 3,600, so the long
  // one isn't squeezed. A row of 360 dots takes 45 bytes at one bit per dot, and 45 × 928 is
  // 41,760.
  const papers = [
    { height: 928, bytes: 41_760 },
    { height: 3_600, bytes: 162_000 },
  ].map((size) => ({
    prints: [{ type: 'picture', width: 360, ...size }, { type: 'feed', lines: 5 }, { type: 'cut' }],
  }));
  await eventually(async () => expect(await papersOf(counter)).toMatchObject(papers));
});

it('a card terminal’s built-in printer gets the next document even if it never confirmed the previous one', async () => {
  expectInConsole('The payment device could not print.');
  till = await TestTill.open();
  vi.spyOn(TestBed.inject(Device), 'info').mockResolvedValue({ model: 'Saturn1000F2', manufacturer: '' });
  const printed: string[] = [];
  // Records the page but never confirms it. The second page can arrive only if the sender doesn't
  // wait for this promise forever.
  const printOnSurepay = ({ content }: { content: string }) => {
    printed.push(content);
    return new Promise(() => undefined);
  };
  Object.assign(TestBed.inject(PaymentDevice), { printOnSurepay });
  for (const page of ['first', 'second']) await TestBed.inject(PrintService).print(page);
  expect(printed).toEqual(['first', 'second']);

  const papers = TestBed.inject(PrintoutSender);
  // Rejects without recording the page, so "third" appears in `printed` only after the retry.
  const refuse = () => Promise.reject(new Error('No paper.'));
  Object.assign(TestBed.inject(PaymentDevice), { printOnSurepay: refuse });
  await TestBed.inject(PrintService).print('third');
  await eventually(() => expect(papers.warnings()).toMatchObject([{ name: 'Payment device' }]));
  Object.assign(TestBed.inject(PaymentDevice), { printOnSurepay });
  papers.printAgain('payment device');
  await eventually(() => expect(printed).toEqual(['first', 'second', 'third']));
  // The warning disappears although this print is never confirmed either.
  await eventually(() => expect(papers.warnings()).toEqual([]));
});
