import { hasTemplates, type SavedPrinter } from '../printing/saved/saved-printer';

export type PrinterBadge = 'success' | 'warning' | 'danger';

/**
 * Returns the colour of the dot on the printer button. "warning" means that a printer has no assigned documents, such
 * as receipts.
 */
export function printerBadge(printers: readonly SavedPrinter[]): PrinterBadge {
  if (printers.length === 0) return 'danger';
  if (printers.some(({ configErr }) => configErr)) return 'danger';
  return printers.every(hasTemplates) ? 'success' : 'warning';
}
