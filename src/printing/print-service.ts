import { inject, Service } from '@angular/core';
import type { PrintLayoutType } from '../core/app-constants';
import { CardTerminalService } from '../core/terminal/card-terminal-service';
import { CommonService } from '../core/common-service';
import { MessageService } from '../core/messages/message-service';
import { injectText } from '../core/text/inject-text';
import { PaymentDevice } from '../platform/device/payment-device';
import { ScreenOutput } from './outputs/screen-output';
import { type PaperOrder, PrinterPapers } from './papers/printer-papers';
import { planPrint, type PrintJob, type PrintRequest } from './print-plan';
import { SALE_RECEIPT_ID } from '../core/settings/print-template';
import { SavedPrinters } from './saved/saved-printers';

/** Brings HTML documents to the printers that they are for. */
@Service()
export class PrintService {
  private readonly terminals = inject(CardTerminalService);
  private readonly common = inject(CommonService);
  private readonly paymentDevice = inject(PaymentDevice);
  private readonly saved = inject(SavedPrinters);
  private readonly papers = inject(PrinterPapers);
  private readonly screen = inject(ScreenOutput);
  private readonly messages = inject(MessageService);
  private readonly text = injectText();

  /**
   * Prints one document, once, where sale receipts are printed; one for A4 on the device's print screen. Settles
   * when it is handed over: what a printer does with it, the user is told by itself.
   */
  async print(page: string, layout?: PrintLayoutType, orderNumber?: string): Promise<void> {
    const receipt = { page: () => Promise.resolve(page), templateIds: [SALE_RECEIPT_ID] };
    const request = { receipt, tickets: [], isA4: layout === 'A4', isReprint: true };
    await this.printOrder(request, { number: orderNumber });
  }

  /**
   * Prints a receipt, and the kitchen tickets of a new sale, on each printer that is set to print them. What goes to
   * the print screen waits for `mayOpenScreen`.
   */
  async printOrder(
    request: PrintRequest,
    order: PaperOrder,
    mayOpenScreen: Promise<unknown> = Promise.resolve(),
  ): Promise<void> {
    await this.terminals.lookForPaymentDevice();
    if (this.terminals.isPaymentDevice) {
      const page = await request.receipt.page();
      // Nothing is left for printers in the shop.
      await this.papers.print(order, []);
      this.printOnPaymentDevice(page);
      return;
    }
    const { shares, onScreen } = planPrint(request, this.saved.active());
    const pages = await Promise.all((await this.withBuiltIn(request, onScreen)).map(({ page }) => page()));
    await this.papers.print(order, shares);
    await mayOpenScreen;
    for (const page of pages) await this.screen.open(page);
  }

  /** The printer inside some devices is in nobody's list: the print screen leads to it. */
  private async withBuiltIn(
    { receipt }: PrintRequest,
    onScreen: readonly PrintJob[],
  ): Promise<readonly PrintJob[]> {
    return onScreen.length === 0 && (await this.common.isSunmiDevice()) ? [receipt] : onScreen;
  }

  /** Its plugin may leave a call open for good, long after the paper is out: nothing waits for it. */
  private printOnPaymentDevice(page: string): void {
    this.paymentDevice.printOnSurepay({ content: page, type: 'surepay' }).catch((error: unknown) => {
      console.error('The payment device can’t print.', error);
      void this.messages.error(this.text('The receipt can’t be printed.'));
    });
  }
}
