/*
 * Runs planPrint on short lists of printers and compares the result with lines of text. Two
 * documents are enough: a receipt that fits templates 3 and 12, and a drinks ticket for template
 * 7. Each row of the table gives the request's options, the printers and the expected lines.
 * Because a printer's name spells out its templates, a line such as "7: drinks" shows both the
 * assignment and its outcome.
 */
import { expect, it } from 'vitest';
import { type PrinterConnectionType, PrintLayoutType } from '../core/app-constants';
import { planPrint, type PrintJob } from './print-plan';

const job = (page: string, templateIds: readonly number[]): PrintJob => ({
  page: () => Promise.resolve(page),
  templateIds,
});
const receipt = job('receipt', [3, 12]);
const drinks = job('drinks', [7]);

/**
 * Creates a printer whose name lists the templates that are assigned to it. For example, "7x2 3" prints two copies of
 * template 7 and one copy of template 3.
 */
function printer(connectionType: PrinterConnectionType, printerName: string) {
  const templates = printerName.split(' ').map((assignment) => {
    // "7x2" becomes 7 and 2. For "3" the second part is missing, so `copies` is 1. The default
    // replaces only a missing part, so "3x0" keeps its 0 copies.
    const [id = 0, copies = 1] = assignment.split('x').map(Number);
    return { id, copies };
  });
  return { connectionType, printerName, templates };
}

it.each([
  ['the receipt goes to the print dialog if there is no printer', {}, [], ['receipt']],
  [
    'each document goes to the printer with its template',
    {},
    [printer('Ethernet', '3x2'), printer('Ethernet', '7')],
    ['3x2: receipt receipt', '7: drinks'],
  ],
  [
    'a printer gets its documents in the order of its templates',
    {},
    [printer('Ethernet', '7x2 3')],
    ['7x2 3: drinks drinks receipt'],
  ],
  [
    'the receipt also goes to a printer with the other sale template',
    {},
    [printer('Ethernet', '12')],
    ['12: receipt'],
  ],
  [
    'the receipt goes to the print dialog if all printers are for kitchen tickets',
    {},
    [printer('Ethernet', '7')],
    ['7: drinks', 'receipt'],
  ],
  ['a printer that is set to 0 copies gets nothing', {}, [printer('Ethernet', '3x0')], ['receipt']],
  [
    'documents for Bluetooth and USB printers go to the print dialog',
    {},
    [printer('Bluetooth', '7x2'), printer('USB', '3')],
    ['drinks', 'receipt'],
  ],
  [
    'a receipt for a USB printer goes to the print dialog, even if Epson’s SDK knows the model',
    {},
    [{ ...printer('USB', '3'), printerModel: 'TM-T20' }],
    ['receipt'],
  ],
  [
    'an A4 receipt goes to the print dialog',
    { layout: PrintLayoutType.A4 },
    [printer('Ethernet', '3 7')],
    ['3 7: drinks', 'receipt'],
  ],
  [
    'a reprint has only one copy',
    { isReprint: true },
    [printer('Ethernet', '3x2'), printer('Ethernet', '3 12')],
    ['3x2: receipt', '3 12: receipt'],
  ],
])('chooses where each document is printed: %s', async (_, request, printers, expected) => {
  // The reprint has no tickets. All other rows include the drinks, even if no printer has template
  // 7, and planPrint then has to drop them.
  const tickets = 'isReprint' in request ? [] : [drinks];
  // The row's options come last, so their `isReprint` replaces the `false` before them.
  const plan = planPrint({ receipt, tickets, isReprint: false, ...request }, printers);
  const pagesOf = (jobs: readonly PrintJob[]) => Promise.all(jobs.map(({ page }) => page()));
  const driven = plan.byPrinter.map(
    async ({ printer, papers }) => `${printer.printerName}: ${(await pagesOf(papers)).join(' ')}`,
  );
  // The printers' lines come first, then one line for each document in the print dialog, so a
  // document in the wrong place or order fails the test.
  expect([...(await Promise.all(driven)), ...(await pagesOf(plan.forPrintDialog))]).toEqual(expected);
});
