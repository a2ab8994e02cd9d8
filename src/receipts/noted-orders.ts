import { Service } from '@angular/core';
import type { LocalDatabase } from '../offline/database/local-database';
import type { PaperOrder } from '../printing/papers/paper';
import { keyOf, notePapers, type PaperNote, printedNumber } from './paper-notes';

/** A print dialog stops everything else: first the page closes and the cashier sees what has been done. */
const HEAD_START_MS = 500;

/** What this run of the till prints of all that has a note. */
@Service()
export class NotedOrders {
  private readonly begun = new Set<string>();

  /**
   * Each is printed once, whoever asks first. Where `print` fails, nothing was printed, as for whoever signs out right
   * after a sale: the next sign-in goes on with it, as a restart would.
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
      await print(orderOf(database, note));
    } catch (error) {
      this.begun.delete(id);
      throw error;
    }
  }
}

function orderOf(database: LocalDatabase, note: PaperNote): PaperOrder {
  return {
    number: numberOf(note),
    merchant: database.name,
    isLasting: 'report' in note,
    mayOpenScreen: new Promise((resolve) => setTimeout(resolve, HEAD_START_MS)),
    remember: (papers) =>
      notePapers(database, note, papers).catch((error: unknown) =>
        console.error('After a restart, papers may come twice.', error),
      ),
  };
}

function numberOf(note: PaperNote): string {
  if ('report' in note) return note.report.title;
  return String(note.invoice.orderNumber ?? printedNumber(note.invoice));
}
