import { isControlledByApp, type PrintJob } from '../print-plan';
import { keyOf, type SavedPrinter } from '../saved/saved-printer';

/**
 * Where a document is printed: directly on a saved printer, through the device's print dialog, or on the built-in
 * printer of a payment device.
 */
export type PrintPlace = SavedPrinter | 'print screen' | 'payment device';

/**
 * Documents that couldn't be printed are dropped after this time, which is the length of a shift. By then, the customer
 * has left and the kitchen doesn't need the ticket any more.
 */
const LIFE_MS = 12 * 3_600_000;

/** A sale, return or report whose documents are printed. Each copy of a document is a `Printout`. */
export interface PrintOrder {
  /** The order number that the cashier and the kitchen see. */
  readonly number?: string;
  /** The title of a document that has no order number, such as a report. */
  readonly title?: string;
  /** The name that identifies the merchant whose documents are printed. The default is the signed-in merchant. */
  readonly merchant?: string;
  /** When the app was asked to print these documents, in milliseconds since 1970. */
  readonly notedAt: number;
  /**
   * Whether the documents are kept until they are printed, even after a sign-out or a long time. This is `true` for
   * reports, because the back end sends each report only once.
   */
  readonly neverExpires?: boolean;
  /**
   * The print dialog opens only after this promise has resolved. The dialog blocks the app, and the cashier first has
   * to see that the sale is complete.
   */
  readonly mayOpenDialog?: Promise<unknown>;
  /**
   * Stores the order's documents and their states on the device, so that the app can continue to print after a restart.
   * An empty array means that all documents are done. The returned promise never rejects, because a storage error must
   * not prevent printing.
   */
  readonly remember?: (printouts: readonly Printout[]) => Promise<void>;
}

export interface PlannedPrintout {
  /** The document to print. Two printouts with the same `job` object are copies of the same document. */
  readonly job: PrintJob;
  readonly place: PrintPlace;
}

/**
 * One copy of a document, together with its printing state. The app stores this data on the device until all documents
 * of the same sale, return or report are printed or no longer needed.
 */
export interface StoredPrintout extends PlannedPrintout {
  /**
   * "waiting": the document hasn't been printed yet.
   * "underWay": the document is being printed.
   * "stopped": printing has failed. The document is printed again only if the cashier asks for it.
   * "over": the document has been printed or isn't needed any more.
   */
  readonly state: 'waiting' | 'underWay' | 'stopped' | 'over';
  /**
   * `true` if the app doesn't know whether the whole document was printed, for example because the connection to the
   * printer failed during printing. The cashier then has to look at the paper.
   */
  readonly isDoubtful: boolean;
  /**
   * How many attempts to print this document have failed. After the first failure, the cashier sees a warning and
   * decides whether to try again.
   */
  readonly failures: number;
}

export interface Printout extends StoredPrintout {
  readonly id: string;
  readonly order: PrintOrder;
  /**
   * The back end's name for the merchant that printed this document. Only this merchant's users see warnings about the
   * document. `null` if no merchant was signed in.
   */
  readonly merchant: string | null;
}

export function isOutdated({ notedAt, neverExpires }: Pick<PrintOrder, 'notedAt' | 'neverExpires'>): boolean {
  return !neverExpires && Date.now() - notedAt > LIFE_MS;
}

export function idOf(place: PrintPlace): string {
  return typeof place === 'string' ? place : (keyOf(place) ?? '');
}

/**
 * Chooses where to print a document again after a failure. Keeps the previous printer if the document's template is
 * still assigned to it. Otherwise, chooses another printer with this template, but never one that already has a copy of
 * the document. Prefers printers without an error. Returns `undefined` if there is no suitable printer.
 *
 * `printouts` contains all documents of the same order, including those that are done.
 */
export function placeToPrintAgain(
  { place, job }: Printout,
  printouts: readonly Printout[],
  printers: readonly SavedPrinter[],
): PrintPlace | undefined {
  if (typeof place === 'string') return place;
  const places = printers
    .filter(({ templates = [] }) => templates.some(({ id }) => job.templateIds.includes(id)))
    .toSorted((one, other) => Number(one.configErr ?? false) - Number(other.configErr ?? false))
    .map((printer) => (isControlledByApp(printer) ? printer : 'print screen'));
  const given = printouts.filter((other) => other.job === job).map((other) => idOf(other.place));
  return (
    places.find((other) => idOf(other) === idOf(place)) ??
    places.find((other) => !given.includes(idOf(other)))
  );
}
