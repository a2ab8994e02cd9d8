import { inject } from '@angular/core';
import { type SimulatedEpsonPrinter, Simulator } from '../simulator';

/**
 * A printer that was found by Epson's SDK, or that the app wants to connect to. Fields that don't apply to the printer
 * are empty strings, such as the IP address of a Bluetooth printer.
 */
export interface EposDeviceInfo {
  /** "BT:" and a Bluetooth address, or "TCP:" and an IPv4 address. */
  readonly target: string;
  readonly deviceName: string;
  readonly deviceType: number;
  readonly ipAddress: string;
  /** The MAC address of a network printer. */
  readonly macAddress: string;
  /** The address of a Bluetooth printer. Empty for a network printer. */
  readonly bdAddress: string;
  readonly printerSeries?: string;
  /**
   * The type of connection to a saved printer: 1 for Bluetooth, 0 for network. Missing for a printer that a search has
   * just found.
   */
  readonly checked?: number;
}

/**
 * Epson's receipt printers. Only one of them can be connected at a time. If a call fails, the error message contains an
 * error code from Epson's SDK. The code is "0x00012" if the printer is off or in use by another device, and "0x00011"
 * if the app is already connected to a printer.
 */
export abstract class EpsonPrinters {
  abstract startDiscover(found: (printer: EposDeviceInfo) => void, failed: (error: unknown) => void): void;
  abstract stopDiscover(): Promise<unknown>;
  /**
   * Connects to a printer. On an iPhone, pass "findBluetooth" to let the user pair a new Bluetooth printer, so that the
   * next search finds it.
   */
  abstract connectPrinter(printer: EposDeviceInfo | 'findBluetooth', model?: string): Promise<unknown>;
  abstract disconnectPrinter(): Promise<unknown>;
  /**
   * Prints lines of text. `font`, `size` and `align` are numbers that Epson's SDK defines. The app only uses font 0
   * (font A), size 1 (normal) and alignment 1 (centred). If `terminate` is true, the printer feeds and cuts the paper
   * after the text.
   */
  abstract printText(
    lines: readonly string[],
    font: number,
    size: number,
    align: number,
    terminate: boolean,
  ): Promise<unknown>;
  /**
   * Prints a picture, which must be a data URL. `mode` 0 prints only in black and white, and `halftone` 0 imitates grey
   * with patterns of dots. If `terminate` is true, the printer feeds and cuts the paper after the picture.
   */
  abstract printImage(picture: string, mode: number, halftone: number, terminate: boolean): Promise<unknown>;
}

/** Uses Epson's SDK through the global object `epos2`. The app has this object only on phones and tablets. */
export class NativeEpsonPrinters extends EpsonPrinters {
  startDiscover(found: (printer: EposDeviceInfo) => void, failed: (error: unknown) => void): void {
    try {
      this.bridge.startDiscover(found, failed);
    } catch (error) {
      failed(error);
    }
  }

  async stopDiscover(): Promise<void> {
    await this.bridge.stopDiscover();
  }

  async connectPrinter(printer: EposDeviceInfo | 'findBluetooth', model?: string): Promise<void> {
    await this.bridge.connectPrinter(printer, model);
  }

  async disconnectPrinter(): Promise<void> {
    await this.bridge.disconnectPrinter();
  }

  async printText(...job: Parameters<EpsonPrinters['printText']>): Promise<void> {
    await this.bridge.printText(...job);
  }

  async printImage(...job: Parameters<EpsonPrinters['printImage']>): Promise<void> {
    await this.bridge.printImage(...job);
  }

  private get bridge(): EpsonPrinters {
    const { epos2 } = globalThis as { epos2?: EpsonPrinters };
    if (!epos2) throw new Error('This device doesn’t support Epson printers.');
    return epos2;
  }
}

export class LocalEpsonPrinters extends EpsonPrinters {
  private readonly simulator = inject(Simulator);
  private connected: SimulatedEpsonPrinter | undefined;

  startDiscover(found: (printer: EposDeviceInfo) => void): void {
    this.simulator.record('epson.startDiscover');
    for (const printer of this.simulator.state.epsonPrinters) found({ deviceType: 1, ...printer });
  }

  stopDiscover(): Promise<void> {
    this.simulator.record('epson.stopDiscover');
    return Promise.resolve();
  }

  connectPrinter(wanted: EposDeviceInfo | 'findBluetooth'): Promise<void> {
    if (wanted === 'findBluetooth') {
      this.simulator.record('epson.findBluetooth');
      return Promise.resolve();
    }
    if (this.connected) return Promise.reject(new Error('Error code: 0x00011'));
    const printer = this.simulator.state.epsonPrinters.find(({ target }) => target === wanted.target);
    if (!printer) return Promise.reject(new Error('Error code: 0x00012'));
    this.connected = printer;
    return Promise.resolve();
  }

  disconnectPrinter(): Promise<void> {
    this.connected = undefined;
    return Promise.resolve();
  }

  printText(lines: readonly string[]): Promise<void> {
    return this.putOnPaper('epson.printText', { lines });
  }

  printImage(picture: string): Promise<void> {
    return this.putOnPaper('epson.printImage', { picture });
  }

  private putOnPaper(name: string, content: object): Promise<void> {
    if (!this.connected) return Promise.reject(new Error('Error code: 0x00013'));
    const { target, hangs } = this.connected;
    if (hangs) return new Promise(() => undefined);
    this.simulator.record(name, { target, ...content });
    return Promise.resolve();
  }
}
