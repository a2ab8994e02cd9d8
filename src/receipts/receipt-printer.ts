import { inject, Injector, Service } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Store } from '@ngxs/store';
import { type Subscription, takeUntil } from 'rxjs';
import { MessageService } from '../core/messages/message-service';
import { SessionEvents } from '../core/session/session-events';
import { injectText } from '../core/text/inject-text';
import { fetchAhead, queueFetch } from '../core/timing/fetch-ahead';
import { LocalDatabase } from '../offline/database/local-database';
import { MerchantLeftError, MerchantRuns } from '../offline/merchant-run';
import { PrintQueue } from '../printing/outputs/print-queue';
import type { PrintRequest } from '../printing/print-plan';
import { PrintService } from '../printing/print-service';
import type { PrintOrder } from '../printing/printouts/printout';
import { PrintoutSender } from '../printing/printouts/printout-sender';
import { SharedState } from '../state/shared-state';
import type { TemplatePrintJob } from './kitchen-tickets';
import { OrdersToPrint } from './orders-to-print';
import { findPrintNote, keyOf, type PrintNote, printoutsOf, readPrintNotes } from './print-notes';
import type { StoredInvoice } from './receipt-documents';

const loadDocuments = fetchAhead(() => import('./receipt-documents'));

/** Prints the receipts of new sales and returns, and the kitchen tickets of sales. */
@Service()
export class ReceiptPrinter {
  private readonly injector = inject(Injector);
  private readonly printing = inject(PrintService);
  private readonly printouts = inject(PrintoutSender);
  private readonly orders = inject(OrdersToPrint);
  private readonly queue = inject(PrintQueue);
  private readonly runs = inject(MerchantRuns);
  private readonly store = inject(Store);
  private readonly messages = inject(MessageService);
  private readonly text = injectText();

  private readonly signedOut = inject(SessionEvents).signedOut.pipe(takeUntilDestroyed());

  private preparation: Subscription | undefined;

  constructor() {
    this.signedOut.subscribe(() => (this.preparation = undefined));
  }

  /**
   * Prints a receipt and its kitchen tickets in the background. Never throws, because a printer problem must not affect
   * the sale. If `tickets` is missing, the invoice is treated as a return, and only one copy of the receipt is printed,
   * whatever the printer's settings say. So for a sale, always pass a list, even an empty one.
   */
  print(invoice: StoredInvoice, tickets?: readonly TemplatePrintJob[]): void {
    const note = { notedAt: Date.now(), invoice, tickets };
    void this.tell(LocalDatabase.getDB().then((database) => this.printFromNote(database, note)));
  }

  /**
   * Prints the documents that were still waiting when the app was closed or the user signed out. If an earlier attempt
   * failed, or it isn't certain whether a document was printed, warns the cashier instead of printing it.
   */
  async recover(): Promise<void> {
    this.preparation ??= this.prepareReceipts();
    try {
      const { database } = await this.runs.begin();
      this.orders.takeOverOrders();
      this.printouts.closeOutdated();
      for (const note of await readPrintNotes(database)) {
        void this.tell(this.printFromNote(database, note));
      }
    } catch (error) {
      if (!(error instanceof MerchantLeftError))
        console.error('Unprinted documents could not be loaded.', error);
    }
  }

  /**
   * Loads the texts and pictures for receipts in advance. Loads them again whenever the receipt templates change,
   * because the templates contain the URLs of pictures.
   */
  private prepareReceipts(): Subscription {
    return this.store
      .select(SharedState.getTemplateSettings)
      .pipe(takeUntil(this.signedOut))
      .subscribe(() => void queueFetch(async () => (await this.documents()).prepare()));
  }

  private printFromNote(database: LocalDatabase, note: PrintNote): Promise<void> {
    return this.orders.printOnce(database, note, async (order) => {
      if (!database.isCurrent) throw new MerchantLeftError();
      // The database contains a note about these documents until they are printed. If the note is missing, another
      // browser tab has already printed them.
      const left = await findPrintNote(database, keyOf(note));
      await (left ? this.printDocuments(order, left) : order.remember?.([]));
    });
  }

  private async printDocuments(order: PrintOrder, note: PrintNote): Promise<void> {
    // Create the documents of only one order at a time, so that the printers receive the orders in the right sequence.
    const request = await this.queue.add('noted papers', () => this.requestFor(note));
    const printouts = printoutsOf(note);
    if (!printouts) {
      await this.printing.printOrder(request, order);
      return;
    }
    const jobs = [request.receipt, ...request.tickets];
    const remembered = printouts.flatMap(({ templateId, ...printout }) => {
      const job = jobs.find(({ templateIds }) => templateIds.includes(templateId));
      return job ? { ...printout, job } : [];
    });
    this.printouts.restore(order, remembered);
  }

  private async requestFor(note: PrintNote): Promise<PrintRequest> {
    if ('report' in note) return this.printing.singlePage(note.report.page);
    const { invoice, tickets } = note;
    const documents = await this.documents();
    return {
      receipt: {
        page: () => documents.saleReceipt(invoice),
        templateIds: this.printing.receiptTemplateIds(),
      },
      tickets: (tickets ?? []).map(({ template, variantIds }) => ({
        page: () => documents.kitchenTicket(invoice, template, variantIds),
        templateIds: [template.id],
        name: template.name,
        isForKitchen: true,
      })),
      layout: await documents.layoutOf(invoice),
      isReprint: !tickets,
    };
  }

  private tell(work: Promise<void>): Promise<void> {
    return work.catch((error: unknown) => {
      if (error instanceof MerchantLeftError) return;
      console.error('A receipt could not be printed.', error);
      void this.messages.error(this.text('The receipt could not be printed. Print it from Invoices.'));
    });
  }

  private async documents() {
    const { ReceiptDocuments } = await loadDocuments();
    return this.injector.get(ReceiptDocuments);
  }
}
