/*
 * Sends a sample receipt to one printer by the route that fits its model and connection, and turns
 * the outcome into a boolean. `testPrint` passes the printer to `print`, which chooses the output,
 * and then reports success to the user. USB printing is handled here instead of in an output
 * class: it goes through the shared print queue, has a time limit and shows its own alert on
 * failure.
 */
import { inject, Service } from '@angular/core';
import { PrinterConnectionType } from '../core/app-constants';
import { AlertService } from '../core/messages/alert-service';
import { messageOf } from '../core/messages/message-of';
import { MessageService } from '../core/messages/message-service';
import { injectText } from '../core/text/inject-text';
import { UsbSerial } from '../platform/printers/usb-serial';
import { BluetoothService } from './outputs/bluetooth-service';
import { EpsonOutput } from './outputs/epson-output';
import { NetworkOutput } from './outputs/network-output';
import { PrintQueue } from './outputs/print-queue';
import { withStallTimeout } from './outputs/standstill';
import { SAMPLE_RECEIPT_LINES } from './sample-receipt-lines';
import { isEpsonPrinter, type SavedPrinter } from './saved/saved-printer';

const USB_BAUD_RATE = 9_600;
/**
 * In milliseconds, so 15 seconds.
 */
const USB_LIMIT_MS = 15_000;

/** Prints a sample receipt, so that the user can see whether a printer works. */
@Service()
export class TestPrintService {
  private readonly epson = inject(EpsonOutput);
  private readonly network = inject(NetworkOutput);
  private readonly bluetooth = inject(BluetoothService);
  private readonly usb = inject(UsbSerial);
  private readonly queue = inject(PrintQueue);
  private readonly messages = inject(MessageService);
  private readonly alerts = inject(AlertService);
  private readonly text = injectText();

  /**
   * Prints a sample receipt and returns whether it was printed. Also shows the user a message about the result. If the
   * printer has no connection type, the app can't print on it, so this method returns `false` without a message.
   */
  async testPrint(printer: SavedPrinter): Promise<boolean> {
    const isPrinted = await this.print(printer);
    // This method shows a message for success alone. For USB, `printOverUsb` has already shown the
    // alert about a failure.
    if (isPrinted) await this.messages.normal(this.text('Print success'));
    return isPrinted;
  }

  private print(printer: SavedPrinter): Promise<boolean> {
    const { connectionType, printerAddress = '' } = printer;
    // This check has to come before the switch. A TM-T20 on the network also has the connection
    // type for Ethernet and would otherwise go to the general network output. The check excludes
    // USB, so an Epson model on USB reaches the USB case below.
    if (isEpsonPrinter(printer)) return this.epson.printTest(printer, SAMPLE_RECEIPT_LINES);
    switch (connectionType) {
      case PrinterConnectionType.BLUETOOTH:
        return this.bluetooth.printData(printerAddress, SAMPLE_RECEIPT_LINES.join(''));
      case PrinterConnectionType.ETHERNET:
        return this.network.printTest(printer);
      case PrinterConnectionType.USB:
        return this.printOverUsb(printer);
      default:
        return Promise.resolve(false);
    }
  }

  private async printOverUsb({ pid = '', vid = '' }: SavedPrinter): Promise<boolean> {
    // Each entry becomes one line, and the empty last entry adds a blank line after the text.
    const lines = [
      ' Velmo POS     ',
      ' Congratulation, USB print success',
      ` PID : ${pid} `,
      ` VID : ${vid} `,
      '',
    ];
    // Wrapped in a function so that nothing starts until the queue calls it. The steps depend on
    // each other: permission comes first, then the port is opened, then the text is written.
    const work = async () => {
      await this.usb.requestPermission({ vid, pid, driver: 'CdcAcmSerialDriver' });
      await this.usb.open(USB_BAUD_RATE);
      await this.usb.write(lines.map((line) => `${line}\n`).join(''));
    };
    // An error from any step, or from the time limit, ends up in the `catch`. The caller therefore
    // gets `false` instead of a rejected promise.
    try {
      await this.queue.add('usb', () => withStallTimeout(USB_LIMIT_MS, work));
      return true;
    } catch (error) {
      await this.alerts.showAlert({
        message: `${pid} ${this.text(messageOf(error))}`,
        buttons: [{ text: this.text('Close'), role: 'cancel' }],
        cssClass: 'velmo-alert-type-1',
      });
      return false;
    }
  }
}
