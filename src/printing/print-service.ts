import { inject, Service } from '@angular/core';
import type { PrintLayoutType } from '../core/app-constants';
import { CardTerminalService } from '../core/terminal/card-terminal-service';
import { CommonService } from '../core/common-service';
import type { PaperOrder, PlannedPaper } from './papers/paper';
import { PrinterPapers } from './papers/printer-papers';
import { planPrint, type PrintRequest, singlePage } from './print-plan';
import { SavedPrinters } from './saved/saved-printers';

/** Brings HTML documents to the printers that they are for. */
@Service()
export class PrintService {
  private readonly terminals = inject(CardTerminalService);
  private readonly common = inject(CommonService);
  private readonly saved = inject(SavedPrinters);
  private readonly papers = inject(PrinterPapers);

  /**
   * Prints one document, once, where sale receipts are printed; one for A4 on the device's print screen. Settles
   * when it is handed over: what becomes of it then, the user is told by itself.
   */
  async print(page: string, layout?: PrintLayoutType, title?: string): Promise<void> {
    await this.printOrder(singlePage(page, layout), { title, notedAt: Date.now() });
  }

  /** Prints a receipt, and the kitchen tickets of a new sale, on each printer that is set to print them. */
  async printOrder(request: PrintRequest, order: PaperOrder): Promise<void> {
    await this.papers.print(order, await this.plan(request));
  }

  private async plan(request: PrintRequest): Promise<readonly PlannedPaper[]> {
    const { receipt } = request;
    await this.terminals.lookForPaymentDevice();
    // Nothing is left for printers in the shop.
    if (this.terminals.isPaymentDevice) return [{ job: receipt, place: 'payment device' }];

    const { shares, onScreen } = planPrint(request, this.saved.active());
    // The printer inside some devices is in nobody's list: the print screen leads to it.
    const isBuiltIn = onScreen.length === 0 && (await this.common.isSunmiDevice());
    return [
      ...shares.flatMap(({ printer, papers }) => papers.map((job) => ({ job, place: printer }))),
      ...(isBuiltIn ? [receipt] : onScreen).map((job) => ({ job, place: 'print screen' }) as const),
    ];
  }
}
