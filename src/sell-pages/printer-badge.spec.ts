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
  ['one that prints nothing', [printer('Ethernet'), { printerName: 'Kitchen' }], 'warning'],
  [
    'a broken one beside others',
    [printer('Ethernet', true), printer('USB'), { printerName: 'Kitchen' }],
    'danger',
  ],
  ['all in reach', [printer('Bluetooth'), printer('Ethernet')], 'success'],
])('shows the right badge if the printers are: %s', (_, printers, badge) => {
  expect(printerBadge(printers)).toBe(badge);
});
