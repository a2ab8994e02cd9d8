import { hasTemplates, type SavedPrinter } from '../printing/saved/saved-printer';

export type PrinterBadge = 'success' | 'warning' | 'danger';

/**
 * What the dot on the printer button means, for users who don't see its colour. `sign` is the character in the dot, and
 * screen readers read `label`.
 */
export const badgeMeanings: Readonly<Record<PrinterBadge, { sign: string; label: string }>> = {
  success: { sign: '', label: 'Printers: ready' },
  warning: { sign: '!', label: 'Printers: not set up' },
  danger: { sign: '×', label: 'Printers: not connected' },
};

/**
 * Returns the colour of the dot on the printer button. Red: the device has no printer, or a printer has failed. Yellow:
 * a printer prints nothing, because no documents, such as receipts, are assigned to it. Green: all printers work.
 */
export function printerBadge(printers: readonly SavedPrinter[]): PrinterBadge {
  if (printers.length === 0) return 'danger';
  if (printers.some(({ configErr }) => configErr)) return 'danger';
  return printers.every(hasTemplates) ? 'success' : 'warning';
}
