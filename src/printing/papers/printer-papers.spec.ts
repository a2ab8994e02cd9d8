/*
 * Runs the printing queue against simulated Epson printers that can be on, off or hanging, and
 * checks what comes out, what is written down and which troubles are reported. Each test switches
 * printers on, places orders through `order` and moves the fake clock forward. Results are then
 * read from `printed`, from `notes` and from `troubles`. The printers, the notes and the storage
 * are shared, so they are reset around each test.
 */
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { MessageService } from '../../core/messages/message-service';
import { SessionEvents } from '../../core/session/session-events';
import { providePlatform } from '../../platform/platform';
import { PagePainter } from '../../platform/printers/page-painter';
import { Simulator } from '../../platform/simulator';
import type { SavedPrinter } from '../saved/saved-printer';
import { type OpenPapers, PrinterPapers } from './printer-papers';

let simulator: Simulator;
let papers: PrinterPapers;
/** What is written down of each order, by its number: for each printer its state and the pages that are left. */
const notes = new Map<string, readonly string[]>();

beforeEach(() => {
  localStorage.clear();
  notes.clear();
  // Only these two timers are faked, so promises still settle by themselves and a test decides
  // when a timeout expires.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  TestBed.configureTestingModule({
    providers: [
      providePlatform(),
      provideTranslateService(),
      { provide: PagePainter, useValue: { paint: (page: string) => Promise.resolve({ jpeg: page }) } },
      { provide: MessageService, useValue: {} },
    ],
  });
  simulator = TestBed.inject(Simulator);
  papers = TestBed.inject(PrinterPapers);
});

afterEach(() => {
  simulator.set({ epsonPrinters: [] });
  vi.useRealTimers();
});

const printer = (name: string): SavedPrinter => ({
  ...{ connectionType: 'Bluetooth', printerName: name, printerModel: 'TM-M30', target: name },
});

/**
 * Replaces the whole set of printers: one that isn't named is off from now on. In "kitchen hangs",
 * the second word makes the printer hang.
 */
function switchOn(...names: string[]): void {
  const address = { ipAddress: '', macAddress: '', bdAddress: '' };
  const epsonPrinters = names.map((name) => {
    const [deviceName = '', hangs] = name.split(' ');
    return { ...address, deviceName, target: deviceName, hangs: hangs !== undefined };
  });
  simulator.set({ epsonPrinters });
}

/** Each printer's pages by their names, such as `{ bar: 'receipt receipt' }`. */
function order(number: string, shares: Readonly<Record<string, string>>): Promise<void> {
  const remember = (open: readonly OpenPapers[]) => {
    // Gives one line for each printer, with "doubtful" in place of the state where that applies.
    // Two open pages of the kitchen become "kitchen underWay 0 1", where the numbers are positions
    // in the share.
    const left = open.map(({ printer: { printerName }, state, isDoubtful, papers: jobs }) =>
      [printerName, isDoubtful ? 'doubtful' : state, ...jobs.flatMap(({ templateIds }) => templateIds)].join(
        ' ',
      ),
    );
    notes.set(number, left);
    return Promise.resolve();
  };
  const jobs = Object.entries(shares).map(([name, pages]) => ({
    printer: printer(name),
    papers: pages.split(' ').map((page, index) => ({
      // The painter above returns this text as the picture, so `printed` can tell the orders
      // apart.
      page: () => Promise.resolve(`${number} ${page}`),
      templateIds: [index],
    })),
  }));
  return papers.print({ number, remember }, jobs);
}

function printed(): string[] {
  // Taking the calls out of the simulator means that each check sees just what was printed since
  // the previous one.
  const jobs = simulator.calls.splice(0).filter(({ name }) => name === 'epson.printImage');
  return jobs.map(({ details }) => {
    const { target, picture } = details as { target: string; picture: string };
    return `${target}: ${picture.replace('data:image/jpeg;base64,', '')}`;
  });
}

it('reports what a printer hasn’t taken whole, all of it at once, and prints that again when it is asked to', async () => {
  switchOn('bar', 'kitchen hangs');
  await order('51', { kitchen: 'ticket copy', bar: 'receipt', counter: 'receipt' });
  await order('52', { kitchen: 'ticket' });
  // Moves no time forward, but lets pending promises and timers that are due run.
  await vi.advanceTimersByTimeAsync(0);
  expect(notes).toEqual(
    new Map([
      ['51', ['kitchen underWay 0 1', 'bar waiting 0', 'counter waiting 0']],
      ['52', ['kitchen waiting 0']],
    ]),
  );

  await vi.advanceTimersByTimeAsync(30_000);
  expect(printed()).toEqual(['bar: 51 receipt']);
  // The bar is done and gone from the notes. The kitchen hung during order 51, so that ticket may
  // be out, while order 52 was never begun and is merely stopped. The counter was never switched
  // on.
  expect(notes).toEqual(
    new Map([
      ['51', ['kitchen doubtful 0 1', 'counter stopped 0']],
      ['52', ['kitchen stopped 0']],
    ]),
  );
  const still = { isPrinting: false, isDoubtful: false };
  expect(papers.troubles()).toEqual([
    { ...still, key: 'target kitchen', name: 'kitchen', orderNumbers: ['51', '52'], isDoubtful: true },
    { ...still, key: 'target counter', name: 'counter', orderNumbers: ['51'] },
  ]);

  // What may be out may be out however often the printer can't be reached afterwards.
  switchOn('bar');
  papers.printAgain('target kitchen');
  await vi.advanceTimersByTimeAsync(0);
  expect(papers.troubles()[0]).toMatchObject({ isDoubtful: true, isPrinting: false });

  switchOn('bar', 'kitchen', 'counter');
  await vi.advanceTimersByTimeAsync(60_000);
  // Switching the printers on isn't enough, even after a minute: failed papers wait until somebody
  // asks for them.
  expect(printed()).toEqual([]);
  papers.printAgain('target kitchen');
  // The second request comes while the first is under way and must not add copies: three pages
  // come out below, not six.
  papers.printAgain('target kitchen');
  expect(papers.troubles()[0]).toMatchObject({ name: 'kitchen', isPrinting: true });
  await vi.advanceTimersByTimeAsync(0);
  expect(printed()).toEqual(['kitchen: 51 ticket', 'kitchen: 51 copy', 'kitchen: 52 ticket']);

  papers.close('target counter');
  expect(papers.troubles()).toEqual([]);
  // Both orders have written down an empty list, so nothing of them is left to print.
  expect([...notes.values()]).toEqual([[], []]);
});

it('lets go of failed papers when somebody signs out, and still prints what waits', async () => {
  switchOn('bar');
  await order('51', { counter: 'receipt' });
  await vi.advanceTimersByTimeAsync(0);
  expect(papers.troubles()).toHaveLength(1);
  // This order is still waiting when the sign-out comes, whereas the one for the counter has
  // already failed.
  await order('52', { bar: 'receipt' });
  TestBed.inject(SessionEvents).signedOut.next();
  await vi.advanceTimersByTimeAsync(0);
  expect(printed()).toEqual(['bar: 52 receipt']);
  // The troubles and the notes of both orders are empty: one receipt was dropped, the other
  // printed.
  expect([papers.troubles(), ...notes.values()]).toEqual([[], [], []]);
});
