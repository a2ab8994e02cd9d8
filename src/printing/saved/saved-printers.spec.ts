/*
 * Runs the list of saved printers against the browser's real `localStorage`, so the tests check
 * both what the service returns and what it has stored. Writing to the storage directly plays the
 * part of another tab or of an earlier version of the app. Printers are matched by a key made from
 * their target, address or USB IDs, and several cases depend on which of these fields a printer
 * has.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { SessionEvents } from '../../core/session/session-events';
import { LocalKey } from '../../core/storage/storage-keys';
import type { SavedPrinter } from './saved-printer';
import { SavedPrinters } from './saved-printers';

let saved: SavedPrinters;

beforeEach(() => {
  // The service reads the stored list while it is being created, so the storage has to be emptied
  // before the injection.
  localStorage.clear();
  saved = TestBed.inject(SavedPrinters);
});

const stored = () => JSON.parse(localStorage.getItem(LocalKey.savedPrinters) ?? '[]') as SavedPrinter[];
const counter: SavedPrinter = {
  connectionType: 'Ethernet',
  printerName: 'Counter',
  printerAddress: '10.0.0.5',
};
const pocket: SavedPrinter = { connectionType: 'Bluetooth', printerName: 'Pocket', target: 'BT:01' };

it('saving a change to one printer does not overwrite what another tab has saved for other printers', () => {
  saved.add(counter);
  const elsewhere = { ...pocket, templates: [{ id: 7, copies: 1 }] };
  // This bypasses the service, whose list in memory still holds `counter` alone. A change based on
  // that list would lose `elsewhere`.
  localStorage.setItem(LocalKey.savedPrinters, JSON.stringify([counter, elsewhere]));

  saved.assignTemplates(counter, [{ id: 3, copies: 2 }]);
  saved.setPrinterConfigError(pocket, true);
  // Without an address or USB IDs there is no key, and no stored printer has exactly these fields,
  // so nothing changes.
  saved.setPrinterConfigError({ connectionType: 'USB' }, true);
  const expected = [
    { ...counter, templates: [{ id: 3, copies: 2 }] },
    { ...elsewhere, configErr: true },
  ];
  expect([saved.all(), stored()]).toEqual([expected, expected]);

  expect(saved.add({ ...counter, target: 'TCP:10.0.0.5' })).toBe(false);
  saved.remove(counter);
  expect(saved.all()).toEqual([expected[1]]);
  TestBed.inject(SessionEvents).signedOut.next();
  expect([saved.all(), stored()]).toEqual([[], []]);
});

it('ignores a saved printer if its data is damaged, and still loads the other printers', () => {
  const warned = vi.spyOn(console, 'warn').mockReturnValue();
  // `null` and 7 aren't objects, and the last entry has an empty template, so `counter` alone is
  // readable.
  localStorage.setItem(LocalKey.savedPrinters, JSON.stringify([null, 7, counter, { templates: [null] }]));
  saved.add(pocket);
  expect([saved.all(), stored()]).toEqual([
    [counter, pocket],
    [counter, pocket],
  ]);
  expect(warned).toHaveBeenCalled();
});

it('keeps a USB printer in the list when it is disconnected, but marks it as failed', () => {
  const plugged = { deviceName: 'Thermal', pid: 1, vid: 2 };
  const flags = () => saved.all().map(({ pid, configErr }) => [pid, configErr]);
  saved.attached(plugged);
  saved.detached({ printerName: 'Thermal' });
  expect(flags()).toEqual([[1, true]]);
  // The key is built as text, so the product ID '1' gives `usb 1:2`, just like the number 1. The
  // existing entry is updated and its error mark cleared.
  saved.attached({ ...plugged, pid: '1' });
  const otherModel = { deviceName: 'Thermal 2', pid: 3, vid: 2 };
  saved.attached(otherModel);
  saved.attached(otherModel);
  expect(flags()).toEqual([
    [1, false],
    [3, false],
  ]);
});

it('migrates the printers that earlier versions of the app have stored, without duplicates', () => {
  saved.add(counter);
  const keep = (connected: object, epson: object) => {
    localStorage.setItem(LocalKey.connectedPrinter, JSON.stringify(connected));
    localStorage.setItem(LocalKey.selectedBluetooth, JSON.stringify(epson));
    saved.migrateEarlierPrinters();
  };
  const usb = { connectionType: 'USB', printerName: 'Thermal', printerModel: '' };
  keep(
    { ...usb, printerPid: 1, printerVid: 2 },
    { bdAddress: '0A', printerSeries: 'TM-M30', deviceName: 'Epson' },
  );
  // The second printer here has the address of `counter`, which is already saved, so it isn't
  // added again.
  keep(
    { connectionType: 'Ethernet', printerModel: 'TM-T20', printerAddress: '10.0.0.6' },
    { ipAddress: '10.0.0.5', deviceName: 'Counter again' },
  );

  expect(stored()).toEqual([
    counter,
    { ...usb, pid: 1, vid: 2 },
    {
      connectionType: 'Bluetooth',
      printerAddress: '0A',
      printerModel: 'TM-M30',
      printerName: 'Epson',
      target: 'BT:0A',
    },
    {
      connectionType: 'Ethernet',
      printerAddress: '10.0.0.6',
      printerModel: 'TM-T20',
      printerName: 'TM-T20',
      target: 'TCP:10.0.0.6',
    },
  ]);
  expect(localStorage.getItem(LocalKey.connectedPrinter)).toBeNull();
});
