import type { PrinterConnectionType } from '../core/app-constants';

/** The one printer that earlier versions of the app knew. */
export interface ConnectedPrinter {
  readonly connectionType?: PrinterConnectionType;
  readonly printerVid?: number | string;
  readonly printerPid?: number | string;
  readonly isConnected?: boolean;
}
