import { PrinterConnectionType } from '../core/app-constants';
import { isEpsonPrinter, type PrinterTemplateAssignment, type SavedPrinter } from './saved/saved-printer';

export interface PrintJob {
  /** Writes a whole HTML document. */
  readonly page: () => Promise<string>;
  /** Printers that hold one of these templates print it. */
  readonly templateIds: readonly number[];
}

export interface PrintRequest {
  readonly receipt: PrintJob;
  readonly tickets: readonly PrintJob[];
  /** The receipt is too wide for a receipt printer. */
  readonly isA4: boolean;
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

/** Each printer gets what its templates name. A receipt that none takes goes to the print screen. */
export function planPrint(request: PrintRequest, printers: readonly SavedPrinter[]): PrintPlan {
  const { receipt, tickets, isA4, isReprint } = request;
  const jobs = isA4 ? tickets : [receipt, ...tickets];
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

function isDriven(printer: SavedPrinter): boolean {
  return isEpsonPrinter(printer) || printer.connectionType === PrinterConnectionType.ETHERNET;
}
