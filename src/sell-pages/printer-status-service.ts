import { inject, Service, signal } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslateService } from '@ngx-translate/core';
import { Store } from '@ngxs/store';
import { PosSettingKey, PrinterConnectionType, SETTING_VALUE_ON } from '../core/app-constants';
import { CommonService } from '../core/common-service';
import { parseJson } from '../core/parse-json';
import { settingValueOf } from '../core/settings/setting-value-of';
import { SharedState } from '../state/shared-state';
import { LocalKey } from '../core/storage-keys';
import { StorageService } from '../core/storage-service';
import { OnlineOfflineService } from '../offline/online-offline-service';
import { Bluetooth } from '../platform/bluetooth';
import { EpsonPrinters } from '../platform/epson-printers';
import type { SavedPrinter } from '../printing/saved-printer';
import { type BluetoothKnowledge, type PrinterBadge, printerBadge } from './printer-badge';

const DISCOVERY_MS = 2_000;
const WARNING_MS = 2_000;
/** A payment device's own printer, which no search finds. */
const BUILT_IN = 'InnerPrinter';

/** The printer button of the sell screens: its badge, its hint, and where it leads. */
@Service()
export class PrinterStatusService {
  private readonly store = inject(Store);
  private readonly storage = inject(StorageService);
  private readonly common = inject(CommonService);
  private readonly translate = inject(TranslateService);
  private readonly connection = inject(OnlineOfflineService);
  private readonly navigation = inject(NavController);
  private readonly bluetooth = inject(Bluetooth);
  private readonly epson = inject(EpsonPrinters);

  readonly badge = signal<PrinterBadge | undefined>(undefined);

  async refresh(): Promise<void> {
    const printers = this.saved();
    const checked = printers.filter(isBluetooth);
    this.judge('unchecked');
    if (checked.length === 0 || this.badge() === 'warning') return;
    if (!(await this.bluetooth.isEnabled().catch(() => false))) {
      this.judge('off');
      return;
    }
    const found = await this.epson.discover(DISCOVERY_MS);
    this.noteReachable(checked, found);
    this.judge('checked');
  }

  /** Beside the button, once per device; a press by the cashier then leads on to the printers. */
  async showHint(press: Event): Promise<void> {
    if (!this.connection.isOnline) {
      await this.common.warningMessage(this.translate.instant('unable_to_use') as string, WARNING_MS);
      return;
    }
    const settings = this.store.selectSnapshot(SharedState.getPosSettings);
    const isMultiple = settingValueOf(settings, PosSettingKey.MultiTemplate) === SETTING_VALUE_ON;
    if (isMultiple && !this.storage.getItem(LocalKey.displayPrinterHint)) await this.common.userTour(press);
    if (!press.isTrusted) return;
    const templates = this.store.selectSnapshot(SharedState.getTemplateSettings);
    await this.navigation.navigateForward('/available-printers', { state: { templates } });
  }

  /** The list may have changed while the printers were looked for. */
  private noteReachable(checked: readonly SavedPrinter[], found: ReadonlySet<string>): void {
    const wasChecked = (printer: SavedPrinter) =>
      checked.some(
        ({ target, printerName }) => target === printer.target && printerName === printer.printerName,
      );
    const printers = this.saved().map((printer) => {
      if (!isBluetooth(printer) || !wasChecked(printer)) return printer;
      const isThere = printer.printerName === BUILT_IN || found.has(printer.target ?? '');
      return { ...printer, configErr: !isThere };
    });
    this.storage.setItem(LocalKey.savedPrinters, JSON.stringify(printers));
  }

  private judge(bluetooth: BluetoothKnowledge): void {
    this.badge.set(printerBadge(this.saved(), bluetooth));
  }

  private saved(): readonly SavedPrinter[] {
    return parseJson<SavedPrinter[]>(this.storage.getItem(LocalKey.savedPrinters)) ?? [];
  }
}

function isBluetooth({ connectionType }: SavedPrinter): boolean {
  return connectionType === PrinterConnectionType.BLUETOOTH;
}
