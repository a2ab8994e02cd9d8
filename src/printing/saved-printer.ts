import type { PrinterConnectionType } from '../core/app-constants';

/** A printer that this device knows. */
export interface SavedPrinter {
  readonly connectionType: PrinterConnectionType;
  readonly printerName: string;
  readonly printerModel?: string;
  readonly printerAddress?: string;
  /** where an Epson printer is reached */
  readonly target?: string;
  /** USB product and vendor ids */
  readonly pid?: number | string;
  readonly vid?: number | string;
  /** what it prints */
  readonly templates?: readonly { readonly id: number }[];
  /** has print templates assigned */
  readonly isAssign: boolean;
  /** unplugged, or set up wrongly */
  readonly configErr: boolean;
}
