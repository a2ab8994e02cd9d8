import { inject, Service } from '@angular/core';
import { PrinterConnectionType } from '../../core/app-constants';
import { AlertService } from '../../core/messages/alert-service';
import { messageOf } from '../../core/messages/message-of';
import { MessageService } from '../../core/messages/message-service';
import { injectText } from '../../core/text/inject-text';
import { type EposDeviceInfo, EpsonPrinters } from '../../platform/printers/epson-printers';
import type { RenderedPage } from '../../platform/printers/page-renderer';
import { nameOf, type SavedPrinter } from '../saved/saved-printer';
import { SavedPrinters } from '../saved/saved-printers';
import { PrintQueue } from './print-queue';
import { StalledError, withStallTimeout } from './standstill';

const CONNECT_LIMIT_MS = 15_000;
const CLOSE_LIMIT_MS = 5_000;
/**
 * The time limit for printing one document on an Epson printer. It is long, because a long receipt takes time, and the
 * printer reports nothing until it has finished.
 */
const PRINT_LIMIT_MS = 30_000;
/**
 * The time limit for connecting to a printer that has failed before, and for printing a new document on it. The limit
 * is short, because all other Epson printers have to wait in the meantime. If the user prints a failed document again
 * or prints a test page, the printer gets the usual, longer time limits instead.
 */
const RETRY_LIMIT_MS = 5_000;

/** Error codes in the messages of Epson's SDK. */
const CAN_NOT_CONNECT = '0x00012';
const ALREADY_CONNECTED = '0x00011';

const connectingFailed =
  'Connecting to printer failed. Please check printer is turn on or not connected to any other device, ' +
  'Please make sure bluetooth is enable in your device';

type Send = (paper: () => Promise<unknown>) => Promise<void>;

/** Prints on Epson printers, one after the other, because Epson's SDK can connect to only one printer at a time. */
@Service()
export class EpsonOutput {
  private readonly epson = inject(EpsonPrinters);
  private readonly queue = inject(PrintQueue);
  private readonly saved = inject(SavedPrinters);
  private readonly messages = inject(MessageService);
  private readonly alerts = inject(AlertService);
  private readonly text = injectText();

  private connectedTarget: string | undefined;
  /**
   * The addresses (`target`) of the printers that have failed and haven't worked since. The app also saves this state
   * with each printer, as `configErr`, so that it is still known after a restart.
   */
  private readonly failing = new Set(
    this.saved
      .all()
      .filter(({ configErr }) => configErr)
      .map(({ target }) => target),
  );

  /** Prints the lines and returns whether the printer has printed them. If not, shows an error message. */
  async printTest(printer: SavedPrinter, lines: readonly string[]): Promise<boolean> {
    try {
      await this.print(printer, (send) => send(() => this.epson.printText(lines, 0, 1, 1, true)), true);
      return true;
    } catch (error) {
      await this.showError(printer, error);
      return false;
    }
  }

  /**
   * Prints the pictures of several documents one after the other, and stops at the first failure. Each picture is
   * created only after the previous one has been printed.
   *
   * A printer that has failed before gets a shorter time limit. If the user has asked for another try, set
   * `isRequestedByUser` to give the printer the full time limit.
   */
  printPictures(
    printer: SavedPrinter,
    pictures: AsyncIterable<RenderedPage>,
    isRequestedByUser = false,
  ): Promise<void> {
    const work = async (send: Send) => {
      for await (const { jpeg } of pictures) {
        await send(() => this.epson.printImage(`data:image/jpeg;base64,${jpeg}`, 0, 0, true));
      }
    };
    return this.print(printer, work, isRequestedByUser);
  }

  /** Closes the connection to the Epson printer, in case a failed print has left the connection open. */
  disconnect(): Promise<void> {
    return this.queue.add('epson', () => this.close());
  }

  private print(
    printer: SavedPrinter,
    work: (send: Send) => Promise<void>,
    isRequestedByUser: boolean,
  ): Promise<void> {
    const { target } = printer;
    const job = async () => {
      try {
        await this.connect(printer, isRequestedByUser);
        await work((paper) => this.send(printer, paper, isRequestedByUser));
        this.saved.setPrinterConfigError(printer, false);
      } catch (error) {
        console.warn('An Epson printer could not print.', error);
        this.saved.setPrinterConfigError(printer, true);
        throw error;
      } finally {
        if (this.connectedTarget !== undefined) await this.close();
      }
    };
    return this.queue.add('epson', job, this.failing.has(target));
  }

  private async send(
    { target }: SavedPrinter,
    paper: () => Promise<unknown>,
    isRequestedByUser: boolean,
  ): Promise<void> {
    // Once the printer has finished a document, even after the time limit, remove the printer from `failing`, because
    // it works after all. Printers in `failing` get only a short time limit for their next document.
    const printed = async () => {
      await paper();
      this.failing.delete(target);
    };
    try {
      await withStallTimeout(this.limitFor(target, isRequestedByUser, PRINT_LIMIT_MS), printed);
    } catch (error) {
      this.failing.add(target);
      throw error;
    }
  }

  /**
   * Connects to the printer. If Epson's SDK is still connected to another printer, closes that connection first, so
   * that the document isn't printed on the other printer.
   */
  private async connect(printer: SavedPrinter, isRequestedByUser: boolean): Promise<void> {
    const device = toEposDevice(printer);
    const limitMs = this.limitFor(device.target, isRequestedByUser, CONNECT_LIMIT_MS);
    const isOnlyAttempt = isRequestedByUser || this.failing.has(device.target);
    try {
      await this.open(device, limitMs);
    } catch (error) {
      const isConnected = isAlreadyConnected(error);
      if (isConnected && this.connectedTarget === device.target) return;
      if (!isConnected && !(error instanceof StalledError)) throw error;
      await this.close();
      if (!isConnected && isOnlyAttempt) throw new Error(CAN_NOT_CONNECT, { cause: error });
      await this.open(device, limitMs).catch((again: unknown) => {
        throw again instanceof StalledError ? new Error(CAN_NOT_CONNECT) : again;
      });
    }
  }

  private async open(device: EposDeviceInfo, limitMs: number): Promise<void> {
    const { target, printerSeries } = device;
    let isLate = false;
    const connected = async () => {
      await this.epson.connectPrinter(device, printerSeries);
      if (!isLate) return;
      this.failing.delete(target);
      // The printer has connected after the time limit, so the app isn't waiting for this connection any more. Close
      // it, so that other devices can use the printer.
      void this.disconnect();
    };
    try {
      await withStallTimeout(limitMs, connected);
    } catch (error) {
      isLate = error instanceof StalledError;
      if (!isAlreadyConnected(error)) this.failing.add(target);
      throw error;
    }
    this.connectedTarget = target;
  }

  private limitFor(target: string | undefined, isRequestedByUser: boolean, usualMs: number): number {
    return !isRequestedByUser && this.failing.has(target) ? RETRY_LIMIT_MS : usualMs;
  }

  private async close(): Promise<void> {
    try {
      await withStallTimeout(CLOSE_LIMIT_MS, () => this.epson.disconnectPrinter());
      this.connectedTarget = undefined;
    } catch (error) {
      console.warn('The Epson printer could not be disconnected.', error);
    }
  }

  private async showError(printer: SavedPrinter, error: unknown): Promise<void> {
    const reason = error instanceof StalledError ? this.text(error.message) : messageOf(error);
    const name = nameOf(printer);
    if (!reason.includes(CAN_NOT_CONNECT)) {
      await this.messages.error(`${name}: ${reason}`);
      return;
    }
    await this.alerts.showAlert({
      message: `${name} ${this.text(connectingFailed)}`,
      buttons: [{ text: this.text('Cancel'), role: 'cancel', cssClass: 'secondary', id: 'cancel-button' }],
      cssClass: 'velmo-alert-type-1',
    });
  }
}

function isAlreadyConnected(error: unknown): boolean {
  return messageOf(error).includes(ALREADY_CONNECTED);
}

function toEposDevice(printer: SavedPrinter): EposDeviceInfo {
  const { connectionType, printerName = '', printerAddress = '', address = '', target = '' } = printer;
  const isInNetwork = connectionType === PrinterConnectionType.ETHERNET;
  return {
    bdAddress: isInNetwork ? '' : printerAddress,
    checked: isInNetwork ? 0 : 1,
    deviceName: printerName,
    deviceType: 1,
    ipAddress: isInNetwork ? printerAddress : '',
    macAddress: isInNetwork ? address : '',
    printerSeries: printer.printerModel,
    target,
  };
}
