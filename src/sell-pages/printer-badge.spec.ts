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
  ['no printer', [], 'danger'],
  ['a printer that has nothing to print', [printer('Ethernet'), { printerName: 'Kitchen' }], 'warning'],
  [
    'a broken printer among others',
    [printer('Ethernet', true), printer('USB'), { printerName: 'Kitchen' }],
    'danger',
  ],
  ['printers that all work', [printer('Bluetooth'), printer('Ethernet')], 'success'],
])('gives the printer button the right colour for %s', (_, printers, badge) => {
  expect(printerBadge(printers)).toBe(badge);
});
