import { PrinterConnectionType, PrintLayoutType } from '../core/app-constants';
import { SALE_RECEIPT_ID } from '../core/settings/print-template';
import { isEpsonPrinter, type PrinterTemplateAssignment, type SavedPrinter } from './saved/saved-printer';

export interface PrintJob {
  /** Creates the complete HTML document. */
  readonly page: () => Promise<string>;
  /** The templates that this document belongs to. Each printer that has one of them prints it. */
  readonly templateIds: readonly number[];
  /**
   * Distinguishes this document from the others of the same order, for example the name of a kitchen ticket's template.
   */
  readonly name?: string;
  /** Whether this is a kitchen ticket. If it can't be printed, it is kept after a sign-out for the next cashier. */
  readonly isForKitchen?: boolean;
}

export interface PrintRequest {
  readonly receipt: PrintJob;
  readonly tickets: readonly PrintJob[];
  /** The kind of paper for the receipt. The default is a thermal printer's paper. */
  readonly layout?: PrintLayoutType;
  /** Whether the documents were printed before. A reprint has one copy, even if the printer is set to print more. */
  readonly isReprint: boolean;
}

export interface PrinterShare {
  readonly printer: SavedPrinter;
  /** The documents for this printer. If it prints several copies, the same job is listed several times. */
  readonly papers: readonly PrintJob[];
}

export interface PrintPlan {
  /** The documents for printers that the app controls itself. */
  readonly byPrinter: readonly PrinterShare[];
  /** The documents for the device's print dialog, where the user chooses the printer and the number of copies. */
  readonly forPrintDialog: readonly PrintJob[];
}

/**
 * Requests one copy of a single document on the printer for sale receipts, or in the print dialog if the document has
 * the size A4.
 */
export function singlePage(page: string, layout?: PrintLayoutType): PrintRequest {
  const receipt = { page: () => Promise.resolve(page), templateIds: [SALE_RECEIPT_ID] };
  return { receipt, tickets: [], layout, isReprint: true };
}

/**
 * Decides which printer prints which documents, by the templates that each printer has. A receipt without a printer
 * goes to the device's print dialog.
 */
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
    .filter(({ printer }) => !isControlledByApp(printer))
    .flatMap(({ papers }) => [...new Set(papers)]);
  return {
    byPrinter: shares.filter(({ printer }) => isControlledByApp(printer)),
    forPrintDialog: isTaken ? chosen : [receipt, ...chosen],
  };
}

/** Returns whether the app can control this printer itself. Other printers need the device's print dialog. */
export function isControlledByApp(printer: SavedPrinter): boolean {
  return isEpsonPrinter(printer) || printer.connectionType === PrinterConnectionType.ETHERNET;
}
