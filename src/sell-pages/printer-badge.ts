import { hasTemplates, type SavedPrinter } from '../printing/saved/saved-printer';

export type PrinterBadge = 'success' | 'warning' | 'danger';

/** Whether receipts will come out. */
export function printerBadge(printers: readonly SavedPrinter[]): PrinterBadge {
  if (printers.length === 0) return 'danger';
  if (!printers.every(hasTemplates)) return 'warning';
  return printers.some(({ configErr }) => configErr) ? 'danger' : 'success';
}
