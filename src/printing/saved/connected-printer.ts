import type { PrinterConnectionType } from '../../core/app-constants';

/**
 * The old format for a stored printer. New printers are saved as a `SavedPrinter`. Only the page that shows a newly
 * added USB printer still uses the old format.
 */
export interface ConnectedPrinter {
  readonly printerName?: string;
  readonly printerModel?: string;
  readonly connectionType?: PrinterConnectionType;
  /** The address of a network printer. Some versions of the app stored the address in `printerAddress` instead. */
  readonly printerIpAddress?: string;
  readonly printerAddress?: string;
  /** The MAC address. It is empty for USB printers. */
  readonly printerMACAddress?: string;
  readonly printerVid?: number | string;
  readonly printerPid?: number | string;
  readonly isConnected?: boolean;
  /** `true` for USB printers, otherwise missing. The app stores this field, but never reads it. */
  readonly autoConnect?: boolean;
}

/**
 * The format in which earlier versions of the app stored an Epson printer. Despite the name of this interface, the
 * printer may also be connected over the network.
 */
export interface LegacyBluetoothPrinter {
  /** The address of a network printer. Bluetooth printers have a `bdAddress` instead. */
  readonly ipAddress?: string;
  readonly bdAddress?: string;
  readonly printerSeries?: string;
  readonly deviceName?: string;
  readonly target?: string;
}
