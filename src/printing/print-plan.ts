import { PrinterConnectionType, PrintLayoutType } from '../core/app-constants';
import { isEpsonPrinter, type SavedPrinter } from './saved/saved-printer';

export interface PrintJob {
  /**
   * Creates the document as an HTML page. The app discards the page if printing fails, so a retry calls this function
   * again.
   */
  readonly page: () => Promise<string>;
  /**
   * The IDs of the print templates for this kind of document. For a receipt, the list contains every receipt template
   * of the shop. The document is printed on each printer to which the user has assigned one of these templates.
   */
  readonly templateIds: readonly number[];
  /**
   * A name that distinguishes this document from the others of the same order, for example the name of a kitchen
   * ticket's template.
   */
  readonly name?: string;
  /**
   * Whether this is a kitchen ticket. If a kitchen ticket can't be printed, the app keeps the ticket when the cashier
   * signs out, so that the next cashier can print it.
   */
  readonly isForKitchen?: boolean;
}

export interface PrintRequest {
  readonly receipt: PrintJob;
  readonly tickets: readonly PrintJob[];
  /** The kind of paper for the receipt. The default is the narrow paper of a receipt printer. */
  readonly layout?: PrintLayoutType;
  /**
   * Whether to print only one copy of each document, even on a printer that is set to several copies. For example, this
   * is `true` when a receipt is printed again.
   */
  readonly isReprint: boolean;
}

export interface PrinterShare {
  readonly printer: SavedPrinter;
  /**
   * The documents for this printer. If the printer is set to print several copies of a document, the list contains this
   * document several times.
   */
  readonly papers: readonly PrintJob[];
}

export interface PrintPlan {
  /** The documents that the app sends directly to a printer, without the device's print dialog. */
  readonly byPrinter: readonly PrinterShare[];
  /** The documents for the device's print dialog, where the user chooses the printer and the number of copies. */
  readonly forPrintDialog: readonly PrintJob[];
}

/**
 * Decides which printer prints which documents. Each printer prints the documents whose templates are assigned to it.
 * If no printer has the template of the receipt, the receipt goes to the device's print dialog. If no printer has the
 * template of a kitchen ticket, the ticket isn't printed.
 */
export function planPrint(request: PrintRequest, printers: readonly SavedPrinter[]): PrintPlan {
  const { receipt, tickets, layout, isReprint } = request;
  // An A4 receipt is too wide for receipt printers, so only the kitchen tickets go to them.
  const jobs = layout === PrintLayoutType.A4 ? tickets : [receipt, ...tickets];
  const papersOf = ({ templates = [] }: SavedPrinter) => {
    const papers = templates.flatMap(({ id, copies }) =>
      jobs
        .filter(({ templateIds }) => templateIds.includes(id))
        .flatMap((job) => Array.from({ length: isReprint ? 1 : copies }, () => job)),
    );
    return isReprint ? [...new Set(papers)] : papers;
  };

  const shares = printers
    .map((printer) => ({ printer, papers: papersOf(printer) }))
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

/** Returns whether the app can print on this printer without opening the device's print dialog. */
export function isControlledByApp(printer: SavedPrinter): boolean {
  return isEpsonPrinter(printer) || printer.connectionType === PrinterConnectionType.ETHERNET;
}
