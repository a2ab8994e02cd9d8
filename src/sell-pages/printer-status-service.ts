import { computed, inject, Service } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { Store } from '@ngxs/store';
import { PosSettingKey, SETTING_VALUE_ON } from '../core/app-constants';
import { OnlineOfflineService } from '../core/connection/online-offline-service';
import { HintService } from '../core/hints/hint-service';
import { MessageService } from '../core/messages/message-service';
import { settingValueOf } from '../core/settings/setting-value-of';
import { LocalKey } from '../core/storage/storage-keys';
import { StorageService } from '../core/storage/storage-service';
import { PrinterPresence } from '../printing/saved/printer-presence';
import { SavedPrinters } from '../printing/saved/saved-printers';
import { SharedState } from '../state/shared-state';
import { badgeMeanings, printerBadge } from './printer-badge';

const WARNING_MS = 2_000;

/**
 * Controls the printer button of the sell pages: the coloured dot that shows the status, the hint beside the button,
 * and the page that the button opens.
 */
@Service()
export class PrinterStatusService {
  private readonly store = inject(Store);
  private readonly storage = inject(StorageService);
  private readonly hints = inject(HintService);
  private readonly messages = inject(MessageService);
  private readonly connection = inject(OnlineOfflineService);
  private readonly navigation = inject(NavController);
  private readonly saved = inject(SavedPrinters);
  private readonly presence = inject(PrinterPresence);
  private readonly posSettings = this.store.selectSignal(SharedState.getPosSettings);

  readonly badge = computed(() => printerBadge(this.saved.all()));
  readonly meaning = computed(() => badgeMeanings[this.badge()]);
  readonly allowsSeveralPrinters = computed(
    () => settingValueOf(this.posSettings(), PosSettingKey.MultiTemplate) === SETTING_VALUE_ON,
  );

  /**
   * Checks whether all Bluetooth printers can be reached. If not, the dot on the printer button of the sell page turns
   * red.
   */
  refresh(): Promise<void> {
    return this.presence.check();
  }

  /**
   * Shows a hint that several printers can be connected. The hint appears beside the printer button, and only once on
   * each device.
   */
  async showHint(button: Element): Promise<void> {
    if (!this.storage.getItem(LocalKey.displayPrinterHint)) await this.hints.explainPrinters(button);
  }

  async openPrinters(): Promise<void> {
    if (!this.connection.isOnline) {
      await this.messages.offline(WARNING_MS);
      return;
    }
    const templates = this.store.selectSnapshot(SharedState.getTemplateSettings);
    await this.navigation.navigateForward('/available-printers', { state: { templates } });
  }
}
