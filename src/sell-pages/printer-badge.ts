import { PrinterConnectionType } from '../core/app-constants';
import type { SavedPrinter } from '../printing/saved-printer';

export type PrinterBadge = 'success' | 'warning' | 'danger';

/** What is known of the printers that are reached over Bluetooth. */
export type BluetoothKnowledge = 'unchecked' | 'checked' | 'off';

/** Whether receipts will come out; undefined until it is known. */
export function printerBadge(
  printers: readonly SavedPrinter[],
  bluetooth: BluetoothKnowledge,
): PrinterBadge | undefined {
  if (printers.length === 0) return 'danger';
  if (printers.some(({ templates }) => !templates?.length)) return 'warning';

  const by = (type: PrinterConnectionType) =>
    printers.filter(({ connectionType }) => connectionType === type);
  if (by(PrinterConnectionType.BLUETOOTH).length > 0) {
    if (bluetooth === 'off') return 'danger';
    if (bluetooth === 'checked') return badgeOf(printers);
  }
  // A till with a printer on its cable prints there.
  const usb = by(PrinterConnectionType.USB);
  return badgeOf(usb.length > 0 ? usb : by(PrinterConnectionType.ETHERNET));
}

function badgeOf(printers: readonly SavedPrinter[]): PrinterBadge | undefined {
  if (printers.length === 0) return undefined;
  return printers.some(({ configErr }) => configErr) ? 'danger' : 'success';
}
