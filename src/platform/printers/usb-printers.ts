import { inject } from '@angular/core';
import { Capacitor, registerPlugin, type PluginListenerHandle } from '@capacitor/core';
import { listenTo } from '../plugin-listener';
import { Simulator } from '../simulator';

export interface UsbPrinterAttached {
  readonly deviceName: string;
  /** The USB product ID and vendor ID. */
  readonly pid: number | string;
  readonly vid: number | string;
}

export interface UsbPrinterDetached {
  readonly printerName: string;
}

/**
 * Reports when a USB printer is plugged in or unplugged. Reports nothing on devices that don't support USB printers.
 */
export abstract class UsbPrinters {
  abstract onAttach(listener: (event: UsbPrinterAttached) => void): () => void;
  abstract onDetach(listener: (event: UsbPrinterDetached) => void): () => void;
}

interface UsbPrintPlugin {
  addListener(
    event: 'usbPrinterConnect',
    listener: (event: UsbPrinterAttached) => void,
  ): Promise<PluginListenerHandle>;
  addListener(
    event: 'usbPrinterDisconnect',
    listener: (event: UsbPrinterDetached) => void,
  ): Promise<PluginListenerHandle>;
}

const pluginName = 'usbPrint';

/**
 * Reports when a USB printer is plugged in or unplugged. Uses the app's own plugin `usbPrint`, which exists only on
 * devices that support USB printers.
 */
export class NativeUsbPrinters extends UsbPrinters {
  private readonly plugin = registerPlugin<UsbPrintPlugin>(pluginName);

  onAttach(listener: (event: UsbPrinterAttached) => void): () => void {
    if (!Capacitor.isPluginAvailable(pluginName)) return () => undefined;
    return listenTo((tell) => this.plugin.addListener('usbPrinterConnect', tell), listener);
  }

  onDetach(listener: (event: UsbPrinterDetached) => void): () => void {
    if (!Capacitor.isPluginAvailable(pluginName)) return () => undefined;
    return listenTo((tell) => this.plugin.addListener('usbPrinterDisconnect', tell), listener);
  }
}

export class LocalUsbPrinters extends UsbPrinters {
  private readonly simulator = inject(Simulator);

  onAttach(listener: (event: UsbPrinterAttached) => void): () => void {
    const subscription = this.simulator.printerPlugged.subscribe(listener);
    return () => subscription.unsubscribe();
  }

  onDetach(listener: (event: UsbPrinterDetached) => void): () => void {
    const subscription = this.simulator.printerUnplugged.subscribe(({ deviceName }) =>
      listener({ printerName: deviceName }),
    );
    return () => subscription.unsubscribe();
  }
}
