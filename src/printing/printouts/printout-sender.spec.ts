/*
 * Tests how PrintoutSender queues documents, stores their states, and warns about failures.
 * `order` hands over planned documents and keeps the states that the sender stores in `notes`,
 * while `printed` reads from the simulator what the Epson printers received. Time is faked, so
 * nothing that depends on a timeout goes on until a test calls `later`. A typical test switches
 * some printers on, places orders, lets time pass, and then compares the papers, the notes and the
 * warnings.
 */
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { expectInConsole } from '../../core/console.testing';
import { MessageService } from '../../core/messages/message-service';
import { SessionEvents } from '../../core/session/session-events';
import { LocalKey } from '../../core/storage/storage-keys';
import { StorageService } from '../../core/storage/storage-service';
import { providePlatform } from '../../platform/platform';
import { PageRenderer } from '../../platform/printers/page-renderer';
import { PrintDialog } from '../../platform/printers/print-dialog';
import { Simulator } from '../../platform/simulator';
import type { SavedPrinter } from '../saved/saved-printer';
import { SavedPrinters } from '../saved/saved-printers';
import { idOf, type Printout, type PrintOrder, type PrintPlace } from './printout';
import { PrintoutSender } from './printout-sender';

let simulator: Simulator;
let printouts: PrintoutSender;
let saved: SavedPrinters;
/**
 * What the app has stored about the documents of each order, by order number. For example, "bar waiting receipt" means
 * that a receipt is waiting for the printer "bar".
 */
const notes = new Map<string, readonly string[]>();

const openScreen = vi.fn<(page: string) => Promise<void>>();

beforeEach(() => {
  openScreen.mockReset().mockResolvedValue();
  localStorage.clear();
  notes.clear();
  // Only timeouts are faked. `Date.now()` stays real, so a test that needs an old order has to
  // pass an earlier `notedAt`.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // The fake renderer returns the page's text as the picture, so `printed` can read from the
  // simulator which document was sent. The print dialog is a mock that a test can make fail.
  TestBed.configureTestingModule({
    providers: [
      providePlatform(),
      provideTranslateService(),
      { provide: PageRenderer, useValue: { render: (page: string) => Promise.resolve({ jpeg: page }) } },
      { provide: PrintDialog, useValue: { open: openScreen } },
      { provide: MessageService, useValue: { error: () => Promise.resolve() } },
    ],
  });
  simulator = TestBed.inject(Simulator);
  saved = TestBed.inject(SavedPrinters);
  printouts = TestBed.inject(PrintoutSender);
});

afterEach(() => {
  // Turns all simulated printers off, so the next test starts with none until it calls `switchOn`.
  simulator.set({ epsonPrinters: [] });
  vi.useRealTimers();
});

/**
 * The position in this list is the template ID, 0 for the receipt and 1 for the ticket. `printer`
 * and `order` both rely on it.
 */
const pages = ['receipt', 'ticket'];

/** Creates a printer that prints the given pages, for example "receipt" and "ticket". */
const printer = (name: string, ...prints: string[]): SavedPrinter => ({
  ...{ connectionType: 'Bluetooth', printerName: name, printerModel: 'TM-M30', target: name },
  templates: prints.map((page) => ({ id: pages.indexOf(page), copies: 1 })),
});

/**
 * Replaces the whole list, so a printer that isn't named is off afterwards. "kitchen hangs"
 * creates a printer called "kitchen" that accepts a document but never finishes; "bar" alone
 * creates one that works.
 */
function switchOn(...names: string[]): void {
  const address = { ipAddress: '', macAddress: '', bdAddress: '' };
  const epsonPrinters = names.map((name) => {
    const [deviceName = '', hangs] = name.split(' ');
    return { ...address, deviceName, target: deviceName, hangs: hangs !== undefined };
  });
  simulator.set({ epsonPrinters });
}

/**
 * Prints an order. `shares` lists the pages for each printer. For example, `{ bar: 'receipt receipt' }` prints two
 * copies of the receipt on the printer "bar".
 */
function order(
  number: string,
  shares: Readonly<Record<string, string>>,
  rest?: Partial<PrintOrder>,
): Promise<void> {
  // The sender calls this with the documents that it still keeps for the order. Each call replaces
  // the earlier note, so an empty list means that the order is finished. A doubtful document shows
  // "doubtful" instead of its state.
  const remember = (left: readonly Printout[]) => {
    const states = left.map(({ place, state, isDoubtful, job }) =>
      [idOf(place).replace('target ', ''), isDoubtful ? 'doubtful' : state, job.name].join(' '),
    );
    notes.set(number, states);
    return Promise.resolve();
  };
  const jobs = pages.map((name, id) => ({
    ...{ name, templateIds: [id], isForKitchen: name === 'ticket' },
    page: () => Promise.resolve(`${number} ${name}`),
  }));
  // The documents are planned in the order in which `shares` names them. "ticket ticket" adds the
  // same job object twice, just as planPrint does for two copies.
  const planned = Object.entries(shares).flatMap(([name, own]) =>
    own.split(' ').flatMap((page) => {
      // This printer has no templates, unlike the saved one with the same name, so the sender
      // can't tell from the place what else the printer could print.
      const place: PrintPlace = name === 'print screen' ? name : printer(name);
      return jobs.filter((job) => job.name === page).map((job) => ({ place, job }));
    }),
  );
  // `rest` comes last, so a test can replace `notedAt` or add `neverExpires`.
  return printouts.print({ number, notedAt: Date.now(), remember, ...rest }, planned);
}

function printed(): string[] {
  // Empties the simulator's list of calls, so each call of `printed` returns only what was sent
  // since the previous one.
  const jobs = simulator.calls.splice(0).filter(({ name }) => name === 'epson.printImage');
  return jobs.map(({ details }) => {
    const { target, picture } = details as { target: string; picture: string };
    return `${target}: ${picture.replace('data:image/jpeg;base64,', '')}`;
  });
}

/**
 * Even with 0 ms, this lets pending promises and timeouts that are due run, so the sender can take
 * its next steps.
 */
const later = (ms = 0) => vi.advanceTimersByTimeAsync(ms);

it('the cashier can print all failed documents of a printer again from a single warning', async () => {
  expectInConsole('An Epson printer could not print.');
  for (const name of ['bar', 'kitchen', 'counter']) saved.add(printer(name, ...pages));
  switchOn('bar', 'kitchen hangs');
  await order('51', { kitchen: 'ticket ticket', bar: 'receipt', counter: 'receipt' });
  await order('52', { kitchen: 'ticket' });
  await later();
  // The kitchen printer hangs on its first ticket, and everything else waits for it, even the
  // receipt for the bar printer, which works.
  expect(notes).toEqual(
    new Map([
      [
        '51',
        [
          'kitchen underWay ticket',
          'kitchen waiting ticket',
          'bar waiting receipt',
          'counter waiting receipt',
        ],
      ],
      ['52', ['kitchen waiting ticket']],
    ]),
  );

  // Enough time for the sender to give up on the hanging ticket. That ticket is doubtful, because
  // it may be on paper. The others for the kitchen were never sent, so they are only stopped.
  await later(30_000);
  expect(printed()).toEqual(['bar: 51 receipt']);
  expect(notes).toEqual(
    new Map([
      [
        '51',
        ['kitchen doubtful ticket', 'kitchen stopped ticket', 'bar over receipt', 'counter stopped receipt'],
      ],
      ['52', ['kitchen stopped ticket']],
    ]),
  );
  // The values that both warnings have in common. The kitchen's warning replaces the empty
  // `doubtful` list.
  const still = { titles: [], isPrinting: false, doubtful: [], failedRetries: 0, isWithoutPrinter: false };
  expect(printouts.warnings()).toEqual([
    {
      ...still,
      key: 'target kitchen',
      name: 'kitchen',
      orderNumbers: ['51', '52'],
      doubtful: ['order 51 ticket'],
    },
    { ...still, key: 'target counter', name: 'counter', orderNumbers: ['51'] },
  ]);

  // The kitchen ticket may already have been printed. The warning about this must stay open, even after two failed
  // attempts to reprint the ticket. The attempts fail because the printer "kitchen" is off: only "bar" is on.
  switchOn('bar');
  for (const failedRetries of [1, 2]) {
    printouts.printAgain('target kitchen');
    await later();
    expect(printouts.warnings()[0]).toMatchObject({
      doubtful: ['order 51 ticket'],
      isPrinting: false,
      failedRetries,
    });
  }

  // All printers are on again, but a minute later nothing has been printed: failed documents wait
  // until the cashier asks for them.
  switchOn('bar', 'kitchen', 'counter');
  await later(60_000);
  expect(printed()).toEqual([]);
  printouts.printAgain('target kitchen');
  // The second tap comes while the first one is still printing and adds nothing, so three papers
  // come out and not six.
  printouts.printAgain('target kitchen');
  expect(printouts.warnings()[0]).toMatchObject({ name: 'kitchen', isPrinting: true });
  await later();
  expect(printed()).toEqual(['kitchen: 51 ticket', 'kitchen: 51 ticket', 'kitchen: 52 ticket']);

  // Closing the warning gives up the counter's receipt. With it, the last open document of order
  // 51 is gone, and both notes are empty.
  printouts.close('target counter');
  expect(printouts.warnings()).toEqual([]);
  expect([...notes.values()]).toEqual([[], []]);
});

it('if a printer is removed, the tickets that it failed to print can be printed on another printer', async () => {
  expectInConsole('An Epson printer could not print.');
  for (const name of ['grill', 'kitchen', 'counter']) saved.add(printer(name, 'ticket'));
  switchOn('grill', 'counter');
  await order('51', { grill: 'ticket', kitchen: 'ticket ticket', counter: 'receipt' });
  await later();
  expect(printed()).toEqual(['grill: 51 ticket', 'counter: 51 receipt']);

  saved.remove(printer('counter'));
  // The argument has no templates, unlike the saved printer, so the two are matched by what
  // identifies the printer and not by the object.
  saved.remove(printer('kitchen'));
  // The grill printer is still saved, switched on and set to tickets, but it has already printed
  // this ticket and isn't taken as a replacement.
  expect(printouts.warnings()).toMatchObject([{ name: 'kitchen', isWithoutPrinter: true }]);
  printouts.printAgain('target kitchen');
  await later();
  expect(printouts.warnings()).toMatchObject([{ name: 'kitchen', isWithoutPrinter: true, failedRetries: 1 }]);

  // The bar printer has the right template and was added first, but it is marked as faulty. Both
  // copies therefore go to the counter printer.
  saved.add({ ...printer('bar', 'ticket'), configErr: true });
  saved.add(printer('counter', 'ticket'));
  expect(printouts.warnings()).toMatchObject([{ name: 'kitchen', isWithoutPrinter: false }]);
  printouts.printAgain('target kitchen');
  printouts.printAgain('target kitchen');
  await later();
  expect(printed()).toEqual(['counter: 51 ticket', 'counter: 51 ticket']);
  expect([printouts.warnings(), ...notes.values()]).toEqual([[], []]);
});

it('if a document can’t be converted into a picture, opens the device’s print dialog instead', async () => {
  expectInConsole('A document could not be converted', 'The print dialog could not be opened.');
  vi.spyOn(TestBed.inject(PageRenderer), 'render').mockRejectedValue(new Error('Too large.'));
  openScreen.mockRejectedValue(new Error('This device has no print dialog.'));
  switchOn('kitchen');
  await order('51', { 'print screen': 'receipt', kitchen: 'ticket ticket' });
  await later();
  // The first ticket moves to the print dialog and its second copy counts as done, because the
  // user chooses the number of copies in the dialog.
  expect(notes.get('51')).toEqual([
    'print screen stopped receipt',
    'print screen stopped ticket',
    'kitchen over ticket',
  ]);
  // Also forgets the earlier failed calls, so the check below sees only the two dialogs that the
  // retry opens.
  openScreen.mockReset().mockResolvedValue();
  printouts.printAgain('print screen');
  await later();
  expect(openScreen.mock.calls).toEqual([['51 receipt'], ['51 ticket']]);
  expect(notes.get('51')).toEqual([]);
});

it('a sign-out deletes receipts that failed to print, because the customers have left, but keeps kitchen tickets and reports', async () => {
  expectInConsole('An Epson printer could not print.');
  const signIn = (merchant: string) =>
    TestBed.inject(StorageService).setItem(LocalKey.userSchema, JSON.stringify(merchant));
  signIn('oasis');
  switchOn('bar', 'kitchen hangs');
  await order('50', { counter: 'receipt' });
  await order('51', { counter: 'receipt ticket' });
  await order('report', { counter: 'receipt' }, { neverExpires: true });
  await later();
  expect(printouts.warnings()).toMatchObject([{ orderNumbers: ['50', '51', 'report'] }]);
  // The sign-out follows before these documents have finished. The receipt is still printed
  // afterwards, because only receipts that have already failed are deleted.
  await order('52', { bar: 'receipt', kitchen: 'ticket' });
  TestBed.inject(SessionEvents).signedOut.next();
  signIn('palm');
  await later(30_000);
  expect(printed()).toEqual(['bar: 52 receipt']);
  // The failed documents belong to the merchant "oasis", so they stay hidden while "palm" is
  // signed in.
  expect(printouts.warnings()).toEqual([]);
  // Must have no effect on the hidden documents. The warning for "oasis" below still lists order
  // 51 and the report.
  printouts.close('target counter');

  signIn('oasis');
  expect(printouts.warnings()).toMatchObject([{ orderNumbers: ['51', 'report'] }, { orderNumbers: ['52'] }]);
  expect(notes.get('50')).toEqual([]);
  expect(notes.get('51')).toEqual(['counter over receipt', 'counter stopped ticket']);
});

it('documents that failed to print are deleted after 12 hours, except for register reports', async () => {
  expectInConsole('An Epson printer could not print.');
  // 13 hours ago, one hour beyond the limit. The old order holds a kitchen ticket, so the test
  // also shows that tickets expire, although they survive a sign-out.
  const yesterday = { notedAt: Date.now() - 13 * 3_600_000 };
  await order('report', { counter: 'receipt' }, { ...yesterday, neverExpires: true });
  await order('old', { counter: 'ticket' }, yesterday);
  const today = Array.from({ length: 60 }, (_, index) => String(index));
  await Promise.all(today.map((number) => order(number, { counter: 'receipt ticket' })));
  await later();
  // One warning covers all 60 orders, with 120 documents between them, so a large number of
  // failures doesn't push out the older report.
  expect(printouts.warnings()).toMatchObject([{ orderNumbers: ['report', ...today] }]);
  expect(notes.get('old')).toEqual([]);
});
