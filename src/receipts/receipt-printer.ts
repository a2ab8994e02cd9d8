import { inject, Injector, Service } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Store } from '@ngxs/store';
import { firstValueFrom, takeUntil } from 'rxjs';
import { PrintLayoutType } from '../core/app-constants';
import { fetchAhead, fetchInTurn } from '../core/timing/fetch-ahead';
import { MessageService } from '../core/messages/message-service';
import { SessionEvents } from '../core/session/session-events';
import { injectText } from '../core/text/inject-text';
import { LocalDatabase } from '../offline/database/local-database';
import { MerchantLeftError, MerchantRuns } from '../offline/merchant-run';
import { type PaperOrder, PrinterPapers } from '../printing/papers/printer-papers';
import type { PrintRequest } from '../printing/print-plan';
import { PrintService } from '../printing/print-service';
import { SALE_RECEIPT_ID, SALE_RECEIPT_TYPE } from '../core/settings/print-template';
import { noteOpenPapers, type PaperNote, printedNumber, readPaperNotes } from './paper-notes';
import type { TemplatePrintJob } from './kitchen-tickets';
import { SharedState } from '../state/shared-state';
import type { StoredInvoice } from './receipt-documents';

const loadDocuments = fetchAhead(() => import('./receipt-documents'));

/** A print dialog stops everything else: first the payment page closes and the cashier sees that it is sold. */
const HEAD_START_MS = 500;

/** Prints the receipts of new sales and returns, and what the kitchen has to make of a sale. */
@Service()
export class ReceiptPrinter {
  private readonly injector = inject(Injector);
  private readonly printing = inject(PrintService);
  private readonly papers = inject(PrinterPapers);
  private readonly runs = inject(MerchantRuns);
  private readonly store = inject(Store);
  private readonly messages = inject(MessageService);
  private readonly text = injectText();

  private readonly signedOut = inject(SessionEvents).signedOut.pipe(takeUntilDestroyed());

  /** The numbers of all that this run of the till prints. */
  private readonly begun = new Set<string>();
  private recovery: Promise<void> | undefined;

  constructor() {
    this.signedOut.subscribe(() => (this.recovery = undefined));
  }

  /**
   * Nobody waits for it, and it never fails: a sale is over whatever a printer does. A return comes without
   * tickets, and once, however many copies a sale has.
   */
  print(invoice: StoredInvoice, tickets?: readonly TemplatePrintJob[]): void {
    this.begun.add(printedNumber(invoice));
    this.putOnPaper(invoice, tickets).catch((error: unknown) => {
      console.error('A receipt can’t be printed.', error);
      void this.messages.error(this.text('The receipt can’t be printed.'));
    });
  }

  /** Prints what the last run of the till hasn't begun to print, and reports what may be out or has failed. */
  recover(): Promise<void> {
    return (this.recovery ??= this.goOn());
  }

  private async goOn(): Promise<void> {
    this.prepareReceipts();
    const signedOut = firstValueFrom(this.signedOut, { defaultValue: undefined });
    try {
      const run = await this.runs.begin();
      // Until then other tabs wait. They go on with what this one leaves.
      await run.alone('papers', async () => {
        for (const note of await readPaperNotes(run.database)) {
          if (!this.begun.has(printedNumber(note.invoice))) await this.goOnWith(note);
        }
        await signedOut;
      });
    } catch (error) {
      if (!(error instanceof MerchantLeftError)) console.error('Old papers can’t be read.', error);
    }
  }

  /** Again with the templates, which come with the first sell page and name pictures. */
  private prepareReceipts(): void {
    this.store
      .select(SharedState.getTemplateSettings)
      .pipe(takeUntil(this.signedOut))
      .subscribe(() => void fetchInTurn(async () => (await this.documents()).prepare()));
  }

  private async goOnWith({ invoice, tickets, open }: PaperNote): Promise<void> {
    if (!open) {
      this.print(invoice, tickets);
      return;
    }
    this.begun.add(printedNumber(invoice));
    const { receipt, tickets: orders } = await this.requestFor(invoice, tickets);
    const jobs = [receipt, ...orders];
    const shares = open.map(({ templateIds, ...share }) => ({
      ...share,
      papers: templateIds.flatMap((id) => jobs.find((job) => job.templateIds.includes(id)) ?? []),
    }));
    this.papers.goOn(await this.orderOf(invoice), shares);
  }

  private async putOnPaper(
    invoice: StoredInvoice,
    tickets: readonly TemplatePrintJob[] | undefined,
  ): Promise<void> {
    const headStart = new Promise((resolve) => setTimeout(resolve, HEAD_START_MS));
    const order = await this.orderOf(invoice);
    const request = await this.requestFor(invoice, tickets).catch((error: unknown) => {
      // Whoever signs out right after a sale: the next sign-in goes on with it, as a restart would.
      this.begun.delete(printedNumber(invoice));
      throw error;
    });
    await this.printing.printOrder(request, order, headStart);
  }

  private async requestFor(
    invoice: StoredInvoice,
    tickets: readonly TemplatePrintJob[] | undefined,
  ): Promise<PrintRequest> {
    const documents = await this.documents();
    return {
      receipt: {
        page: () => documents.saleReceipt(invoice),
        templateIds: tickets ? this.saleTemplateIds() : [SALE_RECEIPT_ID],
      },
      tickets: (tickets ?? []).map(({ template, variantIds }) => ({
        page: () => documents.kitchenTicket(invoice, template, variantIds),
        templateIds: [template.id],
      })),
      isA4: (await documents.layoutOf(invoice)) === PrintLayoutType.A4,
      isReprint: !tickets,
    };
  }

  private async orderOf(invoice: StoredInvoice): Promise<PaperOrder> {
    const database = await LocalDatabase.getDB();
    return {
      number: String(invoice.orderNumber ?? printedNumber(invoice)),
      remember: (open) =>
        noteOpenPapers(database, invoice, open).catch((error: unknown) =>
          console.error('After a restart, papers may come twice.', error),
        ),
    };
  }

  private saleTemplateIds(): readonly number[] {
    const templates = this.store.selectSnapshot(SharedState.getTemplateSettings);
    const ids = templates.filter(({ typeId }) => typeId === SALE_RECEIPT_TYPE).map(({ id }) => id);
    return [SALE_RECEIPT_ID, ...ids];
  }

  private async documents() {
    const { ReceiptDocuments } = await loadDocuments();
    return this.injector.get(ReceiptDocuments);
  }
}
