import { expect, it } from 'vitest';
import type { PrinterConnectionType } from '../core/app-constants';
import type { SavedPrinter } from '../printing/saved-printer';
import { type BluetoothKnowledge, printerBadge } from './printer-badge';

const printer = (connectionType: PrinterConnectionType, configErr = false): SavedPrinter => ({
  connectionType,
  configErr,
  printerName: 'Kitchen',
  isAssign: true,
  templates: [{ id: 3 }],
});
const idle = { ...printer('USB'), templates: [] };

it.each<[string, SavedPrinter[], BluetoothKnowledge, string | undefined]>([
  ['none', [], 'unchecked', 'danger'],
  ['one that prints nothing', [printer('Ethernet', true), idle], 'unchecked', 'warning'],
  ['a broken one in the network', [printer('Ethernet', true)], 'unchecked', 'danger'],
  ['a cable beside it', [printer('Ethernet', true), printer('USB')], 'unchecked', 'success'],
  ['Bluetooth before the search', [printer('Bluetooth', true)], 'unchecked', undefined],
  ['Bluetooth switched off', [printer('Bluetooth'), printer('USB')], 'off', 'danger'],
  ['any broken one after the search', [printer('Bluetooth'), printer('USB', true)], 'checked', 'danger'],
  ['all in reach', [printer('Bluetooth'), printer('Ethernet')], 'checked', 'success'],
])('%s', (_, printers, bluetooth, badge) => {
  expect(printerBadge(printers, bluetooth)).toBe(badge);
});
