import { inject } from '@angular/core';
import { type SimulatedEpsonPrinter, Simulator } from '../simulator';

/** A printer as the maker's kit reports it, and as it takes it back to connect. Texts that don't apply are empty. */
export interface EposDeviceInfo {
  /** "BT:" and a Bluetooth address, or "TCP:" and an IPv4 address */
  readonly target: string;
  readonly deviceName: string;
  readonly deviceType: number;
  readonly ipAddress: string;
  /** of a printer in the network */
  readonly macAddress: string;
  /** of a printer over Bluetooth */
  readonly bdAddress: string;
  readonly printerSeries?: string;
  /** 1 for a printer over Bluetooth; only in records made here */
  readonly checked?: number;
}

/**
 * Epson's receipt printers, of which one at a time is connected. Calls reject with an error whose text holds the
 * kit's code: "0x00012" for a printer that is off or in use elsewhere, "0x00011" while one is connected already.
 */
export abstract class EpsonPrinters {
  /** Goes on until it is stopped. */
  abstract startDiscover(found: (printer: EposDeviceInfo) => void, failed: (error: unknown) => void): void;
  abstract stopDiscover(): Promise<unknown>;
  /** "findBluetooth" lets the user of an iPhone pair a new printer. */
  abstract connectPrinter(printer: EposDeviceInfo | 'findBluetooth', model?: string): Promise<unknown>;
  abstract disconnectPrinter(): Promise<unknown>;
  /** Font A is 0, the usual size 1, centred 1. `terminate` feeds the paper and cuts it. */
  abstract printText(
    lines: readonly string[],
    font: number,
    size: number,
    align: number,
    terminate: boolean,
  ): Promise<unknown>;
  /** Takes a data address. Black and white is mode 0, dithering halftone 0. */
  abstract printImage(picture: string, mode: number, halftone: number, terminate: boolean): Promise<unknown>;
}

/** The app's own bridge to the kit, which only phones and tablets have. */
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
    if (!epos2) throw new Error('This device can’t talk to Epson printers.');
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
