import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { AlertService } from '../../core/messages/alert-service';
import { MessageService } from '../../core/messages/message-service';
import { EpsonPrinters } from '../../platform/printers/epson-printers';
import { providePlatform } from '../../platform/platform';
import { type SimulatedEpsonPrinter, Simulator } from '../../platform/simulator';
import { EpsonOutput } from './epson-output';
import { PrinterPresence } from '../saved/printer-presence';
import type { SavedPrinter } from '../saved/saved-printer';
import { SavedPrinters } from '../saved/saved-printers';

const told: string[] = [];
let simulator: Simulator;
let saved: SavedPrinters;

beforeEach(() => {
  localStorage.clear();
  told.length = 0;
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
  simulator.set({ epsonPrinters: [], bluetooth: 'on' });
  vi.useRealTimers();
});

function epson(deviceName: string): SimulatedEpsonPrinter {
  return { deviceName, target: `BT:${deviceName}`, bdAddress: deviceName, ipAddress: '', macAddress: '' };
}

function bluetooth(printerName: string, printerModel = 'TM-M30'): SavedPrinter {
  return { connectionType: 'Bluetooth', printerName, printerModel, target: `BT:${printerName}` };
}

const pages = (...names: string[]) => names.map((jpeg) => ({ jpeg }));
const printed = () =>
  simulator.calls
    .filter(({ name }) => name === 'epson.printImage')
    .map(({ details }) => details as { target: string; picture: string })
    .map(({ target, picture }) => `${target} ${picture.replace('data:image/jpeg;base64,', '')}`);
const flags = () => saved.all().map(({ configErr }) => configErr);

it('prints on each Epson printer what is for it, also after one that was left connected or never answered', async () => {
  simulator.set({ epsonPrinters: [{ ...epson('stuck'), hangs: true }, epson('bar'), epson('kitchen')] });
  const names = ['stuck', 'bar', 'kitchen', '<b>off</b>'];
  for (const name of names) saved.add(bluetooth(name));
  vi.spyOn(TestBed.inject(EpsonPrinters), 'disconnectPrinter').mockRejectedValueOnce(new Error('Busy'));

  const output = TestBed.inject(EpsonOutput);
  const work = names.map((name) => output.printPictures(bluetooth(name), pages('receipt', 'ticket')));
  await vi.runAllTimersAsync();
  expect(await Promise.all(work)).toEqual([false, true, true, false]);
  expect(printed()).toEqual(['BT:bar receipt', 'BT:bar ticket', 'BT:kitchen receipt', 'BT:kitchen ticket']);
  expect(flags()).toEqual([true, false, false, true]);
  expect(told).toEqual([
    'stuck: The printer doesn’t go on. Look at its paper before you print again.',
    expect.stringMatching(/^&lt;b&gt;off&lt;\/b&gt; Connecting to printer failed/),
  ]);
});

it('knows which Bluetooth printers are in reach, as far as a search can tell', async () => {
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
  vi.spyOn(TestBed.inject(EpsonPrinters), 'stopDiscover').mockReturnValueOnce(new Promise(() => undefined));
  expect(await check()).toEqual([false, true, false, false]);
  expect(await check()).toEqual([false, true, false, false]);
  const searches = simulator.calls.map(({ name }) => name).filter((name) => name.endsWith('Discover'));
  expect(searches).toEqual(['epson.startDiscover', 'epson.startDiscover', 'epson.stopDiscover']);
});
