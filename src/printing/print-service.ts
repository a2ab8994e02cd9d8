import { inject, Service } from '@angular/core';
import type { PrintLayoutType } from '../core/app-constants';
import { CardTerminalService } from '../core/terminal/card-terminal-service';
import { Device } from '../platform/device/device';
import type { PrintOrder, PlannedPrintout } from './printouts/printout';
import { PrintoutSender } from './printouts/printout-sender';
import { planPrint, type PrintRequest, singlePage } from './print-plan';
import { SavedPrinters } from './saved/saved-printers';

/** Sends HTML documents to the right printers. */
@Service()
export class PrintService {
  private readonly terminals = inject(CardTerminalService);
  private readonly device = inject(Device);
  private readonly saved = inject(SavedPrinters);
  private readonly printouts = inject(PrintoutSender);

  /**
   * Prints one copy of a document on the printer for sale receipts, or opens the device's print dialog if the document
   * has the size A4. Resolves when the document has been passed on. If printing fails later, the user sees a warning.
   */
  async print(page: string, layout?: PrintLayoutType, title?: string): Promise<void> {
    await this.printOrder(singlePage(page, layout), { title, notedAt: Date.now() });
  }

  /** Prints a receipt and, for a new sale, the kitchen tickets on all printers that have their templates. */
  async printOrder(request: PrintRequest, order: PrintOrder): Promise<void> {
    await this.printouts.print(order, await this.plan(request));
  }

  private async plan(request: PrintRequest): Promise<readonly PlannedPrintout[]> {
    const { receipt } = request;
    await this.terminals.lookForPaymentDevice();
    // A payment device prints the receipt with its own printer. No other printer is used, and kitchen tickets aren't
    // printed.
    if (this.terminals.isPaymentDevice) return [{ job: receipt, place: 'payment device' }];

    const { byPrinter, forPrintDialog } = planPrint(request, this.saved.active());
    // The built-in printer of these devices isn't in the list of saved printers, but the print dialog can reach it.
    const isBuiltIn = forPrintDialog.length === 0 && (await this.device.isSunmi());
    return [
      ...byPrinter.flatMap(({ printer, papers }) => papers.map((job) => ({ job, place: printer }))),
      ...(isBuiltIn ? [receipt] : forPrintDialog).map((job) => ({ job, place: 'print screen' }) as const),
    ];
  }
}
