import { DOCUMENT } from '@angular/common';
import { DestroyRef, inject, Service } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent } from 'rxjs';
import type { LocalDatabase } from '../offline/database/local-database';
import type { PrintOrder } from '../printing/printouts/printout';
import { PrintoutSender } from '../printing/printouts/printout-sender';
import { keyOf, updatePrintNote, type PrintNote, printedNumber } from './print-notes';

/**
 * After a sale, the app waits this many milliseconds before it opens the print dialog. The dialog blocks the app, so
 * the cashier first needs time to see that the sale is complete.
 */
const HEAD_START_MS = 500;

interface OpenOrder {
  readonly order: PrintOrder;
  /** Releases the lock that stops other browser tabs from printing the order. */
  readonly release: () => void;
}

/**
 * Makes sure that each order is printed by only one browser tab, even if the app is open in several tabs. An "order" is
 * a sale, a return or a report that has to be printed. If printing fails, the tab to which the user last switched takes
 * over the order.
 */
@Service()
export class OrdersToPrint {
  private readonly printouts = inject(PrintoutSender);
  private readonly document = inject(DOCUMENT);
  private readonly tabs = new BroadcastChannel('tab in front');
  private readonly ended = new Promise<void>((resolve) => inject(DestroyRef).onDestroy(resolve));

  private readonly startedIds = new Set<string>();
  /**
   * The orders that this browser tab still has to print. Each key is the name of the lock that stops other tabs from
   * printing the order.
   */
  private readonly open = new Map<string, OpenOrder>();

  /**
   * When this browser tab last asked the other tabs to hand over their unprinted orders, in milliseconds since 1970.
   * The tab asks each time that it comes to the front. 0 if it has never asked.
   */
  private inFrontSince = 0;
  /** The IDs of the orders that another browser tab wants to print instead of this tab. */
  private requestedIds: ReadonlySet<string> = new Set();

  constructor() {
    fromEvent<MessageEvent<number>>(this.tabs, 'message')
      .pipe(takeUntilDestroyed())
      .subscribe(({ data: since }) => {
        if (since > this.inFrontSince) this.handOverOrders();
      });
    inject(DestroyRef).onDestroy(() => this.tabs.close());
  }

  /**
   * Asks the other browser tabs to hand over the orders that they have failed to print. This method doesn't print
   * anything. To print the orders in this tab, call `printOnce` afterwards for each unprinted order in the database.
   */
  takeOverOrders(): void {
    // Only the visible tab takes over unprinted orders from other tabs, so that the cashier sees the warning if an
    // order can't be printed.
    if (this.document.hidden) return;
    this.inFrontSince = Date.now();
    this.requestedIds = new Set();
    this.tabs.postMessage(this.inFrontSince);
  }

  /**
   * Prints an order only once, even if this method is called several times or in several browser tabs.
   *
   * If `print` fails before anything has been printed, for example because the user signs out right after a sale, the
   * returned promise rejects. The app prints the order after the next sign-in or restart.
   */
  async printOnce(
    database: LocalDatabase,
    note: PrintNote,
    print: (order: PrintOrder) => Promise<void>,
  ): Promise<void> {
    // Include the merchant's database in the ID, because two merchants may have the same invoice number. The ID is also
    // the name of the lock that stops two tabs from printing the same order.
    const id = `${database.name}/${keyOf(note)}`;
    if (this.startedIds.has(id)) return;
    this.startedIds.add(id);

    const { promise: released, resolve } = Promise.withResolvers<undefined>();
    const release = () => {
      this.open.delete(id);
      resolve(undefined);
    };
    const order: PrintOrder = {
      ...namesOf(note),
      merchant: database.name,
      notedAt: note.notedAt,
      neverExpires: 'report' in note,
      mayOpenDialog: new Promise((open) => setTimeout(open, HEAD_START_MS)),
      remember: async (printouts) => {
        try {
          await updatePrintNote(database, note, printouts);
        } catch (error) {
          console.error('A print order could not be updated. A restart may print it again.', error);
          // Forget the order, but don't unlock it for other browser tabs. The database couldn't be updated, so it still
          // lists the printed documents as unprinted, and another tab would print them again.
          this.open.delete(id);
          return;
        }
        if (printouts.length === 0) release();
        else this.releaseIfRequested(id);
      },
    };
    this.open.set(id, { order, release });

    try {
      // If several tabs want to print this order, only the tab with the lock prints it. If the tab with the lock is
      // closed, another tab gets the lock and prints the remaining documents.
      await navigator.locks.request(id, async () => {
        const printed = print(order).then(() => {
          this.releaseIfRequested(id);
          return released;
        });
        await Promise.race([printed, this.ended]);
      });
    } catch (error) {
      this.open.delete(id);
      this.startedIds.delete(id);
      throw error;
    }
  }

  /**
   * Lets another browser tab print the orders that this tab failed to print. Called when the user switches to that tab.
   * Orders that are added after the switch stay with this tab, because the other tab looks for unprinted orders only
   * once, right after the switch.
   */
  private handOverOrders(): void {
    this.requestedIds = new Set(this.open.keys());
    for (const id of this.requestedIds) this.releaseIfRequested(id);
  }

  private releaseIfRequested(id: string): void {
    const open = this.open.get(id);
    if (!open || !this.requestedIds.has(id) || !this.printouts.releaseOrder(open.order)) return;
    this.startedIds.delete(id);
    open.release();
  }
}

function namesOf(note: PrintNote): Pick<PrintOrder, 'number' | 'title'> {
  if ('report' in note) return { title: note.report.title };
  const { orderNumber } = note.invoice;
  return orderNumber ? { number: String(orderNumber) } : { title: printedNumber(note.invoice) };
}
