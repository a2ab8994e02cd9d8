import { inject, Service } from '@angular/core';
import { PrinterUnreachableError } from '../../platform/printers/network-printers';
import { PrintDialog } from '../../platform/printers/print-dialog';
import { PrintQueue } from './print-queue';

/**
 * Opens the device's print dialog, in which the user chooses a printer. The dialog can show only one document at a
 * time, so the documents are sent to it one after the other.
 */
@Service()
export class PrintDialogOutput {
  private readonly screen = inject(PrintDialog);
  private readonly queue = inject(PrintQueue);

  open(page: string): Promise<void> {
    return this.queue.add('print screen', async () => {
      try {
        await this.screen.open(page);
      } catch (error) {
        console.warn('The print dialog could not be opened.', error);
        throw new PrinterUnreachableError('print dialog', { cause: error });
      }
    });
  }

  /**
   * Opens the print dialog for each page in turn, and stops at the first failure. Each item of `pages` is a whole
   * document. Take the next item only after the dialog for the previous one has opened, because the caller marks a
   * document as printed as soon as the next one is taken.
   */
  async openAll(pages: AsyncIterable<string>): Promise<void> {
    for await (const page of pages) await this.open(page);
  }
}
