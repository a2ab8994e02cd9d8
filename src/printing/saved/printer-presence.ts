import { inject, Service } from '@angular/core';
import { PrinterConnectionType } from '../../core/app-constants';
import { EpsonDiscovery } from '../epson-discovery';
import { BluetoothService } from '../outputs/bluetooth-service';
import type { SavedPrinter } from './saved-printer';
import { SavedPrinters } from './saved-printers';

const SEARCH_MS = 2_000;
/**
 * The name of the printer that is built into some devices. The app uses this printer over Bluetooth, but a search can't
 * find it. So the app only checks whether Bluetooth is on.
 */
const BUILT_IN = 'InnerPrinter';

/** Checks which of the saved Bluetooth printers are within range. */
@Service()
export class PrinterPresence {
  private readonly saved = inject(SavedPrinters);
  private readonly bluetooth = inject(BluetoothService);
  private readonly discovery = inject(EpsonDiscovery);

  /**
   * Updates `configErr`, the error mark, of all saved Bluetooth printers. If Bluetooth is off, all of them get the
   * mark. Otherwise, the app searches for Epson printers for two seconds and marks those that it doesn't find. The
   * search can't find printers of other makers, so the app assumes that these printers work.
   */
  async check(): Promise<void> {
    const printers = this.saved.all().filter(isBluetooth);
    if (printers.length === 0) return;
    const isOn = await this.bluetooth.checkConnection();
    const searched = isOn ? printers.filter(isFoundBySearch) : [];
    for (const printer of printers) if (!searched.includes(printer)) this.flag(printer, !isOn);
    if (searched.length === 0) return;

    const run = this.discovery.start(SEARCH_MS);
    if (!(await run.ended)) return;
    const targets = new Set(run.found().map(({ target }) => target));
    for (const printer of searched) this.flag(printer, !targets.has(printer.target ?? ''));
  }

  private flag(printer: SavedPrinter, configErr: boolean): void {
    this.saved.setPrinterConfigError(printer, configErr);
  }
}

function isBluetooth({ connectionType }: SavedPrinter): boolean {
  return connectionType === PrinterConnectionType.BLUETOOTH;
}

function isFoundBySearch({ printerModel, printerName }: SavedPrinter): boolean {
  return printerName !== BUILT_IN && Boolean(printerModel?.startsWith('TM-'));
}
