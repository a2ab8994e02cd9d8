import { computed, inject, Service, signal } from '@angular/core';
import { filter } from 'rxjs';
import { PrinterConnectionType } from '../../core/app-constants';
import { SessionEvents } from '../../core/session/session-events';
import { parseJson } from '../../core/storage/parse-json';
import { LocalKey } from '../../core/storage/storage-keys';
import { StorageService } from '../../core/storage/storage-service';
import type { UsbPrinterAttached, UsbPrinterDetached } from '../../platform/printers/usb-printers';
import type { ConnectedPrinter, LegacyBluetoothPrinter } from './connected-printer';
import { fromConnectedPrinter, fromLegacyBluetoothPrinter } from './earlier-printers';
import {
  hasTemplates,
  isSamePrinter,
  type PrinterTemplateAssignment,
  type SavedPrinter,
} from './saved-printer';

/**
 * The printers that are saved on this device. Another tab may have changed the stored list, so each method that changes
 * a printer first reads the list from the storage again.
 */
@Service()
export class SavedPrinters {
  private readonly storage = inject(StorageService);

  private readonly list = signal(this.read());
  /**
   * All saved printers. `active` contains the printers that have a print template. `others` contains the printers that
   * print nothing until the user assigns a template to them.
   */
  readonly all = this.list.asReadonly();
  readonly active = computed(() => this.all().filter(hasTemplates));
  readonly others = computed(() => this.all().filter((printer) => !hasTemplates(printer)));

  constructor() {
    this.storage.changed
      .pipe(filter((key) => key === LocalKey.savedPrinters))
      .subscribe(() => this.list.set(this.read()));
    // The saved printers refer to the merchant's print templates. The next user may work for another merchant, so
    // delete the printers at sign-out.
    inject(SessionEvents).signedOut.subscribe(() => this.storage.removeItem(LocalKey.savedPrinters));
  }

  /**
   * Returns whether the printer is already saved. Two printers with the same address count as the same printer, even if
   * only one has a `target` (the address that Epson's SDK uses). A printer whose address the user typed has no
   * `target`.
   */
  isKnown(printer: SavedPrinter): boolean {
    const { printerAddress: address } = printer;
    return this.read().some(
      (other) => isSamePrinter(printer, other) || (Boolean(address) && other.printerAddress === address),
    );
  }

  /** Saves a new printer. Returns `false` and changes nothing if the printer is already saved. */
  add(printer: SavedPrinter): boolean {
    if (this.isKnown(printer)) return false;
    this.write([...this.read(), printer]);
    return true;
  }

  remove(printer: SavedPrinter): void {
    const printers = this.read();
    const own = printers.find((other) => isSamePrinter(printer, other));
    this.write(printers.filter((other) => other !== own));
  }

  assignTemplates(printer: SavedPrinter, templates: readonly PrinterTemplateAssignment[]): void {
    this.change(printer, { templates });
  }

  setPrinterConfigError(printer: SavedPrinter, configErr: boolean): void {
    this.change(printer, { configErr });
  }

  attached({ deviceName, pid, vid }: UsbPrinterAttached): void {
    const names = { printerModel: deviceName, printerName: deviceName };
    const printer = { isAssign: false, connectionType: PrinterConnectionType.USB, pid, vid, ...names };
    if (!this.add({ ...printer, configErr: false })) this.setPrinterConfigError(printer, false);
  }

  detached({ printerName }: UsbPrinterDetached): void {
    const detached = this.read().find(
      (printer) =>
        printer.connectionType === PrinterConnectionType.USB && printer.printerName === printerName,
    );
    if (detached) this.setPrinterConfigError(detached, true);
  }

  /** Moves printers to the list of saved printers if an earlier version of the app stored them under other keys. */
  migrateEarlierPrinters(): void {
    const connected = this.earlier<ConnectedPrinter>(LocalKey.connectedPrinter);
    if (connected) this.add(fromConnectedPrinter(connected));
    this.storage.removeItem(LocalKey.connectedPrinter);

    const epson = this.earlier<LegacyBluetoothPrinter>(LocalKey.selectedBluetooth);
    if (epson) this.add(fromLegacyBluetoothPrinter(epson));
    this.storage.removeItem(LocalKey.selectedBluetooth);
  }

  private change(printer: SavedPrinter, changes: Partial<SavedPrinter>): void {
    const printers = this.read();
    const own = printers.find((other) => isSamePrinter(printer, other));
    if (own) this.write(printers.map((other) => (other === own ? { ...own, ...changes } : other)));
  }

  /**
   * Returns the stored printers, except those that this version of the app can't read. Unreadable printers are deleted
   * from the storage when the list is next changed.
   */
  private read(): readonly SavedPrinter[] {
    const stored = [parseJson<unknown>(this.storage.getItem(LocalKey.savedPrinters)) ?? []].flat();
    const printers = stored.filter(isPrinter);
    if (printers.length < stored.length)
      console.warn('Some of these saved printers can’t be read and are ignored:', stored);
    return printers;
  }

  private earlier<Printer>(key: string): Printer | null {
    return parseJson<Printer>(this.storage.getItem(key));
  }

  private write(printers: readonly SavedPrinter[]): void {
    this.storage.setItem(LocalKey.savedPrinters, JSON.stringify(printers));
  }
}

function isPrinter(stored: unknown): stored is SavedPrinter {
  const templates = (stored as SavedPrinter | null)?.templates ?? [];
  return (
    typeof stored === 'object' && stored !== null && Array.isArray(templates) && templates.every(Boolean)
  );
}
