import { inject } from '@angular/core';
import { registerPlugin } from '@capacitor/core';
import { Simulator } from '../simulator';

export interface UsbSerialDevice {
  /** The USB vendor ID and product ID. */
  readonly vid: number | string;
  readonly pid: number | string;
  readonly driver: string;
}

/** A USB printer that is plugged in. The app shows `deviceName` in its list of printers. */
export interface FoundUsbDevice {
  readonly deviceName: string;
  readonly pid: number | string;
  readonly vid: number | string;
}

/** A serial connection to a USB device, such as a receipt printer. Only one device can be connected at a time. */
export abstract class UsbSerial {
  /**
   * Finds the first plugged-in device that works with the given serial driver, such as "CdcAcmSerialDriver", and asks
   * the user for permission to use the device. Returns `undefined` if there is no such device.
   */
  abstract findDevice(driver: string): Promise<FoundUsbDevice | undefined>;
  /** Asks the user for permission to use a device. Rejects if the user refuses, or if the device isn't plugged in. */
  abstract requestPermission(device: UsbSerialDevice): Promise<void>;
  /** Opens a connection to the device that the user has just allowed the app to use. */
  abstract open(baudRate: number): Promise<void>;
  abstract write(text: string): Promise<void>;
}

interface UsbSerialPlugin {
  /**
   * Looks for a plugged-in device that works with the given driver. `data` is a JSON string: its field `deviceFound`
   * says whether there is such a device, and its other fields describe the device.
   */
  findDevice(options: { driver: string }): Promise<{ data: string }>;
  requestPermission(device: UsbSerialDevice): Promise<void>;
  open(options: { baudRate: number }): Promise<void>;
  write(options: { data: string }): Promise<void>;
}

export class NativeUsbSerial extends UsbSerial {
  private readonly plugin = registerPlugin<UsbSerialPlugin>('UsbSerial');

  async findDevice(driver: string): Promise<FoundUsbDevice | undefined> {
    const { data } = await this.plugin.findDevice({ driver });
    const { deviceFound, ...device } = JSON.parse(data) as FoundUsbDevice & { deviceFound: boolean };
    return deviceFound ? device : undefined;
  }

  requestPermission(device: UsbSerialDevice): Promise<void> {
    return this.plugin.requestPermission(device);
  }

  open(baudRate: number): Promise<void> {
    return this.plugin.open({ baudRate });
  }

  write(text: string): Promise<void> {
    return this.plugin.write({ data: text });
  }
}

export class LocalUsbSerial extends UsbSerial {
  private readonly simulator = inject(Simulator);
  private permitted?: UsbSerialDevice;

  findDevice(): Promise<FoundUsbDevice | undefined> {
    return Promise.resolve(this.simulator.state.usbPrinters[0]);
  }

  requestPermission(device: UsbSerialDevice): Promise<void> {
    if (!this.isPlugged(device)) return Promise.reject(new Error('No device found!'));
    this.permitted = device;
    return Promise.resolve();
  }

  open(baudRate: number): Promise<void> {
    const device = this.permitted;
    if (!device || !this.isPlugged(device)) return Promise.reject(new Error('No device to open!'));
    this.simulator.record('usbSerial.open', { ...device, baudRate });
    return Promise.resolve();
  }

  write(text: string): Promise<void> {
    const device = this.permitted;
    if (!device || !this.isPlugged(device)) return Promise.reject(new Error('The device was unplugged.'));
    this.simulator.record('usbSerial.write', { ...device, text });
    return Promise.resolve();
  }

  /** Whether this printer is plugged in. Some saved printers have `vid` and `pid` as strings. */
  private isPlugged({ vid, pid }: UsbSerialDevice): boolean {
    return this.simulator.state.usbPrinters.some(
      (printer) => printer.vid === Number(vid) && printer.pid === Number(pid),
    );
  }
}
