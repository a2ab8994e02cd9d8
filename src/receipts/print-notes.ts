import type { ConfigRow } from '../offline/database/database-schema';
import type { LocalDatabase } from '../offline/database/local-database';
import { isOutdated, type StoredPrintout } from '../printing/printouts/printout';
import type { SavedPrinter } from '../printing/saved/saved-printer';
import type { TemplatePrintJob } from './kitchen-tickets';
import type { StoredInvoice } from './receipt-documents';

/*
 * A print note says that a sale, a return or a shift report still has to be printed. The notes are stored on the
 * device, in the merchant's database, so that the app can print the documents after a restart.
 *
 * For a sale or return, a single database transaction completes the payment and writes the note. So the receipt is
 * printed even if the app crashes right after the payment. A note is deleted when each of its documents has been
 * printed or isn't needed any more.
 */

const PREFIX = 'paper/';

interface Note {
  /** When printing was requested, in milliseconds since 1970. After 12 hours, a receipt isn't printed any more. */
  readonly notedAt: number;
  /** Each document with its printer and its state, such as "waiting". Missing until the app has chosen the printers. */
  readonly papers?: readonly NotedPrintout[];
  /**
   * The documents that still have to be printed, as stored by earlier versions of the app. Newer versions store them in
   * `papers`.
   */
  readonly open?: readonly EarlierShare[];
}

interface SaleNote extends Note {
  readonly invoice: StoredInvoice;
  /** The kitchen tickets of a sale. Missing for a return. */
  readonly tickets?: readonly TemplatePrintJob[];
}

/**
 * A shift report that still has to be printed. The app keeps each report until it is printed, because the back end
 * sends a report only once.
 */
export interface ReportNote extends Note {
  readonly report: { readonly id: string; readonly title: string; readonly page: string };
}

export type PrintNote = SaleNote | ReportNote;

type NotedPrintout = Omit<StoredPrintout, 'job'> & { readonly templateId: number };

/** The unprinted documents for one printer, as earlier versions of the app stored them. */
interface EarlierShare {
  readonly printer: SavedPrinter;
  readonly state: 'waiting' | 'underWay' | 'stopped';
  readonly isDoubtful: boolean;
  readonly templateIds: readonly number[];
}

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

/**
 * Returns the stored notes about unprinted receipts and reports, the oldest first. If a receipt is more than 12 hours
 * old, its note is deleted instead, because the customer has left the shop.
 */
export async function readPrintNotes({ config }: LocalDatabase): Promise<readonly PrintNote[]> {
  const rows = await config.where('key').startsWith(PREFIX).toArray();
  const { late = [], current = [] } = Object.groupBy(
    rows.map(({ value }) => value as PrintNote),
    (note) => (isLate(note) ? 'late' : 'current'),
  );
  await config.bulkDelete(late.map(keyOf));
  return current.toSorted((one, other) => one.notedAt - other.notedAt);
}

/**
 * Returns the stored note about the unprinted documents of a sale, return or report. Returns `undefined` if nothing is
 * left to print.
 */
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

/**
 * Returns the documents of a sale, return or report, each with its printer and its state, such as "waiting". Returns
 * `undefined` if the app hasn't chosen the printers yet.
 */
export function printoutsOf({ papers, open }: PrintNote): readonly NotedPrintout[] | undefined {
  return papers ?? open?.flatMap(fromEarlierShare);
}

/**
 * Converts the print status of documents, as stored by an earlier version of the app, to the current format. The old
 * format doesn't say which documents were printed, only whether printing had started. If it had, the cashier is asked
 * to check all the documents.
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
