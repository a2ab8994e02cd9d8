import { inject, Injector, Service } from '@angular/core';
import { Store } from '@ngxs/store';
import { fetchAhead } from '../core/timing/fetch-ahead';
import { MessageService } from '../core/messages/message-service';
import { injectText } from '../core/text/inject-text';
import type { PrintJob } from '../printing/print-plan';
import { PrintService } from '../printing/print-service';
import { SALE_RECEIPT_ID, SALE_RECEIPT_TYPE } from '../printing/print-template';
import { SavedPrinters } from '../printing/saved/saved-printers';
import type { TemplatePrintJob } from './split-invoice-by-templates';
import { SharedState } from '../state/shared-state';
import type { StoredInvoice } from './receipt-documents';

const loadDocuments = fetchAhead(() => import('./receipt-documents'));

/** A print dialog stops everything else: first the payment page closes and the cashier sees that it is sold. */
const HEAD_START_MS = 500;

/** Prints receipts. */
@Service()
export class ReceiptPrinter {
  private readonly injector = inject(Injector);
  private readonly printing = inject(PrintService);
  private readonly printers = inject(SavedPrinters);
  private readonly store = inject(Store);
  private readonly messages = inject(MessageService);
  private readonly text = injectText();

  constructor() {
    fetchAhead(async () => (await this.documents()).prepare());
  }

  /**
   * Nobody waits for it, and it never fails: a sale is over whatever a printer does. A new sale comes with what the
   * kitchen has to make of it, if anything; without that it is a reprint.
   */
  print(invoice: StoredInvoice, tickets?: readonly TemplatePrintJob[]): void {
    this.putOnPaper(invoice, tickets).catch((error: unknown) => {
      console.error('A receipt can’t be printed.', error);
      void this.messages.error(this.text('The receipt can’t be printed.'));
    });
  }

  private async putOnPaper(
    invoice: StoredInvoice,
    tickets: readonly TemplatePrintJob[] | undefined,
  ): Promise<void> {
    const headStart = new Promise((resolve) => setTimeout(resolve, HEAD_START_MS));
    const documents = await this.documents();
    const [page, layout] = await Promise.all([documents.saleReceipt(invoice), documents.layoutOf(invoice)]);
    const orders = tickets && (await this.kitchenOrders(invoice, tickets));
    await headStart;
    if (orders) await this.printing.printSale({ page, templateIds: this.saleTemplateIds() }, orders, layout);
    else await this.printing.print(page, layout);
  }

  /** Only those that a printer waits for. */
  private async kitchenOrders(
    invoice: StoredInvoice,
    tickets: readonly TemplatePrintJob[],
  ): Promise<readonly PrintJob[]> {
    const documents = await this.documents();
    const held = this.printers.active().flatMap(({ templates = [] }) => templates.map(({ id }) => id));
    const wanted = tickets.filter(({ template }) => held.includes(template.id));
    return Promise.all(
      wanted.map(async ({ template, variantIds }) => ({
        page: await documents.kitchenTicket(invoice, template, variantIds),
        templateIds: [template.id],
      })),
    );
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
