import type { PrinterConnectionType } from '../../core/app-constants';

/** The stored record of the only printer that earlier versions of the app could use. */
export interface ConnectedPrinter {
  readonly printerName?: string;
  readonly printerModel?: string;
  readonly connectionType?: PrinterConnectionType;
  /** The address in the network. Newer records have `printerAddress` instead. */
  readonly printerIpAddress?: string;
  readonly printerAddress?: string;
  /** Empty for USB printers. */
  readonly printerMACAddress?: string;
  readonly printerVid?: number | string;
  readonly printerPid?: number | string;
  readonly isConnected?: boolean;
  /** `true` for USB printers, otherwise missing. */
  readonly autoConnect?: boolean;
}

/** The record in which earlier versions of the app stored an Epson printer. */
export interface LegacyBluetoothPrinter {
  /** The address of a network printer. */
  readonly ipAddress?: string;
  /** The address of a Bluetooth printer. */
  readonly bdAddress?: string;
  readonly printerSeries?: string;
  readonly deviceName?: string;
  readonly target?: string;
}
