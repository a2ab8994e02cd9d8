import type { ConfigRow } from '../offline/database/database-schema';
import type { LocalDatabase } from '../offline/database/local-database';
import { isOutdated, type StoredPrintout } from '../printing/printouts/printout';
import type { SavedPrinter } from '../printing/saved/saved-printer';
import type { TemplatePrintJob } from './kitchen-tickets';
import type { StoredInvoice } from './receipt-documents';

/*
 * Notes about the sales, returns and shift reports that still have to be printed. They are stored in the merchant's
 * database, so that the app can print them after a restart. The note of a sale or return is written in the same
 * transaction that ends its payment. A note is deleted when its documents have been printed or the cashier has
 * dismissed them.
 */

const PREFIX = 'paper/';

interface Note {
  /** When the note was written, in milliseconds since 1970. */
  readonly notedAt: number;
  /** The state of each document. Missing until the documents have been given to their printers. */
  readonly papers?: readonly NotedPrintout[];
  /** The field that earlier versions of the app wrote instead of `papers`. */
  readonly open?: readonly EarlierShare[];
}

interface SaleNote extends Note {
  readonly invoice: StoredInvoice;
  /** The kitchen tickets of a sale. Missing for a return. */
  readonly tickets?: readonly TemplatePrintJob[];
}

/** The report of a finished shift. The back end gives it only once, so the note is kept until the report is printed. */
export interface ReportNote extends Note {
  readonly report: { readonly id: string; readonly title: string; readonly page: string };
}

export type PrintNote = SaleNote | ReportNote;

type NotedPrintout = Omit<StoredPrintout, 'job'> & { readonly templateId: number };

/**
 * The documents that a printer hadn't completely printed, as earlier versions of the app stored them. Printed documents
 * aren't listed.
 */
interface EarlierShare {
  readonly printer: SavedPrinter;
  readonly state: 'waiting' | 'underWay' | 'stopped';
  readonly isDoubtful: boolean;
  readonly templateIds: readonly number[];
}

/** Returns the invoice number as it is printed on the receipt. */
export function printedNumber(invoice: StoredInvoice): string {
  return String(
    'lineItems' in invoice ? invoice.invoiceNumber : (invoice.displayInvoiceNumber ?? invoice.invoiceNumber),
  );
}

export function createPrintNote(invoice: StoredInvoice, tickets?: readonly TemplatePrintJob[]): ConfigRow {
  return rowOf({ notedAt: Date.now(), invoice, tickets });
}

export function rowOf(note: PrintNote): ConfigRow {
  return { key: keyOf(note), value: note };
}

export function keyOf(note: PrintNote): string {
  return PREFIX + ('report' in note ? `report ${note.report.id}` : printedNumber(note.invoice));
}

/** Returns the notes in the order in which they were written, and deletes those that are too old. */
export async function readPrintNotes({ config }: LocalDatabase): Promise<readonly PrintNote[]> {
  const rows = await config.where('key').startsWith(PREFIX).toArray();
  const { late = [], current = [] } = Object.groupBy(
    rows.map(({ value }) => value as PrintNote),
    (note) => (isLate(note) ? 'late' : 'current'),
  );
  await config.bulkDelete(late.map(keyOf));
  return current.toSorted((one, other) => one.notedAt - other.notedAt);
}

/** Returns `undefined` if all documents of this order are done. */
export async function findPrintNote({ config }: LocalDatabase, key: string): Promise<PrintNote | undefined> {
  return (await config.get(key))?.value as PrintNote | undefined;
}

export async function updatePrintNote(
  { config }: LocalDatabase,
  note: PrintNote,
  papers: readonly StoredPrintout[],
): Promise<void> {
  if (papers.length === 0) {
    await config.delete(keyOf(note));
    return;
  }
  const noted = papers.map(({ job, place, state, isDoubtful, failures }) => ({
    ...{ place, state, isDoubtful, failures },
    templateId: job.templateIds[0] ?? 0,
  }));
  await config.put(rowOf({ ...note, papers: noted, open: undefined }));
}

/** Returns `undefined` if the documents haven't been given to their printers yet. */
export function printoutsOf({ papers, open }: PrintNote): readonly NotedPrintout[] | undefined {
  return papers ?? open?.flatMap(fromEarlierShare);
}

/**
 * Converts a record of an earlier version. It doesn't say what other printers have printed, so the cashier has to check
 * before a document is printed again.
 */
function fromEarlierShare({ printer, state, templateIds }: EarlierShare): readonly NotedPrintout[] {
  const isTried = state !== 'waiting';
  const printout = { place: printer, isDoubtful: isTried, failures: isTried ? 1 : 0 } as const;
  return templateIds.map((templateId) => ({
    ...printout,
    templateId,
    state: isTried ? 'stopped' : 'waiting',
  }));
}

function isLate(note: PrintNote): boolean {
  return isOutdated({ notedAt: note.notedAt, neverExpires: 'report' in note });
}
