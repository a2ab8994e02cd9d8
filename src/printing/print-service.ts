import { inject, Service } from '@angular/core';
import { Store } from '@ngxs/store';
import type { PrintLayoutType } from '../core/app-constants';
import { SALE_RECEIPT_ID, SALE_RECEIPT_TYPE } from '../core/settings/print-template';
import { CardTerminalService } from '../core/terminal/card-terminal-service';
import { Device } from '../platform/device/device';
import { SharedState } from '../state/shared-state';
import { planPrint, type PrintRequest } from './print-plan';
import type { PrintOrder, PlannedPrintout } from './printouts/printout';
import { PrintoutSender } from './printouts/printout-sender';
import { SavedPrinters } from './saved/saved-printers';

/**
 * Prints HTML documents, such as receipts and kitchen tickets. Each printer prints the documents whose templates the
 * user has assigned to it.
 */
@Service()
export class PrintService {
  private readonly terminals = inject(CardTerminalService);
  private readonly device = inject(Device);
  private readonly saved = inject(SavedPrinters);
  private readonly printouts = inject(PrintoutSender);
  private readonly store = inject(Store);

  /**
   * Prints one copy of a document on each printer that prints receipts. For an A4 document, opens the device's print
   * dialog instead. Doesn't wait until a printer has finished. If a printer fails later, the user sees a warning.
   */
  async print(page: string, layout?: PrintLayoutType, title?: string): Promise<void> {
    await this.printOrder(this.singlePage(page, layout), { title, notedAt: Date.now() });
  }

  /**
   * Prints a receipt and, for a new sale, the kitchen tickets. Each printer prints the documents whose templates are
   * assigned to it.
   */
  async printOrder(request: PrintRequest, order: PrintOrder): Promise<void> {
    await this.printouts.print(order, await this.plan(request));
  }

  /** Creates the request to print one copy of a document on each printer that prints receipts. */
  singlePage(page: string, layout?: PrintLayoutType): PrintRequest {
    const receipt = { page: () => Promise.resolve(page), templateIds: this.receiptTemplateIds() };
    return { receipt, tickets: [], layout, isReprint: true };
  }

  receiptTemplateIds(): readonly number[] {
    const templates = this.store.selectSnapshot(SharedState.getTemplateSettings);
    const ids = templates.filter(({ typeId }) => typeId === SALE_RECEIPT_TYPE).map(({ id }) => id);
    return [SALE_RECEIPT_ID, ...ids];
  }

  private async plan(request: PrintRequest): Promise<readonly PlannedPrintout[]> {
    const { receipt } = request;
    await this.terminals.lookForPaymentDevice();
    // If the app runs on a payment device, the device's own printer prints the receipt. The app then uses no other
    // printer and prints no kitchen tickets.
    if (this.terminals.isPaymentDevice) return [{ job: receipt, place: 'payment device' }];

    const { byPrinter, forPrintDialog } = planPrint(request, this.saved.active());
    // On a Sunmi device, open the print dialog for the receipt even if saved printers already print every document. The
    // device's built-in printer isn't in the list of saved printers, so the user can choose it only in the dialog.
    const isBuiltIn = forPrintDialog.length === 0 && (await this.device.isSunmi());
    return [
      ...byPrinter.flatMap(({ printer, papers }) => papers.map((job) => ({ job, place: printer }))),
      ...(isBuiltIn ? [receipt] : forPrintDialog).map((job) => ({ job, place: 'print screen' }) as const),
    ];
  }
}
