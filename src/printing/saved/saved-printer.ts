import type { PrinterConnectionType } from '../../core/app-constants';

export interface PrinterTemplateAssignment {
  /** of a `PrintTemplate` */
  readonly id: number;
  /** of each receipt, at least 1 */
  readonly copies: number;
  readonly name?: string;
}

/** A printer that this device knows. */
export interface SavedPrinter {
  readonly connectionType?: PrinterConnectionType;
  readonly printerName?: string;
  readonly printerModel?: string;
  /** IPv4 address in the network, or Bluetooth address */
  readonly printerAddress?: string;
  /** where an Epson printer is reached: "TCP:" or "BT:" and its address */
  readonly target?: string;
  /** hardware address of a printer that Epson's search has found */
  readonly address?: string;
  /** USB product and vendor ids */
  readonly pid?: number | string;
  readonly vid?: number | string;
  /** what it prints, in this order; nothing when absent */
  readonly templates?: readonly PrinterTemplateAssignment[];
  readonly isAssign?: boolean;
  /** It failed when it was last used or looked for. Only informs: it is printed to all the same. */
  readonly configErr?: boolean;
}

/** These models are driven by Epson's kit, however they are connected. */
const epsonModels: readonly (string | undefined)[] = ['TM-M30', 'TM-T20'];

export function isEpsonPrinter({ printerModel }: SavedPrinter): boolean {
  return epsonModels.includes(printerModel);
}

/** Not every Bluetooth printer tells a name. */
export function nameOf({ printerName, printerAddress = '' }: SavedPrinter): string {
  return printerName || printerAddress;
}

export function hasTemplates({ templates }: SavedPrinter): boolean {
  return (templates?.length ?? 0) > 0;
}

export function isSamePrinter(one: SavedPrinter, other: SavedPrinter): boolean {
  const key = keyOf(one);
  // Earlier versions kept printers that nothing can reach. They can still be removed.
  return key === undefined ? JSON.stringify(one) === JSON.stringify(other) : key === keyOf(other);
}

/** Undefined for one that nothing can reach. */
export function keyOf({ target, printerAddress, pid, vid }: SavedPrinter): string | undefined {
  if (target) return `target ${target}`;
  if (printerAddress) return `address ${printerAddress}`;
  return pid && vid ? `usb ${pid}:${vid}` : undefined;
}
