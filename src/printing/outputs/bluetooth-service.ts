import { inject, Service } from '@angular/core';
import { messageOf } from '../../core/messages/message-of';
import { MessageService } from '../../core/messages/message-service';
import { injectText } from '../../core/text/inject-text';
import { Bluetooth, type BluetoothDevice } from '../../platform/printers/bluetooth';
import { BluetoothSerial } from '../../platform/printers/bluetooth-serial';
import { PrintQueue } from './print-queue';
import { StalledError, withStallTimeout } from './standstill';

const LIMIT_MS = 15_000;

const noAnswer = 'Unable to connect to device';
const noAnswerText = 'Target device’s Bluetooth is not enabled or turned on. Please check your device status';

/**
 * Connects to Bluetooth printers and prints test receipts on them. Real receipts for these printers are printed through
 * the print dialog instead. This class doesn't print on the Epson models that `EpsonOutput` supports.
 *
 * Only one printer can be connected at a time. It stays connected until the app uses another one.
 */
@Service()
export class BluetoothService {
  private readonly bluetooth = inject(Bluetooth);
  private readonly serial = inject(BluetoothSerial);
  private readonly queue = inject(PrintQueue);
  private readonly messages = inject(MessageService);
  private readonly text = injectText();

  private connected: string | undefined;

  /** Returns whether Bluetooth is on, or `false` if the app isn't allowed to check. */
  checkConnection(): Promise<boolean> {
    return this.bluetooth.isEnabled().catch(() => false);
  }

  /** Asks the user to switch Bluetooth on, and returns whether it is on afterwards. */
  async connectWithBluetooth(): Promise<boolean> {
    try {
      await this.serial.enable();
      return true;
    } catch (error) {
      console.warn('Bluetooth was not turned on.', error);
      return false;
    }
  }

  /** Prepares the search for Bluetooth devices. Rejects if the user hasn't allowed the app to search for them. */
  initialize(): Promise<void> {
    return this.bluetooth.initialize();
  }

  getPairedDevicesList(): Promise<readonly BluetoothDevice[]> {
    return withStallTimeout(LIMIT_MS, () => this.bluetooth.pairedDevices());
  }

  /**
   * Searches for Bluetooth devices within range and calls `found` for each of them, sometimes more than once for the
   * same device. Returns a function that stops the search.
   */
  getUnpairedDevices(found: (device: BluetoothDevice) => void): () => void {
    return this.bluetooth.search(found);
  }

  /**
   * Connects to a printer and returns whether the connection has succeeded. Shows an error message if the connection
   * fails or is lost later.
   */
  connect(address: string): Promise<boolean> {
    return this.use(address, () => Promise.resolve());
  }

  disconnect(): Promise<void> {
    return this.queue.add('bluetooth', async () => {
      this.connected = undefined;
      await withStallTimeout(LIMIT_MS, () => this.serial.disconnect());
    });
  }

  /** Sends the text to the printer and returns whether the printer has received it. If not, shows an error message. */
  printData(address: string, text: string): Promise<boolean> {
    return this.use(address, () => this.serial.write(text));
  }

  private use(address: string, work: () => Promise<void>): Promise<boolean> {
    return this.queue.add('bluetooth', async () => {
      try {
        if (this.connected !== address) await this.open(address);
        await withStallTimeout(LIMIT_MS, work);
        return true;
      } catch (error) {
        this.connected = undefined;
        await this.tell(error instanceof StalledError ? noAnswer : messageOf(error));
        return false;
      }
    });
  }

  private async open(address: string): Promise<void> {
    const lost = (reason: string) => {
      this.connected = undefined;
      void this.tell(reason);
    };
    await withStallTimeout(LIMIT_MS, () => this.serial.connect(address, lost));
    this.connected = address;
  }

  private tell(reason: string): Promise<void> {
    return reason === noAnswer
      ? this.messages.error(this.text(noAnswerText), 3_000)
      : this.messages.error(reason);
  }
}
