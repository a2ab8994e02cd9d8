import { inject, Service } from '@angular/core';
import { PrinterConnectionType } from '../core/app-constants';
import { parseJson } from '../core/parse-json';
import { LocalKey } from '../core/storage-keys';
import { StorageService } from '../core/storage-service';
import type { UsbPrinterAttached, UsbPrinterDetached } from '../platform/usb-printers';
import { PrinterService } from '../printing/printer-service';
import type { SavedPrinter } from '../printing/saved-printer';

/** Keeps the list of saved printers in step with the cables. */
@Service()
export class UsbPrinterWatch {
  private readonly printers = inject(PrinterService);
  private readonly storage = inject(StorageService);

  start(): void {
    this.printers
      .checkPrinterConnect()
      .subscribe((event) => this.update((saved) => withAttached(saved, event)));
    this.printers
      .checkPrinterDisconnect()
      .subscribe((event) => this.update((saved) => withDetached(saved, event)));
  }

  private update(change: (saved: readonly SavedPrinter[]) => readonly SavedPrinter[]): void {
    const saved = parseJson<SavedPrinter[]>(this.storage.getItem(LocalKey.savedPrinters)) ?? [];
    const changed = change(saved);
    if (changed !== saved) this.storage.setItem(LocalKey.savedPrinters, JSON.stringify(changed));
  }
}

/** A printer counts as new only when neither its product nor its vendor is known. */
function withAttached(
  saved: readonly SavedPrinter[],
  { deviceName, pid, vid }: UsbPrinterAttached,
): readonly SavedPrinter[] {
  const sameProduct = saved.find((printer) => String(printer.pid) === String(pid));
  const sameVendor = saved.find((printer) => String(printer.vid) === String(vid));
  if (sameProduct && sameVendor) {
    return saved.map((printer) => (printer === sameProduct ? { ...printer, configErr: false } : printer));
  }
  if (sameProduct || sameVendor) return saved;
  return [
    ...saved,
    {
      isAssign: false,
      connectionType: PrinterConnectionType.USB,
      pid,
      vid,
      printerModel: deviceName,
      printerName: deviceName,
      configErr: false,
    },
  ];
}

function withDetached(
  saved: readonly SavedPrinter[],
  { printerName }: UsbPrinterDetached,
): readonly SavedPrinter[] {
  const detached = saved.find((printer) => printer.printerName === printerName);
  if (!detached) return saved;
  return saved.map((printer) => (printer === detached ? { ...printer, configErr: true } : printer));
}
