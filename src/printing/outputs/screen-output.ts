import { inject, Service } from '@angular/core';
import { PrinterUnreachableError } from '../../platform/printers/network-printers';
import { PrintScreen } from '../../platform/printers/print-screen';
import { PrintQueue } from './print-queue';

/** Lets the user choose a printer, for one page after the other: a print screen shows one. */
@Service()
export class ScreenOutput {
  private readonly screen = inject(PrintScreen);
  private readonly queue = inject(PrintQueue);

  open(page: string): Promise<void> {
    return this.queue.add('print screen', async () => {
      try {
        await this.screen.open(page);
      } catch (error) {
        console.warn('The print screen can’t be opened.', error);
        throw new PrinterUnreachableError('print screen', { cause: error });
      }
    });
  }

  /** In this order, up to the first that fails. Asks for the next one once the last is shown. */
  async openAll(pages: AsyncIterable<string>): Promise<void> {
    for await (const page of pages) await this.open(page);
  }
}
