import { isDriven, type PrintJob } from '../print-plan';
import { keyOf, type SavedPrinter } from '../saved/saved-printer';

/** A printer that the app drives, or what the device has itself: a screen to choose a printer on, or its own paper. */
export type PrintPlace = SavedPrinter | 'print screen' | 'payment device';

/** After a shift, no customer waits for a receipt any more, and the kitchen no longer cooks the order. */
const LIFE_MS = 12 * 3_600_000;

/** What papers belong to: a sale, a return, a report or any other document. */
export interface PaperOrder {
  /** the order number, as the cashier and the kitchen know it */
  readonly number?: string;
  /** names a document without an order number */
  readonly title?: string;
  /** Whose it is; missing for who is signed in. */
  readonly merchant?: string;
  /** when the document was made, in milliseconds */
  readonly notedAt: number;
  /** The back end gives a report only once: its papers wait through sign-outs, and however long it takes. */
  readonly isLasting?: boolean;
  /** What goes to the print screen waits for it. */
  readonly mayOpenScreen?: Promise<unknown>;
  /** Writes down what becomes of its papers; gets none once all are over. Never fails: paper comes out all the same. */
  readonly remember?: (papers: readonly Paper[]) => Promise<void>;
}

export interface PlannedPaper {
  /** Copies are the same job again. */
  readonly job: PrintJob;
  readonly place: PrintPlace;
}

/** As it is written down. */
export interface RememberedPaper extends PlannedPaper {
  /**
   * "stopped": its place has failed, and nothing more is tried until somebody asks for it; then it is "waiting" again.
   * "over": it is out, or nobody needs it any more.
   */
  readonly state: 'waiting' | 'underWay' | 'stopped' | 'over';
  /** The printer stood still on it: it may be out all the same. */
  readonly isDoubtful: boolean;
  /** From the first one on the cashier knows of it, and it is printed only when somebody asks for it. */
  readonly failures: number;
}

export interface Paper extends RememberedPaper {
  readonly id: string;
  readonly order: PaperOrder;
  /** Whoever signs in at another shop doesn't see it. */
  readonly merchant: string | null;
}

export function isOutdated({ notedAt, isLasting }: Pick<PaperOrder, 'notedAt' | 'isLasting'>): boolean {
  return !isLasting && Date.now() - notedAt > LIFE_MS;
}

export function idOf(place: PrintPlace): string {
  return typeof place === 'string' ? place : (keyOf(place) ?? '');
}

/**
 * Where a paper is printed again: on its own printer while that holds the template, else on one that does now and
 * wasn't given the same paper, if possible one that works. `papers` has all of its order, also those that are over.
 */
export function placeToPrintAgain(
  { place, job }: Paper,
  papers: readonly Paper[],
  printers: readonly SavedPrinter[],
): PrintPlace | undefined {
  if (typeof place === 'string') return place;
  const places = printers
    .filter(({ templates = [] }) => templates.some(({ id }) => job.templateIds.includes(id)))
    .toSorted((one, other) => Number(one.configErr ?? false) - Number(other.configErr ?? false))
    .map((printer) => (isDriven(printer) ? printer : 'print screen'));
  const given = papers.filter((other) => other.job === job).map((other) => idOf(other.place));
  return (
    places.find((other) => idOf(other) === idOf(place)) ??
    places.find((other) => !given.includes(idOf(other)))
  );
}
