import type { ConfigRow } from '../offline/database/database-schema';
import type { LocalDatabase } from '../offline/database/local-database';
import { isOutdated, type RememberedPaper } from '../printing/papers/paper';
import type { SavedPrinter } from '../printing/saved/saved-printer';
import type { StoredInvoice } from './receipt-documents';
import type { TemplatePrintJob } from './kitchen-tickets';

/*
 * What is still to print of sales, returns and finished shifts. Each has a note in the merchant's own database, sales
 * and returns from the transaction that ends their payment, until all its papers are out, or the cashier lets go of
 * them.
 */

const PREFIX = 'paper/';

interface Note {
  /** milliseconds */
  readonly notedAt: number;
  /** Missing until they were given to their printers. */
  readonly papers?: readonly NotedPaper[];
  /** What earlier versions have noted instead. */
  readonly open?: readonly EarlierShare[];
}

interface SaleNote extends Note {
  readonly invoice: StoredInvoice;
  /** what the kitchen makes of a sale; a return has none */
  readonly tickets?: readonly TemplatePrintJob[];
}

/** Of a finished shift. The back end gives its report only once: it waits until somebody has it on paper. */
export interface ReportNote extends Note {
  readonly report: { readonly id: string; readonly title: string; readonly page: string };
}

export type PaperNote = SaleNote | ReportNote;

type NotedPaper = Omit<RememberedPaper, 'job'> & { readonly templateId: number };

/** What a printer hadn't taken whole. What was out is missing, wherever it was. */
interface EarlierShare {
  readonly printer: SavedPrinter;
  readonly state: 'waiting' | 'underWay' | 'stopped';
  readonly isDoubtful: boolean;
  readonly templateIds: readonly number[];
}

/** As it stands on the receipt. */
export function printedNumber(invoice: StoredInvoice): string {
  return String(
    'lineItems' in invoice ? invoice.invoiceNumber : (invoice.displayInvoiceNumber ?? invoice.invoiceNumber),
  );
}

export function paperNote(invoice: StoredInvoice, tickets?: readonly TemplatePrintJob[]): ConfigRow {
  return rowOf({ notedAt: Date.now(), invoice, tickets });
}

export function rowOf(note: PaperNote): ConfigRow {
  return { key: keyOf(note), value: note };
}

export function keyOf(note: PaperNote): string {
  return PREFIX + ('report' in note ? `report ${note.report.id}` : printedNumber(note.invoice));
}

/** In the order in which they were written. */
export async function readPaperNotes({ config }: LocalDatabase): Promise<readonly PaperNote[]> {
  const rows = await config.where('key').startsWith(PREFIX).toArray();
  const { late = [], current = [] } = Object.groupBy(
    rows.map(({ value }) => value as PaperNote),
    (note) => (isLate(note) ? 'late' : 'current'),
  );
  await config.bulkDelete(late.map(keyOf));
  return current.toSorted((one, other) => one.notedAt - other.notedAt);
}

/** Nothing once all its papers are over. */
export async function findPaperNote({ config }: LocalDatabase, key: string): Promise<PaperNote | undefined> {
  return (await config.get(key))?.value as PaperNote | undefined;
}

export async function notePapers(
  { config }: LocalDatabase,
  note: PaperNote,
  papers: readonly RememberedPaper[],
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

/** Nothing until they were given to their printers. */
export function papersOf({ papers, open }: PaperNote): readonly NotedPaper[] | undefined {
  return papers ?? open?.flatMap(fromEarlierShare);
}

/** The same may be out on another printer, of which nothing is known: whoever prints it again looks first. */
function fromEarlierShare({ printer, state, templateIds }: EarlierShare): readonly NotedPaper[] {
  const isTried = state !== 'waiting';
  const paper = { place: printer, isDoubtful: isTried, failures: isTried ? 1 : 0 } as const;
  return templateIds.map((templateId) => ({ ...paper, templateId, state: isTried ? 'stopped' : 'waiting' }));
}

function isLate(note: PaperNote): boolean {
  return isOutdated({ notedAt: note.notedAt, isLasting: 'report' in note });
}
