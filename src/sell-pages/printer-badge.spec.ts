/*
 * Checks `printerBadge` with one list of printers per row, including the empty list and lists that
 * mix several states.
 */
import { expect, it } from 'vitest';
import type { PrinterConnectionType } from '../core/app-constants';
import type { SavedPrinter } from '../printing/saved/saved-printer';
import { printerBadge } from './printer-badge';

/**
 * Has a template by default, so only `configErr` can spoil the result. The "Kitchen" printer has
 * no templates, yet a failed printer beside it still gives "danger", not "warning".
 */
const printer = (connectionType: PrinterConnectionType, configErr = false): SavedPrinter => ({
  connectionType,
  configErr,
  templates: [{ id: 3, copies: 1 }],
});

it.each<[string, SavedPrinter[], string]>([
  ['red if there is no printer', [], 'danger'],
  ['yellow if a printer has no templates', [printer('Ethernet'), { printerName: 'Kitchen' }], 'warning'],
  [
    'red if one of several printers has failed',
    [printer('Ethernet', true), printer('USB'), { printerName: 'Kitchen' }],
    'danger',
  ],
  ['green if all printers work', [printer('Bluetooth'), printer('Ethernet')], 'success'],
])('shows the status of the printers as a coloured dot on the printer button: %s', (_, printers, badge) => {
  expect(printerBadge(printers)).toBe(badge);
});
