import { inject, Service } from '@angular/core';
import type { PrintLayoutType } from '../core/app-constants';
import { CardTerminalService } from '../core/terminal/card-terminal-service';
import { CommonService } from '../core/common-service';
import { isDefined } from '../core/is-defined';
import { MessageService } from '../core/messages/message-service';
import { injectText } from '../core/text/inject-text';
import { type PaintedPage, PagePainter } from '../platform/printers/page-painter';
import { PaymentDevice } from '../platform/device/payment-device';
import { PrintScreen } from '../platform/printers/print-screen';
import { EpsonOutput } from './outputs/epson-output';
import { NetworkOutput } from './outputs/network-output';
import { planPrint, type PrinterShare, type PrintJob, type PrintRequest } from './print-plan';
import { PrintQueue } from './outputs/print-queue';
import { SALE_RECEIPT_ID } from './print-template';
import { isEpsonPrinter } from './saved/saved-printer';
import { SavedPrinters } from './saved/saved-printers';
import { untilStandstill } from './outputs/standstill';

const PAINT_LIMIT_MS = 15_000;

/** Brings HTML documents to the printers that they are for. */
@Service()
export class PrintService {
  private readonly terminals = inject(CardTerminalService);
  private readonly common = inject(CommonService);
  private readonly paymentDevice = inject(PaymentDevice);
  private readonly printScreen = inject(PrintScreen);
  private readonly painter = inject(PagePainter);
  private readonly saved = inject(SavedPrinters);
  private readonly queue = inject(PrintQueue);
  private readonly epson = inject(EpsonOutput);
  private readonly network = inject(NetworkOutput);
  private readonly messages = inject(MessageService);
  private readonly text = injectText();

  /**
   * Prints one document, once, where sale receipts are printed; one for A4 on the device's print screen. Settles
   * when it is handed over: what a printer does with it, the user is told by itself.
   */
  async print(page: string, layout?: PrintLayoutType): Promise<void> {
    const receipt: PrintJob = { page, templateIds: [SALE_RECEIPT_ID] };
    await this.handOver({ receipt, tickets: [], isA4: layout === 'A4', isReprint: true });
  }

  /** Prints the receipt of a new sale and its kitchen tickets, as often as each printer is set to. */
  async printSale(receipt: PrintJob, tickets: readonly PrintJob[], layout?: PrintLayoutType): Promise<void> {
    await this.handOver({ receipt, tickets, isA4: layout === 'A4', isReprint: false });
  }

  private async handOver(request: PrintRequest): Promise<void> {
    const { page } = request.receipt;
    await this.terminals.lookForPaymentDevice();
    if (this.terminals.isPaymentDevice) {
      this.printOnPaymentDevice(page);
      return;
    }
    const { shares, onScreen } = planPrint(request, this.saved.active());
    const paint = this.painterOfEach();
    for (const share of shares) void this.printShare(share, paint);
    for (const job of onScreen) await this.openPrintScreen(job.page);
    // The printer inside these devices is in nobody's list.
    if (onScreen.length === 0 && (await this.common.isSunmiDevice())) await this.openPrintScreen(page);
  }

  /** Its plugin may leave a call open for good, long after the paper is out: nothing waits for it. */
  private printOnPaymentDevice(page: string): void {
    this.paymentDevice.printOnSurepay({ content: page, type: 'surepay' }).catch((error: unknown) => {
      console.error('The payment device can’t print.', error);
      void this.messages.error(this.text('The receipt can’t be printed.'));
    });
  }

  private async printShare(
    { printer, papers }: PrinterShare,
    paint: (job: PrintJob) => Promise<PaintedPage | undefined>,
  ): Promise<void> {
    const copies = papers.map(async ({ job, copies: count }) => {
      const picture = await paint(job);
      return Array.from({ length: count }, () => picture);
    });
    const pictures = (await Promise.all(copies)).flat().filter(isDefined);
    if (pictures.length === 0) return;
    const output = isEpsonPrinter(printer) ? this.epson : this.network;
    await output.printPictures(printer, pictures);
  }

  /** Each document is drawn once, for all its printers. */
  private painterOfEach(): (job: PrintJob) => Promise<PaintedPage | undefined> {
    const painted = new Map<PrintJob, Promise<PaintedPage | undefined>>();
    return (job) => {
      const picture = painted.get(job) ?? this.paint(job);
      painted.set(job, picture);
      return picture;
    };
  }

  /** What can't be drawn is left to the print screen. */
  private async paint({ page }: PrintJob): Promise<PaintedPage | undefined> {
    try {
      const work = () => untilStandstill(PAINT_LIMIT_MS, () => this.painter.paint(page));
      return await this.queue.add('painter', work);
    } catch (error) {
      console.error('A page can’t be drawn.', error);
      const text = 'A receipt can’t be drawn for its printer. Choose a printer for it.';
      void this.messages.error(this.text(text));
      await this.openPrintScreen(page).catch((again: unknown) =>
        console.error('Nor can it be shown.', again),
      );
      return undefined;
    }
  }

  /** One page after the other: a print screen shows one. */
  private openPrintScreen(page: string): Promise<void> {
    return this.queue.add('print screen', () => this.printScreen.open(page));
  }
}
