import { inject, Service } from '@angular/core';
import { messageOf } from '../../core/messages/message-of';
import { MessageService } from '../../core/messages/message-service';
import { injectText } from '../../core/text/inject-text';
import { NetworkPrinters, PrinterUnreachableError } from '../../platform/printers/network-printers';
import type { RenderedPage } from '../../platform/printers/page-renderer';
import type { SavedPrinter } from '../saved/saved-printer';
import { SavedPrinters } from '../saved/saved-printers';
import { pictureJob, testJob } from './esc-pos';
import { PrintQueue } from './print-queue';
import { rasterPicture } from './raster-picture';
import { StalledError, withStallTimeout } from './standstill';

/**
 * How long the app waits for a network printer that makes no progress. The printer may be out of paper, and the cashier
 * needs some time to refill it.
 */
const LIMIT_MS = 20_000;
const MESSAGE_MS = 3_000;

type Job = Uint8Array<ArrayBuffer>;

/** Prints on network printers. A slow or broken printer delays only its own documents. */
@Service()
export class NetworkOutput {
  private readonly printers = inject(NetworkPrinters);
  private readonly queue = inject(PrintQueue);
  private readonly saved = inject(SavedPrinters);
  private readonly messages = inject(MessageService);
  private readonly text = injectText();

  private readonly jobs = new WeakMap<RenderedPage, Promise<Job>>();

  /** Prints a test page and returns whether the printer has printed it. If not, shows an error message. */
  async printTest(printer: SavedPrinter): Promise<boolean> {
    const { printerAddress: address = '' } = printer;
    try {
      await this.print(printer, (send) => send(testJob(address)));
      return true;
    } catch (error) {
      await this.messages.error(`${address} ${this.reasonOf(error)}`, MESSAGE_MS);
      return false;
    }
  }

  /**
   * Prints the pictures of several documents one after the other, and stops at the first failure. Each picture is
   * created only after the printer has received the previous one.
   */
  printPictures(printer: SavedPrinter, pictures: AsyncIterable<RenderedPage>): Promise<void> {
    return this.print(printer, async (send) => {
      for await (const picture of pictures) await send(await this.jobOf(picture));
    });
  }

  /**
   * Converts a picture to the bytes that are sent to the printer. The bytes are cached, because they are the same for
   * every copy of a document and for every printer.
   */
  private jobOf(picture: RenderedPage): Promise<Job> {
    const job = this.jobs.get(picture) ?? rasterPicture(picture).then(pictureJob);
    this.jobs.set(picture, job);
    return job;
  }

  private print(
    printer: SavedPrinter,
    work: (send: (job: Job) => Promise<void>) => Promise<void>,
  ): Promise<void> {
    const { printerAddress: address = '' } = printer;
    return this.queue.add(`network ${address}`, async () => {
      try {
        await work((job) => this.send(address, job));
        this.saved.setPrinterConfigError(printer, false);
      } catch (error) {
        console.warn(`The printer at ${address} could not print.`, error);
        this.saved.setPrinterConfigError(printer, true);
        throw error;
      }
    });
  }

  private async send(address: string, job: Job): Promise<void> {
    try {
      await withStallTimeout(LIMIT_MS, (watch) => this.printers.send(address, job, watch));
    } catch (error) {
      const hasNothing = error instanceof StalledError && !error.hasBegun;
      throw hasNothing ? new PrinterUnreachableError(address, { cause: error }) : error;
    }
  }

  private reasonOf(error: unknown): string {
    if (error instanceof PrinterUnreachableError) {
      return this.text('Printer is offline or not connected on same network.');
    }
    return error instanceof StalledError ? this.text(error.message) : messageOf(error);
  }
}
