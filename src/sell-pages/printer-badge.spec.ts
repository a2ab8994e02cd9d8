import { expect, it } from 'vitest';
import type { PrinterConnectionType } from '../core/app-constants';
import type { SavedPrinter } from '../printing/saved/saved-printer';
import { printerBadge } from './printer-badge';

const printer = (connectionType: PrinterConnectionType, configErr = false): SavedPrinter => ({
  connectionType,
  configErr,
  templates: [{ id: 3, copies: 1 }],
});

it.each<[string, SavedPrinter[], string]>([
  ['none', [], 'danger'],
  ['one that prints nothing', [printer('Ethernet', true), { printerName: 'Kitchen' }], 'warning'],
  ['a broken one beside one that works', [printer('Ethernet', true), printer('USB')], 'danger'],
  ['all in reach', [printer('Bluetooth'), printer('Ethernet')], 'success'],
])('%s', (_, printers, badge) => {
  expect(printerBadge(printers)).toBe(badge);
});
