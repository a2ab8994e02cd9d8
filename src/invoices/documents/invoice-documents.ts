import { inject, Injector, Service } from '@angular/core';
import { OverlayService } from '../../components/overlays/overlay-service';
import { InvoiceType } from '../../core/app-constants';
import { ApiService } from '../../core/back-end/api-service';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import { answerOf } from '../../core/http/answer-of';
import { MessageService } from '../../core/messages/message-service';
import { UsageEvents } from '../../core/session/usage-events';
import { injectText } from '../../core/text/inject-text';
import { fetchAhead } from '../../core/timing/fetch-ahead';
import { RunningActions } from '../../core/timing/running-actions';
import { PrintQueue } from '../../printing/outputs/print-queue';
import { PrintService } from '../../printing/print-service';
import { InvoiceHttpService } from '../invoice-http-service';
import type { ListedInvoice } from '../listed-invoice';
import { InvoiceShareService } from './invoice-share-service';

const loadPrintOption = fetchAhead(() => import('./print-option-component'));
const loadDocuments = fetchAhead(() => import('../../receipts/receipt-documents'));

/**
 * A card terminal's receipt is an HTML page that is at least as high as the screen, even if its text is shorter. This
 * style removes the extra height, so that the printer doesn't feed blank paper.
 */
const fitHeightToText = '<style>html { height: auto !important } body { min-height: 0 !important }</style>';

/** Prints and shares the receipts of past sales and returns, in the order in which the cashier asked for them. */
@Service()
export class InvoiceDocuments {
  private readonly invoices = inject(InvoiceHttpService);
  private readonly api = inject(ApiService);
  private readonly printing = inject(PrintService);
  private readonly sharing = inject(InvoiceShareService);
  private readonly connection = inject(OnlineOfflineService);
  private readonly overlays = inject(OverlayService);
  private readonly usage = inject(UsageEvents);
  private readonly messages = inject(MessageService);
  private readonly text = injectText();
  private readonly injector = inject(Injector);

  private readonly queue = inject(PrintQueue);
  private readonly underWay = new RunningActions();

  isPrinting({ id }: ListedInvoice): boolean {
    return this.underWay.has(`print ${id}`);
  }

  isSharing({ id }: ListedInvoice): boolean {
    return this.underWay.has(`share ${id}`);
  }

  print(invoice: ListedInvoice): Promise<void> {
    const type = invoice.kind === 'Return' ? InvoiceType.POS_RETURN : InvoiceType.POS_SALE;
    return this.prepare(`print ${invoice.id}`, async () => {
      if (invoice.cardPayment) this.usage.log('print_invoice', { action: 'click', type });
      const receipt = await this.chooseReceipt(invoice, this.text('Print'));
      if (receipt === 'invoice') {
        this.usage.log('print_invoice', { action: 'print', type });
        const { page, layout } = await this.invoicePage(invoice);
        await this.printing.print(page, layout, invoice.number);
      } else if (receipt) {
        await this.printing.print((await this.cardReceipt(receipt.receiptId)) + fitHeightToText);
      }
    });
  }

  share(invoice: ListedInvoice): Promise<void> {
    return this.prepare(`share ${invoice.id}`, async () => {
      if (invoice.cardPayment) this.usage.log('share_invoice', {});
      const receipt = await this.chooseReceipt(invoice, this.text('Share'));
      if (!receipt) return;
      const page =
        receipt === 'invoice'
          ? (await this.invoicePage(invoice)).page
          : await this.cardReceipt(receipt.receiptId);
      await this.sharing.generatePdfandShare(page);
    });
  }

  private async prepare(tap: string, work: () => Promise<void>): Promise<void> {
    if (!this.connection.isOnline) {
      await this.messages.offline();
      return;
    }
    try {
      await this.underWay.run(tap, work);
    } catch (error) {
      console.error('An invoice could not be printed or shared.', error);
      await this.messages.failure();
    }
  }

  /**
   * Returns which document to print or share. If the customer paid by card on a phone that works as a card terminal,
   * the cashier chooses between the invoice and the card terminal's receipt. Otherwise, there is only the invoice.
   * The result is `undefined` if the cashier cancels.
   */
  private async chooseReceipt(
    { cardPayment }: ListedInvoice,
    title: string,
  ): Promise<'invoice' | { readonly receiptId: string } | undefined> {
    const receiptId = cardPayment?.receiptId;
    if (receiptId === undefined) return 'invoice';
    const { PrintOptionComponent } = await loadPrintOption();
    const choice = await this.overlays.openSheet(PrintOptionComponent, { inputs: { title } });
    return choice === 'payment' ? { receiptId } : choice;
  }

  private invoicePage({ id }: ListedInvoice) {
    return this.queue.add('past invoices', async () => {
      const [{ ReceiptDocuments }, invoice] = await Promise.all([
        loadDocuments(),
        answerOf(this.invoices.getPosInvoiceById(id)),
      ]);
      const documents = this.injector.get(ReceiptDocuments);
      return { page: await documents.saleReceipt(invoice), layout: await documents.layoutOf(invoice) };
    });
  }

  private cardReceipt(receiptId: string): Promise<string> {
    return answerOf(this.api.getReceipt(receiptId));
  }
}
