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
import { isSamePrinter, nameOf, type SavedPrinter } from '../saved/saved-printer';
import { SavedPrinters } from '../saved/saved-printers';
import { StandstillError, untilStandstill } from './standstill';

const CONNECT_LIMIT_MS = 15_000;
/** A long receipt takes its time, and nothing is heard of it before its end. */
const PRINT_LIMIT_MS = 30_000;

/** Codes in the texts of Epson's kit. */
const CAN_NOT_CONNECT = '0x00012';
const ALREADY_CONNECTED = '0x00011';

const connectingFailed =
  'Connecting to printer failed. Please check printer is turn on or not connected to any other device, ' +
  'Please make sure bluetooth is enable in your device';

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

  printText(printer: SavedPrinter, lines: readonly string[]): Promise<boolean> {
    return this.print(printer, [() => this.epson.printText(lines, 0, 1, 1, true)]);
  }

  printPictures(printer: SavedPrinter, pictures: readonly PaintedPage[]): Promise<boolean> {
    const papers = pictures.map(
      ({ jpeg }) =>
        () =>
          this.epson.printImage(`data:image/jpeg;base64,${jpeg}`, 0, 0, true),
    );
    return this.print(printer, papers);
  }

  /** Ends a connection that a failure has left open. */
  disconnect(): Promise<void> {
    return this.queue.add('epson', () => this.close());
  }

  /** Whether all is on paper. A failure is told to the user here, and nobody else has to care. */
  private print(printer: SavedPrinter, papers: readonly (() => Promise<unknown>)[]): Promise<boolean> {
    return this.queue.add('epson', async () => {
      try {
        await this.connect(printer);
        for (const paper of papers) await untilStandstill(PRINT_LIMIT_MS, paper);
        this.saved.setPrinterConfigError(printer, false);
        return true;
      } catch (error) {
        const isKnown = this.saved.all().some((own) => own.configErr && isSamePrinter(own, printer));
        this.saved.setPrinterConfigError(printer, true);
        await this.tell(printer, error, isKnown);
        return false;
      } finally {
        if (this.connectedTarget !== undefined) await this.close();
      }
    });
  }

  /** The kit may still hold another printer, or one that never answered: paper would come out there. */
  private async connect(printer: SavedPrinter): Promise<void> {
    const device = toEposDevice(printer);
    try {
      await this.open(device);
    } catch (error) {
      const isConnected = messageOf(error).includes(ALREADY_CONNECTED);
      if (isConnected && this.connectedTarget === device.target) return;
      if (!isConnected && !(error instanceof StandstillError)) throw error;
      await this.close();
      await this.open(device).catch((again: unknown) => {
        throw again instanceof StandstillError ? new Error(CAN_NOT_CONNECT) : again;
      });
    }
  }

  private async open(device: EposDeviceInfo): Promise<void> {
    const connected = () => this.epson.connectPrinter(device, device.printerSeries);
    await untilStandstill(CONNECT_LIMIT_MS, connected);
    this.connectedTarget = device.target;
  }

  private async close(): Promise<void> {
    try {
      await untilStandstill(CONNECT_LIMIT_MS, () => this.epson.disconnectPrinter());
      this.connectedTarget = undefined;
    } catch (error) {
      console.warn('The Epson printer stays connected.', error);
    }
  }

  /** A printer that stays off stops the cashier once, not at every sale. */
  private async tell(printer: SavedPrinter, error: unknown, isKnown: boolean): Promise<void> {
    console.warn('An Epson printer has failed.', error);
    const reason = error instanceof StandstillError ? this.text(error.message) : messageOf(error);
    const isOff = reason.includes(CAN_NOT_CONNECT);
    const name = nameOf(printer);
    const message = isOff ? `${name} ${this.text(connectingFailed)}` : `${name}: ${reason}`;
    if (!isOff || isKnown) {
      await this.messages.error(message);
      return;
    }
    await this.alerts.showAlert({
      message: htmlEntities(message),
      buttons: [{ text: this.text('Cancel'), role: 'cancel', cssClass: 'secondary', id: 'cancel-button' }],
      cssClass: 'velmo-alert-type-1',
    });
  }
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
