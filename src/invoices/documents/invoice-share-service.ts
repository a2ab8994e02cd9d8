import { inject, Service } from '@angular/core';
import { fetchAhead } from '../../core/timing/fetch-ahead';
import { FileSharing } from '../../platform/device/file-sharing';
import { PrintQueue } from '../../printing/outputs/print-queue';

const loadPdf = fetchAhead(() => import('./page-to-pdf'));

/**
 * Shares documents with other apps. If a share dialog is already open, the next document waits until the dialog is
 * closed.
 */
@Service()
export class InvoiceShareService {
  private readonly files = inject(FileSharing);
  private readonly queue = inject(PrintQueue);

  /** Converts a complete HTML document to a PDF file and opens the share dialog for it. */
  async generatePdfandShare(page: string): Promise<void> {
    await this.queue.add('sharing', async () => {
      const { pageToPdf } = await loadPdf();
      const file = new File([await pageToPdf(page)], `${Date.now()}.pdf`, { type: 'application/pdf' });
      await this.files.share(file, { message: 'Here is your Invoice in pdf form', subject: 'Invoice' });
    });
  }
}
