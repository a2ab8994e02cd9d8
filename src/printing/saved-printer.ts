import type { PrinterConnectionType } from '../core/app-constants';

/** A printer that this device knows. */
export interface SavedPrinter {
  readonly connectionType: PrinterConnectionType;
  readonly printerName: string;
  readonly printerModel?: string;
  readonly printerAddress?: string;
  /** USB product and vendor ids */
  readonly pid?: number | string;
  readonly vid?: number | string;
  /** has print templates assigned */
  readonly isAssign: boolean;
  /** unplugged, or set up wrongly */
  readonly configErr: boolean;
}
