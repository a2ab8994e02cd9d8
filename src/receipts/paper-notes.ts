import type { ConfigRow } from '../offline/database/database-schema';
import type { LocalDatabase } from '../offline/database/local-database';
import type { OpenPapers } from '../printing/papers/printer-papers';
import type { StoredInvoice } from './receipt-documents';
import type { TemplatePrintJob } from './kitchen-tickets';

/*
 * What is still to print of sales and returns. Each has a note in the merchant's own database from the transaction
 * that ends its payment until all its papers are out, or the cashier lets go of them.
 */

const PREFIX = 'paper/';
/** A shift later nobody waits for a receipt, nor for what the kitchen would make of a ticket. */
const LIFE_MS = 12 * 3_600_000;

export interface PaperNote {
  /** milliseconds */
  readonly notedAt: number;
  readonly invoice: StoredInvoice;
  /** what the kitchen makes of a sale; a return has none */
  readonly tickets?: readonly TemplatePrintJob[];
  /** What printers haven't taken whole. Missing until the papers were given to them. */
  readonly open?: readonly (Pick<OpenPapers, 'printer' | 'state' | 'isDoubtful'> & {
    /** a template of each paper */
    readonly templateIds: readonly number[];
  })[];
}

/** As it stands on the receipt. */
export function printedNumber(invoice: StoredInvoice): string {
  return String(
    'lineItems' in invoice ? invoice.invoiceNumber : (invoice.displayInvoiceNumber ?? invoice.invoiceNumber),
  );
}

export function paperNote(invoice: StoredInvoice, tickets?: readonly TemplatePrintJob[]): ConfigRow {
  const value: PaperNote = { notedAt: Date.now(), invoice, tickets };
  return { key: keyOf(invoice), value };
}

/** In the order of their sales. */
export async function readPaperNotes({ config }: LocalDatabase): Promise<readonly PaperNote[]> {
  const rows = await config.where('key').startsWith(PREFIX).toArray();
  const notes = rows.map(({ value }) => value as PaperNote);
  const [late = [], current = []] = [true, false].map((isLate) =>
    notes.filter(({ notedAt }) => Date.now() - notedAt > LIFE_MS === isLate),
  );
  await config.bulkDelete(late.map(({ invoice }) => keyOf(invoice)));
  return current.toSorted((one, other) => one.notedAt - other.notedAt);
}

export async function noteOpenPapers(
  { config }: LocalDatabase,
  invoice: StoredInvoice,
  papers: readonly OpenPapers[],
): Promise<void> {
  if (papers.length === 0) {
    await config.delete(keyOf(invoice));
    return;
  }
  const open: PaperNote['open'] = papers.map(({ printer, state, isDoubtful, papers: jobs }) => ({
    printer,
    state,
    isDoubtful,
    templateIds: jobs.flatMap(({ templateIds }) => templateIds.slice(0, 1)),
  }));
  await config.where({ key: keyOf(invoice) }).modify((row, kept) => {
    kept.value = { ...row, value: { ...(row.value as PaperNote), open } };
  });
}

function keyOf(invoice: StoredInvoice): string {
  return PREFIX + printedNumber(invoice);
}
