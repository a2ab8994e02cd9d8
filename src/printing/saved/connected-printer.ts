import type { PrinterConnectionType } from '../../core/app-constants';

/** The one printer that earlier versions of the app knew. */
export interface ConnectedPrinter {
  readonly printerName?: string;
  readonly printerModel?: string;
  readonly connectionType?: PrinterConnectionType;
  /** in the network; newer records have `printerAddress` instead */
  readonly printerIpAddress?: string;
  readonly printerAddress?: string;
  /** empty for USB printers */
  readonly printerMACAddress?: string;
  readonly printerVid?: number | string;
  readonly printerPid?: number | string;
  readonly isConnected?: boolean;
  /** set for USB printers */
  readonly autoConnect?: boolean;
}

/** The Epson printer that earlier versions of the app knew. */
export interface LegacyBluetoothPrinter {
  /** of a printer in the network */
  readonly ipAddress?: string;
  /** of a printer over Bluetooth */
  readonly bdAddress?: string;
  readonly printerSeries?: string;
  readonly deviceName?: string;
  readonly target?: string;
}
