import { inject, Injector, Service } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { fetchAhead } from '../core/fetch-ahead';
import { MessageService } from '../core/messages/message-service';
import { PrintService } from '../printing/print-service';
import type { StoredInvoice } from './receipt-documents';

const loadDocuments = fetchAhead(() => import('./receipt-documents'));

/** A print dialog stops everything else: first the payment page closes and the cashier sees that it is sold. */
const HEAD_START_MS = 500;

/** Prints receipts. */
@Service()
export class ReceiptPrinter {
  private readonly injector = inject(Injector);
  private readonly printing = inject(PrintService);
  private readonly messages = inject(MessageService);
  private readonly translate = inject(TranslateService);

  constructor() {
    fetchAhead(async () => (await this.documents()).prepare());
  }

  /** Nobody waits for it, and it never fails: a sale is over whatever a printer does. */
  print(invoice: StoredInvoice): void {
    this.putOnPaper(invoice).catch((error: unknown) => {
      console.error('A receipt can’t be printed.', error);
      void this.messages.error(this.translate.instant('The receipt can’t be printed.') as string);
    });
  }

  private async putOnPaper(invoice: StoredInvoice): Promise<void> {
    const headStart = new Promise((resolve) => setTimeout(resolve, HEAD_START_MS));
    const page = await (await this.documents()).saleReceipt(invoice);
    await headStart;
    await this.printing.print(page);
  }

  private async documents() {
    const { ReceiptDocuments } = await loadDocuments();
    return this.injector.get(ReceiptDocuments);
  }
}
