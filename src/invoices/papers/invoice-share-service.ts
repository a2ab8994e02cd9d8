/*
 * Turns an HTML page into a PDF file and passes it to the device's file sharing, with the
 * converter loaded on demand through `fetchAhead`.
 */
import { inject, Service } from '@angular/core';
import { fetchAhead } from '../../core/timing/fetch-ahead';
import { FileSharing } from '../../platform/device/file-sharing';

const loadPdf = fetchAhead(() => import('./page-to-pdf'));

/** Sends documents to other apps. */
@Service()
export class InvoiceShareService {
  private readonly files = inject(FileSharing);

  /** Takes a whole HTML document. */
  async generatePdfandShare(page: string): Promise<void> {
    const { pageToPdf } = await loadPdf();
    // The name is the current time in milliseconds, so documents made at different moments differ
    // in name.
    const file = new File([await pageToPdf(page)], `${Date.now()}.pdf`, { type: 'application/pdf' });
    await this.files.share(file, { message: 'Here is your Invoice in pdf form', subject: 'Invoice' });
  }
}
