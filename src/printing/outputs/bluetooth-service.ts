import { inject, Service } from '@angular/core';
import { messageOf } from '../../core/messages/message-of';
import { MessageService } from '../../core/messages/message-service';
import { injectText } from '../../core/text/inject-text';
import { Bluetooth, type BluetoothDevice } from '../../platform/printers/bluetooth';
import { BluetoothSerial } from '../../platform/printers/bluetooth-serial';
import { PrintQueue } from './print-queue';
import { StandstillError, untilStandstill } from './standstill';

const LIMIT_MS = 15_000;

const noAnswer = 'Unable to connect to device';
const noAnswerText = 'Target device’s Bluetooth is not enabled or turned on. Please check your device status';

/** Holds the one line to a Bluetooth printer, which stays open until another printer needs it. */
@Service()
export class BluetoothService {
  private readonly bluetooth = inject(Bluetooth);
  private readonly serial = inject(BluetoothSerial);
  private readonly queue = inject(PrintQueue);
  private readonly messages = inject(MessageService);
  private readonly text = injectText();

  private connected: string | undefined;

  /** Whether Bluetooth is on. Where the app may not ask, it counts as off. */
  checkConnection(): Promise<boolean> {
    return this.bluetooth.isEnabled().catch(() => false);
  }

  /** Asks the user to switch Bluetooth on. Whether it is on then. */
  async connectWithBluetooth(): Promise<boolean> {
    try {
      await this.serial.enable();
      return true;
    } catch (error) {
      console.warn('Bluetooth stays off.', error);
      return false;
    }
  }

  /** Rejects when the user hasn't allowed the app to look for devices. */
  initialize(): Promise<void> {
    return this.bluetooth.initialize();
  }

  getPairedDevicesList(): Promise<readonly BluetoothDevice[]> {
    return untilStandstill(LIMIT_MS, () => this.bluetooth.pairedDevices());
  }

  /** Tells each device in reach, some more than once. Returns the function that ends the search. */
  getUnpairedDevices(found: (device: BluetoothDevice) => void): () => void {
    return this.bluetooth.search(found);
  }

  /** Whether the line is open. A failure is told to the user here, and so is the line's loss later on. */
  connect(address: string): Promise<boolean> {
    return this.use(address, () => Promise.resolve());
  }

  disconnect(): Promise<void> {
    return this.queue.add('bluetooth', async () => {
      this.connected = undefined;
      await this.serial.disconnect();
    });
  }

  /** Whether the printer has taken the text. A failure is told to the user here. */
  printData(address: string, text: string): Promise<boolean> {
    return this.use(address, () => this.serial.write(text));
  }

  private use(address: string, work: () => Promise<void>): Promise<boolean> {
    return this.queue.add('bluetooth', async () => {
      try {
        if (this.connected !== address) await this.open(address);
        await untilStandstill(LIMIT_MS, work);
        return true;
      } catch (error) {
        this.connected = undefined;
        await this.tell(error instanceof StandstillError ? noAnswer : messageOf(error));
        return false;
      }
    });
  }

  private async open(address: string): Promise<void> {
    const lost = (reason: string) => {
      this.connected = undefined;
      void this.tell(reason);
    };
    await untilStandstill(LIMIT_MS, () => this.serial.connect(address, lost));
    this.connected = address;
  }

  private tell(reason: string): Promise<void> {
    return reason === noAnswer
      ? this.messages.error(this.text(noAnswerText), 3_000)
      : this.messages.error(reason);
  }
}
