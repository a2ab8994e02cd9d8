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
    const [id = 0, copies = 1] = assignment.split('x').map(Number);
    return { id, copies };
  });
  return { connectionType, printerName, templates };
}

it.each([
  ['without a printer', {}, [], ['receipt']],
  [
    'with a printer for each template',
    {},
    [printer('Ethernet', '3x2'), printer('Ethernet', '7')],
    ['3x2: receipt receipt', '7: drinks'],
  ],
  [
    'in the order of the printer’s templates',
    {},
    [printer('Ethernet', '7x2 3')],
    ['7x2 3: drinks drinks receipt'],
  ],
  ['with another template for sales', {}, [printer('Ethernet', '12')], ['12: receipt']],
  ['with a printer for kitchen tickets only', {}, [printer('Ethernet', '7')], ['7: drinks', 'receipt']],
  ['with a printer that is set to 0 copies', {}, [printer('Ethernet', '3x0')], ['receipt']],
  [
    'with Bluetooth and USB printers',
    {},
    [printer('Bluetooth', '7x2'), printer('USB', '3')],
    ['drinks', 'receipt'],
  ],
  [
    'for an A4 receipt',
    { layout: PrintLayoutType.A4 },
    [printer('Ethernet', '3 7')],
    ['3 7: drinks', 'receipt'],
  ],
  ['for a reprint', { isReprint: true }, [printer('Ethernet', '3x2')], ['3x2: receipt']],
])('sends receipts and kitchen tickets to the right printers: %s', async (_, request, printers, expected) => {
  const tickets = 'isReprint' in request ? [] : [drinks];
  const plan = planPrint({ receipt, tickets, isReprint: false, ...request }, printers);
  const pagesOf = (jobs: readonly PrintJob[]) => Promise.all(jobs.map(({ page }) => page()));
  const driven = plan.byPrinter.map(
    async ({ printer, papers }) => `${printer.printerName}: ${(await pagesOf(papers)).join(' ')}`,
  );
  expect([...(await Promise.all(driven)), ...(await pagesOf(plan.forPrintDialog))]).toEqual(expected);
});
