import { hasTemplates, type SavedPrinter } from '../printing/saved/saved-printer';

export type PrinterBadge = 'success' | 'warning' | 'danger';

/** Whether receipts will come out. */
export function printerBadge(printers: readonly SavedPrinter[]): PrinterBadge {
  if (printers.length === 0) return 'danger';
  if (printers.some(({ configErr }) => configErr)) return 'danger';
  return printers.every(hasTemplates) ? 'success' : 'warning';
}
