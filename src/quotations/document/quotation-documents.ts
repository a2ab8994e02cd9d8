import { inject, Service } from '@angular/core';
import { PrintLayoutType } from '../../core/app-constants';
import { answerOf } from '../../core/http/answer-of';
import { MessageService } from '../../core/messages/message-service';
import { injectText } from '../../core/text/inject-text';
import { fetchAhead } from '../../core/timing/fetch-ahead';
import { RunningActions } from '../../core/timing/running-actions';
import { environment } from '../../environments/environment';
import { InvoiceShareService } from '../../invoices/documents/invoice-share-service';
import { PrintService } from '../../printing/print-service';
import { StoredPictures } from '../../receipts/pictures/stored-pictures';
import type { Quotation } from '../quotation';
import { QuotationService } from '../quotation-service';

const loadDocument = fetchAhead(() => import('./quotation-document'));

/**
 * Prints and shares quotations. This also works offline for quotations on the quotation list page, because the page has
 * loaded all their data.
 */
@Service()
export class QuotationDocuments {
  private readonly quotations = inject(QuotationService);
  private readonly printing = inject(PrintService);
  private readonly sharing = inject(InvoiceShareService);
  private readonly pictures = inject(StoredPictures);
  private readonly messages = inject(MessageService);
  private readonly text = injectText();

  private readonly underWay = new RunningActions();

  isPrinting({ id }: Quotation): boolean {
    return this.underWay.has(`print ${id}`);
  }

  isSharing({ id }: Quotation): boolean {
    return this.underWay.has(`share ${id}`);
  }

  print(quotation: Quotation): Promise<void> {
    return this.prepare(`print ${quotation.id}`, () => this.printDocument(quotation));
  }

  share(quotation: Quotation): Promise<void> {
    return this.prepare(`share ${quotation.id}`, async () =>
      this.sharing.generatePdfandShare(await this.documentOf(quotation)),
    );
  }

  /**
   * Loads and prints a quotation that was just created. If the quotation can't be printed, a message asks the cashier
   * to print it from the list of quotations.
   */
  async printSaved(id: number): Promise<void> {
    try {
      await this.printDocument(await answerOf(this.quotations.getQuote(id)));
    } catch (error) {
      console.error(`Quotation ${id} could not be printed.`, error);
      const text = 'The quotation is saved but was not printed. Print it from the list of quotations.';
      await this.messages.error(this.text(text), 5_000);
    }
  }

  private async prepare(tap: string, work: () => Promise<void>): Promise<void> {
    try {
      await this.underWay.run(tap, work);
    } catch (error) {
      console.error('A quotation could not be printed or shared.', error);
      await this.messages.failure();
    }
  }

  private async printDocument(quotation: Quotation): Promise<void> {
    await this.printing.print(await this.documentOf(quotation), PrintLayoutType.A4);
  }

  private async documentOf(quotation: Quotation): Promise<string> {
    const [{ buildQuotationHtml }, logo] = await Promise.all([
      loadDocument(),
      this.pictures.urlOf(wholeAddress(quotation.companyLogoUrl)),
    ]);
    return buildQuotationHtml(quotation, logo);
  }
}

/** Returns the absolute URL of an image. The back end may send the URL of one of its own images without the host. */
function wholeAddress(address: string | null | undefined): string | undefined {
  const backEnd = environment.hosts.find(({ prefix }) => prefix === '/api')?.target ?? '';
  return address ? URL.parse(address, new URL(backEnd, document.baseURI))?.href : undefined;
}
