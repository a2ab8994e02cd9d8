import { DOCUMENT } from '@angular/common';
import { DestroyRef, inject, Service } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent } from 'rxjs';
import type { LocalDatabase } from '../offline/database/local-database';
import type { PaperOrder } from '../printing/papers/paper';
import { PrinterPapers } from '../printing/papers/printer-papers';
import { keyOf, notePapers, type PaperNote, printedNumber } from './paper-notes';

/** A print dialog stops everything else: first the page closes and the cashier sees what has been done. */
const HEAD_START_MS = 500;

interface OpenOrder {
  readonly order: PaperOrder;
  /** Lets other tabs have the order. */
  readonly release: () => void;
}

/**
 * The sales, returns and reports that this tab prints. With the till open in several tabs, each order belongs to one
 * of them: to the tab that prints it and, once a printer has failed, to the tab that came to the front last.
 */
@Service()
export class NotedOrders {
  private readonly papers = inject(PrinterPapers);
  private readonly document = inject(DOCUMENT);
  private readonly tabs = new BroadcastChannel('tab in front');
  private readonly ended = new Promise<void>((resolve) => inject(DestroyRef).onDestroy(resolve));

  private readonly begun = new Set<string>();
  /** Orders whose papers aren't all out, by the names of their locks. */
  private readonly open = new Map<string, OpenOrder>();

  /** When this tab last came to the front, in milliseconds. */
  private inFrontSince = 0;
  /** Locks of the orders that another tab has asked for when it came to the front. */
  private wanted: ReadonlySet<string> = new Set();

  constructor() {
    fromEvent<MessageEvent<number>>(this.tabs, 'message')
      .pipe(takeUntilDestroyed())
      .subscribe(({ data: since }) => {
        if (since > this.inFrontSince) this.stepBack();
      });
    inject(DestroyRef).onDestroy(() => this.tabs.close());
  }

  /** Makes other tabs give up their failed papers. Call `printOnce` for each order afterwards to take them over. */
  comeToFront(): void {
    // A tab may start, or be started again, behind the one that sells.
    if (this.document.hidden) return;
    this.inFrontSince = Date.now();
    this.wanted = new Set();
    this.tabs.postMessage(this.inFrontSince);
  }

  /**
   * Prints each order once, however often and in how many tabs this is called for it. Where `print` fails, nothing was
   * printed, as for whoever signs out right after a sale: the next sign-in goes on with it, as a restart would.
   */
  async printOnce(
    database: LocalDatabase,
    note: PaperNote,
    print: (order: PaperOrder) => Promise<void>,
  ): Promise<void> {
    // Numbers of two merchants may be the same.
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
          // Another tab would find the earlier note and print these papers again.
          this.open.delete(id);
        }
        if (papers.length === 0) release();
        else this.leaveIfWanted(id);
      },
    };
    this.open.set(id, { order, release });

    try {
      // Other tabs wait for the lock, and go on with what a closed tab has left.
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

  /** Another tab is in front now. That tab doesn't know the orders that begin here later, so these stay. */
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
