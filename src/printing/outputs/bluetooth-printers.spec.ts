/*
 * Runs the Epson, Bluetooth and presence services against the simulated device, with a fake clock
 * in place of real waiting. Where a time limit matters, a test starts the work without awaiting
 * it, moves the clock forward and only then awaits the result, because the limit would otherwise
 * never pass. What was printed is read from the simulator's calls, what failed from the saved
 * printers' `configErr`, and what the user was told from the replaced message services.
 */
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { expectInConsole } from '../../core/console.testing';
import { AlertService } from '../../core/messages/alert-service';
import { MessageService } from '../../core/messages/message-service';
import { providePlatform } from '../../platform/platform';
import { BluetoothSerial } from '../../platform/printers/bluetooth-serial';
import { EpsonPrinters } from '../../platform/printers/epson-printers';
import { type SimulatedEpsonPrinter, Simulator } from '../../platform/simulator';
import { PrinterPresence } from '../saved/printer-presence';
import type { SavedPrinter } from '../saved/saved-printer';
import { SavedPrinters } from '../saved/saved-printers';
import { BluetoothService } from './bluetooth-service';
import { EpsonOutput } from './epson-output';

const told: string[] = [];
let simulator: Simulator;
let saved: SavedPrinters;

beforeEach(() => {
  localStorage.clear();
  told.length = 0;
  // Only these two timers are faked. Promises still settle by themselves, and the clock moves only
  // when a test advances it.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const tell = (message: string) => Promise.resolve(void told.push(message));
  TestBed.configureTestingModule({
    providers: [
      providePlatform(),
      provideTranslateService(),
      { provide: MessageService, useValue: { error: tell } },
      {
        provide: AlertService,
        useValue: { showAlert: ({ message = '' }: { message?: string }) => tell(message) },
      },
    ],
  });
  simulator = TestBed.inject(Simulator);
  saved = TestBed.inject(SavedPrinters);
});

afterEach(() => {
  // The simulator keeps its state in the session storage, which `localStorage.clear()` doesn't
  // empty, so these settings would reach the next test.
  simulator.set({ epsonPrinters: [], bluetooth: 'on' });
  vi.useRealTimers();
});

/**
 * Uses the same target as `bluetooth()` with the same name. A saved printer without such a
 * counterpart, such as "off", can't be reached.
 */
function epson(deviceName: string): SimulatedEpsonPrinter {
  return { deviceName, target: `BT:${deviceName}`, bdAddress: deviceName, ipAddress: '', macAddress: '' };
}

function bluetooth(printerName: string, printerModel = 'TM-M30'): SavedPrinter {
  return { connectionType: 'Bluetooth', printerName, printerModel, target: `BT:${printerName}` };
}

async function* pages(...names: string[]) {
  await Promise.resolve();
  for (const jpeg of names) yield { jpeg };
}
const printed = () =>
  simulator.calls
    .filter(({ name }) => name === 'epson.printImage')
    .map(({ details }) => details as { target: string; picture: string })
    .map(({ target, picture }) => `${target} ${picture.replace('data:image/jpeg;base64,', '')}`);
const flags = () => saved.all().map(({ configErr }) => configErr);

it('if one Epson printer hangs, the other Epson printers still print all their pages', async () => {
  expectInConsole('An Epson printer could not print.', 'The Epson printer could not be disconnected.');
  simulator.set({ epsonPrinters: [{ ...epson('stuck'), hangs: true }, epson('bar'), epson('kitchen')] });
  const names = ['stuck', 'bar', 'kitchen', 'off'];
  for (const name of names) saved.add(bluetooth(name));
  vi.spyOn(TestBed.inject(EpsonPrinters), 'disconnectPrinter').mockRejectedValueOnce(new Error('Busy'));

  const output = TestBed.inject(EpsonOutput);
  const work = names.map((name) => output.printPictures(bluetooth(name), pages('receipt', 'ticket')));
  // Handles the rejections before the clock moves. Otherwise they would be reported as unhandled
  // while the timers run.
  const ended = Promise.allSettled(work);
  await vi.runAllTimersAsync();
  expect((await ended).map(({ status }) => status)).toEqual([
    'rejected',
    'fulfilled',
    'fulfilled',
    'rejected',
  ]);
  expect(printed()).toEqual(['BT:bar receipt', 'BT:bar ticket', 'BT:kitchen receipt', 'BT:kitchen ticket']);
  expect(flags()).toEqual([true, false, false, true]);
});

it('an Epson printer that has failed before gets its turn last, so that the other Epson printers don’t have to wait', async () => {
  expectInConsole('An Epson printer could not print.');
  const output = TestBed.inject(EpsonOutput);
  const print = (name: string) =>
    output.printPictures(bluetooth(name), pages('receipt')).catch(() => 'failed');
  simulator.set({ epsonPrinters: [{ ...epson('first'), hangs: true }, epson('second')] });
  const failed = print('first');
  await vi.runAllTimersAsync();
  expect(await failed).toBe('failed');

  const again = [print('first'), print('second')];
  // Runs what is due without letting time pass, so "second" can't have waited for a time limit of
  // "first", although "first" was started earlier.
  await vi.advanceTimersByTimeAsync(0);
  expect(printed()).toEqual(['BT:second receipt']);
  await vi.advanceTimersByTimeAsync(5_000);
  expect(await again[0]).toBe('failed');

  // After one successful print, "first" no longer has to wait: the next two jobs print in the
  // order in which they were started. `slice(1)` drops the receipt from before.
  simulator.set({ epsonPrinters: [epson('first'), epson('second')] });
  await print('first');
  await Promise.all([print('first'), print('second')]);
  expect(printed().slice(1)).toEqual(['BT:first receipt', 'BT:first receipt', 'BT:second receipt']);
});

it('an Epson printer that has failed before gets less time to connect, unless the user retries or prints a test page', async () => {
  expectInConsole('An Epson printer could not print.');
  const kit = TestBed.inject(EpsonPrinters);
  // Keeps the real method, bound to its object, because the spy below replaces it and still has to
  // call it.
  const connect = kit.connectPrinter.bind(kit);
  // Connecting takes 8 seconds, which is more than the 5 seconds that a printer with an earlier
  // failure gets, and less than the 15 seconds of a test print.
  const connecting = vi.spyOn(kit, 'connectPrinter').mockImplementation(async (...device) => {
    await new Promise((resolve) => setTimeout(resolve, 8_000));
    return connect(...device);
  });
  simulator.set({ epsonPrinters: [epson('bar'), epson('kitchen')] });
  for (const name of ['bar', 'kitchen', 'off']) saved.add({ ...bluetooth(name), configErr: true });
  const output = TestBed.inject(EpsonOutput);
  // If the work has settled by then, `end` wins the race because it comes first. Otherwise the
  // result is "under way".
  const ended = async (work: Promise<unknown>, ms: number) => {
    const end = work.then(
      () => 'printed',
      () => 'failed',
    );
    await vi.advanceTimersByTimeAsync(ms);
    return Promise.race([end, Promise.resolve('under way')]);
  };

  expect(await ended(output.printPictures(bluetooth('bar'), pages('asked'), true), 8_000)).toBe('printed');
  expect(await ended(output.printPictures(bluetooth('kitchen'), pages('first')), 5_000)).toBe('failed');
  // 5 + 3 = 8 seconds: the connection attempt that outlasted its limit now completes. The next job
  // prints, although it isn't marked as a retry either.
  await vi.advanceTimersByTimeAsync(3_000);
  expect(await ended(output.printPictures(bluetooth('kitchen'), pages('second')), 8_000)).toBe('printed');

  // Clears the earlier calls, so that the last line counts only those of the test print. The
  // connection never settles, so only the limit of 14,999 + 1 ms can end it.
  connecting.mockClear().mockReturnValue(new Promise(() => undefined));
  expect(await ended(output.printTest(bluetooth('off'), ['Hello']), 14_999)).toBe('under way');
  await vi.advanceTimersByTimeAsync(1);
  expect(told).toEqual([expect.stringMatching(/^off Connecting to printer failed/)]);
  expect(connecting).toHaveBeenCalledOnce();
});

it('tells the user why a test print has failed', async () => {
  expectInConsole('An Epson printer could not print.');
  simulator.set({ epsonPrinters: [{ ...epson('stuck'), hangs: true }] });
  const output = TestBed.inject(EpsonOutput);
  // Unlike `printPictures`, `printTest` doesn't reject when the printer fails. It tells the user
  // and resolves to `false`.
  const work = ['stuck', 'off'].map((name) => output.printTest(bluetooth(name), ['Hello']));
  await vi.runAllTimersAsync();
  expect(await Promise.all(work)).toEqual([false, false]);
  expect(told).toEqual([
    'stuck: The printer has stopped. Check what came out before you print again.',
    expect.stringMatching(/^off Connecting to printer failed/),
  ]);
});

it('connects to a Bluetooth printer even if the previous printer never finishes disconnecting', async () => {
  const serial = TestBed.inject(BluetoothSerial);
  vi.spyOn(serial, 'disconnect').mockReturnValue(new Promise(() => undefined));
  vi.spyOn(serial, 'connect').mockResolvedValue();
  const service = TestBed.inject(BluetoothService);
  const disconnected = Promise.allSettled([service.disconnect()]);
  // Starts while the disconnection is still pending. The disconnection ends up rejected, and the
  // connection succeeds all the same.
  const connected = service.connect('pocket');
  await vi.runAllTimersAsync();
  expect((await disconnected)[0].status).toBe('rejected');
  expect(await connected).toBe(true);
});

it('shows a printer error if Bluetooth is off or an Epson printer isn’t found', async () => {
  expectInConsole('The search for Epson printers did not stop.');
  simulator.set({ epsonPrinters: [epson('bar')] });
  for (const name of ['bar', 'gone', 'InnerPrinter']) saved.add(bluetooth(name));
  saved.add(bluetooth('pocket', 'Sunmi v2'));
  const check = async () => {
    const checked = TestBed.inject(PrinterPresence).check();
    await vi.runAllTimersAsync();
    await checked;
    return flags();
  };

  simulator.set({ bluetooth: 'off' });
  expect(await check()).toEqual([true, true, true, true]);
  simulator.set({ bluetooth: 'on' });
  // This stop never ends and doesn't reach the simulator. The next search can start once the limit
  // for stopping has passed, so the calls below show two starts but one stop.
  vi.spyOn(TestBed.inject(EpsonPrinters), 'stopDiscover').mockReturnValueOnce(new Promise(() => undefined));
  expect(await check()).toEqual([false, true, false, false]);
  expect(await check()).toEqual([false, true, false, false]);
  const searches = simulator.calls.map(({ name }) => name).filter((name) => name.endsWith('Discover'));
  expect(searches).toEqual(['epson.startDiscover', 'epson.startDiscover', 'epson.stopDiscover']);
});
