import { DestroyRef, inject, Service } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { firstValueFrom } from 'rxjs';
import { SessionEvents } from '../core/session/session-events';
import type { LocalDatabase } from '../offline/database/local-database';
import type { PaperOrder } from '../printing/papers/paper';
import { keyOf, notePapers, type PaperNote, printedNumber } from './paper-notes';

/** A print dialog stops everything else: first the page closes and the cashier sees what has been done. */
const HEAD_START_MS = 500;

/** What this run of the till prints of all that has a note. */
@Service()
export class NotedOrders {
  private readonly begun = new Set<string>();
  private readonly signedOut = inject(SessionEvents).signedOut.pipe(takeUntilDestroyed());
  private readonly ended = new Promise<void>((resolve) => inject(DestroyRef).onDestroy(resolve));

  /**
   * Each is printed once, whoever asks first, also with the till open in several tabs. Where `print` fails, nothing was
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
    try {
      // Held while any of its papers is open. Other tabs wait for that, and go on with what a closed one has left.
      await navigator.locks.request(id, async () => {
        const { promise: over, resolve } = Promise.withResolvers<undefined>();
        const order = orderOf(database, note, () => resolve(undefined));
        // A report waits for whoever signs in next, maybe in another tab.
        const left = order.isLasting
          ? firstValueFrom(this.signedOut, { defaultValue: undefined })
          : this.ended;
        await Promise.race([print(order).then(() => over), left]);
      });
    } catch (error) {
      this.begun.delete(id);
      throw error;
    }
  }
}

function orderOf(database: LocalDatabase, note: PaperNote, over: () => void): PaperOrder {
  return {
    number: numberOf(note),
    merchant: database.name,
    isLasting: 'report' in note,
    mayOpenScreen: new Promise((resolve) => setTimeout(resolve, HEAD_START_MS)),
    remember: async (papers) => {
      await notePapers(database, note, papers).catch((error: unknown) =>
        console.error('After a restart, papers may come twice.', error),
      );
      if (papers.length === 0) over();
    },
  };
}

function numberOf(note: PaperNote): string {
  if ('report' in note) return note.report.title;
  return String(note.invoice.orderNumber ?? printedNumber(note.invoice));
}
