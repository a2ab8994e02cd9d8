import { DOCUMENT } from '@angular/common';
import { DestroyRef, inject, Service } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent } from 'rxjs';
import type { LocalDatabase } from '../offline/database/local-database';
import type { PaperOrder } from '../printing/papers/paper';
import { PrinterPapers } from '../printing/papers/printer-papers';
import { keyOf, notePapers, type PaperNote, printedNumber } from './paper-notes';

/**
 * How long the print dialog waits after a sale. The dialog blocks the app, so the cashier first has to see that the
 * sale is done.
 */
const HEAD_START_MS = 500;

interface OpenOrder {
  readonly order: PaperOrder;
  /** Releases the order's lock, so that another tab can print the order. */
  readonly release: () => void;
}

/**
 * Keeps track of the sales, returns and reports that this tab prints. If the app is open in several tabs, each order is
 * printed by only one of them. If a printer fails, the order moves to the tab that the user opened last.
 */
@Service()
export class NotedOrders {
  private readonly papers = inject(PrinterPapers);
  private readonly document = inject(DOCUMENT);
  private readonly tabs = new BroadcastChannel('tab in front');
  private readonly ended = new Promise<void>((resolve) => inject(DestroyRef).onDestroy(resolve));

  private readonly begun = new Set<string>();
  /** The orders that aren't completely printed, by the names of their locks. */
  private readonly open = new Map<string, OpenOrder>();

  /** When the user last switched to this tab, in milliseconds since 1970. */
  private inFrontSince = 0;
  /** The locks of the orders that another tab has asked for, because the user has switched to it. */
  private wanted: ReadonlySet<string> = new Set();

  constructor() {
    fromEvent<MessageEvent<number>>(this.tabs, 'message')
      .pipe(takeUntilDestroyed())
      .subscribe(({ data: since }) => {
        if (since > this.inFrontSince) this.stepBack();
      });
    inject(DestroyRef).onDestroy(() => this.tabs.close());
  }

  /**
   * Asks the other tabs for the orders that they have failed to print. Call `printOnce` for each order afterwards to
   * take them over.
   */
  comeToFront(): void {
    // If this tab is hidden, the cashier sells in another one, which should keep its orders.
    if (this.document.hidden) return;
    this.inFrontSince = Date.now();
    this.wanted = new Set();
    this.tabs.postMessage(this.inFrontSince);
  }

  /**
   * Prints an order only once, even if several tabs call this method, or one tab several times. If `print` fails, for
   * example because the user signs out right after a sale, nothing has been printed yet. The order is then printed
   * after the next sign-in or restart.
   */
  async printOnce(
    database: LocalDatabase,
    note: PaperNote,
    print: (order: PaperOrder) => Promise<void>,
  ): Promise<void> {
    // Two merchants may use the same order number, so add the merchant's database to the name of the lock.
    const id = `${database.name}/${keyOf(note)}`;
    if (this.begun.has(id)) return;
    this.begun.add(id);

    const { promise: released, resolve } = Promise.withResolvers<undefined>();
    const release = () => {
      this.open.delete(id);
      resolve(undefined);
    };
    const order: PaperOrder = {
      ...namesOf(note),
      merchant: database.name,
      notedAt: note.notedAt,
      isLasting: 'report' in note,
      mayOpenScreen: new Promise((open) => setTimeout(open, HEAD_START_MS)),
      remember: async (papers) => {
        try {
          await notePapers(database, note, papers);
        } catch (error) {
          console.error('After a restart, papers may come twice.', error);
          // The note is outdated, so another tab would print these documents again. Without this entry, the order stays
          // in this tab.
          this.open.delete(id);
        }
        if (papers.length === 0) release();
        else this.leaveIfWanted(id);
      },
    };
    this.open.set(id, { order, release });

    try {
      // Other tabs wait for the lock. If this tab is closed, one of them prints the rest.
      await navigator.locks.request(id, async () => {
        const printed = print(order).then(() => {
          this.leaveIfWanted(id);
          return released;
        });
        await Promise.race([printed, this.ended]);
      });
    } catch (error) {
      this.open.delete(id);
      this.begun.delete(id);
      throw error;
    }
  }

  /**
   * The user has switched to another tab. Hand over the orders that this tab has so far. The other tab doesn't know
   * about later ones, so they stay here.
   */
  private stepBack(): void {
    this.wanted = new Set(this.open.keys());
    for (const id of this.wanted) this.leaveIfWanted(id);
  }

  private leaveIfWanted(id: string): void {
    const open = this.open.get(id);
    if (!open || !this.wanted.has(id) || !this.papers.leave(open.order)) return;
    this.begun.delete(id);
    open.release();
  }
}

function namesOf(note: PaperNote): Pick<PaperOrder, 'number' | 'title'> {
  if ('report' in note) return { title: note.report.title };
  const { orderNumber } = note.invoice;
  return orderNumber ? { number: String(orderNumber) } : { title: printedNumber(note.invoice) };
}
