import { inject, Service } from '@angular/core';
import { PrintScreen } from '../../platform/printers/print-screen';
import { PrintQueue } from './print-queue';

/** Lets the user choose a printer, for one page after the other: a print screen shows one. */
@Service()
export class ScreenOutput {
  private readonly screen = inject(PrintScreen);
  private readonly queue = inject(PrintQueue);

  open(page: string): Promise<void> {
    return this.queue.add('print screen', () => this.screen.open(page));
  }
}
