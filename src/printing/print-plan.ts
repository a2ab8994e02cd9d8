import { PrinterConnectionType, PrintLayoutType } from '../core/app-constants';
import { SALE_RECEIPT_ID } from '../core/settings/print-template';
import { isEpsonPrinter, type PrinterTemplateAssignment, type SavedPrinter } from './saved/saved-printer';

export interface PrintJob {
  /** Writes a whole HTML document. */
  readonly page: () => Promise<string>;
  /** Printers that hold one of these templates print it. */
  readonly templateIds: readonly number[];
  /** tells it from other papers of the same order */
  readonly name?: string;
  /** If it can't be printed, the next cashier needs it, too. */
  readonly isForKitchen?: boolean;
}

export interface PrintRequest {
  readonly receipt: PrintJob;
  readonly tickets: readonly PrintJob[];
  /** of the receipt; thermal unless it is said */
  readonly layout?: PrintLayoutType;
  /** Reprints come once, however many copies a new sale has. */
  readonly isReprint: boolean;
}

export interface PrinterShare {
  readonly printer: SavedPrinter;
  /** Copies are the same job again. */
  readonly papers: readonly PrintJob[];
}

export interface PrintPlan {
  /** for the printers that the app itself drives */
  readonly shares: readonly PrinterShare[];
  /** where the user chooses a printer, and how many copies */
  readonly onScreen: readonly PrintJob[];
}

/** One document, once, where sale receipts are printed; one for A4 on the device's print screen. */
export function singlePage(page: string, layout?: PrintLayoutType): PrintRequest {
  const receipt = { page: () => Promise.resolve(page), templateIds: [SALE_RECEIPT_ID] };
  return { receipt, tickets: [], layout, isReprint: true };
}

/** Each printer gets what its templates name. A receipt that none takes goes to the print screen. */
export function planPrint(request: PrintRequest, printers: readonly SavedPrinter[]): PrintPlan {
  const { receipt, tickets, layout, isReprint } = request;
  // A4 is too wide for receipt printers.
  const jobs = layout === PrintLayoutType.A4 ? tickets : [receipt, ...tickets];
  const papersOf = ({ id, copies }: PrinterTemplateAssignment) =>
    jobs
      .filter(({ templateIds }) => templateIds.includes(id))
      .flatMap((job) => Array.from({ length: isReprint ? 1 : copies }, () => job));

  const shares = printers
    .map((printer) => ({ printer, papers: (printer.templates ?? []).flatMap(papersOf) }))
    .filter(({ papers }) => papers.length > 0);
  const isTaken = shares.some(({ papers }) => papers.includes(receipt));
  const chosen = shares
    .filter(({ printer }) => !isDriven(printer))
    .flatMap(({ papers }) => [...new Set(papers)]);
  return {
    shares: shares.filter(({ printer }) => isDriven(printer)),
    onScreen: isTaken ? chosen : [receipt, ...chosen],
  };
}

/** By the app itself. */
export function isDriven(printer: SavedPrinter): boolean {
  return isEpsonPrinter(printer) || printer.connectionType === PrinterConnectionType.ETHERNET;
}
