import { PrinterConnectionType } from '../../core/app-constants';

export interface PrinterTemplateAssignment {
  /** The ID of a print template, for example the template for sale receipts. */
  readonly id: number;
  /** How many copies the printer makes of each document that uses this print template. */
  readonly copies: number;
  readonly name?: string;
}

export interface SavedPrinter {
  readonly connectionType?: PrinterConnectionType;
  readonly printerName?: string;
  readonly printerModel?: string;
  /** The IP address or host name of a network printer, or the address of a Bluetooth printer. */
  readonly printerAddress?: string;
  /** The address that Epson's SDK connects to: "TCP:" or "BT:", followed by the printer's address. */
  readonly target?: string;
  /** The hardware address of a printer that was found with Epson's search. */
  readonly address?: string;
  /** The product ID of a USB printer. `vid` is its vendor ID. */
  readonly pid?: number | string;
  readonly vid?: number | string;
  /**
   * The templates of the documents that this printer prints, in the order of printing. Without templates, the printer
   * prints nothing.
   */
  readonly templates?: readonly PrinterTemplateAssignment[];
  readonly isAssign?: boolean;
  /**
   * Whether the last attempt to find this printer or to print on it failed. The app then marks the printer as faulty in
   * the list of printers, but still sends new documents to it.
   */
  readonly configErr?: boolean;
}

/** The models that the app controls with Epson's SDK if they are connected over the network or over Bluetooth. */
const epsonModels: readonly (string | undefined)[] = ['TM-M30', 'TM-T20'];

/** Returns whether the app controls this printer with Epson's SDK. */
export function isEpsonPrinter({ connectionType, printerModel }: SavedPrinter): boolean {
  return connectionType !== PrinterConnectionType.USB && epsonModels.includes(printerModel);
}

/** Returns the name of the printer. Some Bluetooth printers have no name. For these, returns the address. */
export function nameOf({ printerName, printerAddress = '' }: SavedPrinter): string {
  return printerName || printerAddress;
}

export function hasTemplates({ templates }: SavedPrinter): boolean {
  return (templates?.length ?? 0) > 0;
}

export function isSamePrinter(one: SavedPrinter, other: SavedPrinter): boolean {
  const key = keyOf(one);
  // Earlier versions of the app stored some printers with neither an address nor USB IDs. These printers have no key,
  // so compare all of their fields.
  return key === undefined ? JSON.stringify(one) === JSON.stringify(other) : key === keyOf(other);
}

/** Returns a key that identifies the printer, or `undefined` if neither its address nor its USB IDs are known. */
export function keyOf({ target, printerAddress, pid, vid }: SavedPrinter): string | undefined {
  if (target) return `target ${target}`;
  if (printerAddress) return `address ${printerAddress}`;
  return pid && vid ? `usb ${pid}:${vid}` : undefined;
}
