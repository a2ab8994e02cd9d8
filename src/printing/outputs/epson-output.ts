import { inject, Service } from '@angular/core';
import { AlertService } from '../../core/messages/alert-service';
import { PrinterConnectionType } from '../../core/app-constants';
import { htmlEntities } from '../../core/text/html-entities';
import { messageOf } from '../../core/messages/message-of';
import { MessageService } from '../../core/messages/message-service';
import { injectText } from '../../core/text/inject-text';
import { type EposDeviceInfo, EpsonPrinters } from '../../platform/printers/epson-printers';
import type { PaintedPage } from '../../platform/printers/page-painter';
import { PrintQueue } from './print-queue';
import { nameOf, type SavedPrinter } from '../saved/saved-printer';
import { SavedPrinters } from '../saved/saved-printers';
import { StandstillError, untilStandstill } from './standstill';

const CONNECT_LIMIT_MS = 15_000;
const CLOSE_LIMIT_MS = 5_000;
/** A long receipt takes its time, and nothing is heard of it before its end. */
const PRINT_LIMIT_MS = 30_000;
/** For what prints by itself on a printer that has failed: the others wait meanwhile. */
const RETRY_LIMIT_MS = 5_000;

/** Codes in the texts of Epson's kit. */
const CAN_NOT_CONNECT = '0x00012';
const ALREADY_CONNECTED = '0x00011';

const connectingFailed =
  'Connecting to printer failed. Please check printer is turn on or not connected to any other device, ' +
  'Please make sure bluetooth is enable in your device';

type Send = (paper: () => Promise<unknown>) => Promise<void>;

/** Prints on Epson's printers, one after the other: there is one connection for all of them. */
@Service()
export class EpsonOutput {
  private readonly epson = inject(EpsonPrinters);
  private readonly queue = inject(PrintQueue);
  private readonly saved = inject(SavedPrinters);
  private readonly messages = inject(MessageService);
  private readonly alerts = inject(AlertService);
  private readonly text = injectText();

  private connectedTarget: string | undefined;
  /** The targets of printers that have failed, maybe before the till was started, and not printed since. */
  private readonly failing = new Set(
    this.saved
      .all()
      .filter(({ configErr }) => configErr)
      .map(({ target }) => target),
  );

  /** Whether the text is on paper. A failure is told to the user here. */
  async printTest(printer: SavedPrinter, lines: readonly string[]): Promise<boolean> {
    try {
      await this.print(printer, (send) => send(() => this.epson.printText(lines, 0, 1, 1, true)), true);
      return true;
    } catch (error) {
      await this.tell(printer, error);
      return false;
    }
  }

  /**
   * In this order, up to the first that fails. Asks for the next one once the last is on paper. Where somebody has
   * asked for them (`isAsked`), the printer gets its time also after a failure.
   */
  printPictures(printer: SavedPrinter, pictures: AsyncIterable<PaintedPage>, isAsked = false): Promise<void> {
    const work = async (send: Send) => {
      for await (const { jpeg } of pictures) {
        await send(() => this.epson.printImage(`data:image/jpeg;base64,${jpeg}`, 0, 0, true));
      }
    };
    return this.print(printer, work, isAsked);
  }

  /** Ends a connection that a failure has left open. */
  disconnect(): Promise<void> {
    return this.queue.add('epson', () => this.close());
  }

  private print(printer: SavedPrinter, work: (send: Send) => Promise<void>, isAsked: boolean): Promise<void> {
    const { target } = printer;
    const job = async () => {
      try {
        await this.connect(printer, isAsked);
        await work((paper) => this.send(printer, paper, isAsked));
        this.saved.setPrinterConfigError(printer, false);
      } catch (error) {
        console.warn('An Epson printer has failed.', error);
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
    isAsked: boolean,
  ): Promise<void> {
    // One that is only slow gets its usual time again, also when the answer comes too late for this paper.
    const printed = async () => {
      await paper();
      this.failing.delete(target);
    };
    try {
      await untilStandstill(this.limitFor(target, isAsked, PRINT_LIMIT_MS), printed);
    } catch (error) {
      this.failing.add(target);
      throw error;
    }
  }

  /** The kit may still hold another printer, or one that never answered: paper would come out there. */
  private async connect(printer: SavedPrinter, isAsked: boolean): Promise<void> {
    const device = toEposDevice(printer);
    const limitMs = this.limitFor(device.target, isAsked, CONNECT_LIMIT_MS);
    const isOnlyAttempt = isAsked || this.failing.has(device.target);
    try {
      await this.open(device, limitMs);
    } catch (error) {
      const isConnected = isAlreadyConnected(error);
      if (isConnected && this.connectedTarget === device.target) return;
      if (!isConnected && !(error instanceof StandstillError)) throw error;
      await this.close();
      if (!isConnected && isOnlyAttempt) throw new Error(CAN_NOT_CONNECT, { cause: error });
      await this.open(device, limitMs).catch((again: unknown) => {
        throw again instanceof StandstillError ? new Error(CAN_NOT_CONNECT) : again;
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
      // Other tills may want it.
      void this.disconnect();
    };
    try {
      await untilStandstill(limitMs, connected);
    } catch (error) {
      isLate = error instanceof StandstillError;
      if (!isAlreadyConnected(error)) this.failing.add(target);
      throw error;
    }
    this.connectedTarget = target;
  }

  private limitFor(target: string | undefined, isAsked: boolean, usualMs: number): number {
    return !isAsked && this.failing.has(target) ? RETRY_LIMIT_MS : usualMs;
  }

  private async close(): Promise<void> {
    try {
      await untilStandstill(CLOSE_LIMIT_MS, () => this.epson.disconnectPrinter());
      this.connectedTarget = undefined;
    } catch (error) {
      console.warn('The Epson printer stays connected.', error);
    }
  }

  private async tell(printer: SavedPrinter, error: unknown): Promise<void> {
    const reason = error instanceof StandstillError ? this.text(error.message) : messageOf(error);
    const name = nameOf(printer);
    if (!reason.includes(CAN_NOT_CONNECT)) {
      await this.messages.error(`${name}: ${reason}`);
      return;
    }
    await this.alerts.showAlert({
      message: htmlEntities(`${name} ${this.text(connectingFailed)}`),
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
