import { Component, computed, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { Store } from '@ngxs/store';
import {
  checkmarkCircle,
  chevronDownOutline,
  closeOutline,
  createOutline,
  printOutline,
  trashOutline,
  warning,
} from 'ionicons/icons';
import { OverlayService } from '../../components/overlays/overlay-service';
import { HeaderActionComponent } from '../../components/page/header-action-component';
import { HeaderComponent } from '../../components/page/header-component';
import { PosSettingKey, SETTING_VALUE_ON } from '../../core/app-constants';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import { MessageService } from '../../core/messages/message-service';
import { UsageEvents } from '../../core/session/usage-events';
import { settingValueOf } from '../../core/settings/setting-value-of';
import { LocalKey } from '../../core/storage/storage-keys';
import { StorageService } from '../../core/storage/storage-service';
import { CountedPipe } from '../../core/text/counted';
import { sellPageUrl } from '../../registers/sell-page-url';
import { SharedState } from '../../state/shared-state';
import { PrinterPresence } from '../saved/printer-presence';
import { isSamePrinter, keyOf, nameOf, type SavedPrinter } from '../saved/saved-printer';
import { SavedPrinters } from '../saved/saved-printers';
import { AssignTemplateComponent } from '../templates/assign-template-component';
import { TestPrintService } from '../test-print-service';
import { PrinterConnectionComponent } from './printer-connection-component';

const WARNING_MS = 2_000;
/**
 * How long the app ignores taps on the delete buttons after the user has removed a printer. The next printer in the
 * list then moves up under the user's finger, and a double tap would remove it, too.
 */
const DOUBLE_TAP_MS = 500;

/**
 * Lists the printers that are saved on this device. The user can add, test and remove printers, and choose which
 * receipts and kitchen tickets each printer prints.
 */
@Component({
  selector: 'app-available-printers',
  templateUrl: './available-printers-page.html',
  styleUrl: './available-printers-page.css',
  imports: [
    CountedPipe,
    HeaderActionComponent,
    HeaderComponent,
    IonButton,
    IonContent,
    IonIcon,
    IonSpinner,
    PrinterConnectionComponent,
    TranslatePipe,
  ],
})
export class AvailablePrintersPage {
  private readonly store = inject(Store);
  private readonly storage = inject(StorageService);
  private readonly messages = inject(MessageService);
  private readonly connection = inject(OnlineOfflineService);
  private readonly navigation = inject(NavController);
  private readonly overlays = inject(OverlayService);
  private readonly presence = inject(PrinterPresence);
  private readonly tests = inject(TestPrintService);
  protected readonly saved = inject(SavedPrinters);

  protected readonly icons = {
    add: printOutline,
    close: closeOutline,
    delete: trashOutline,
    edit: createOutline,
    expand: chevronDownOutline,
    failed: warning,
    works: checkmarkCircle,
  };
  /** The index of the last printer whose details are shown when the page opens. All printers after it are collapsed. */
  protected readonly lastExpandedIndex = 10;
  protected readonly keyOf = keyOf;
  protected readonly nameOf = nameOf;

  private readonly query = toSignal(inject(ActivatedRoute).queryParamMap);
  private readonly posSettings = this.store.selectSignal(SharedState.getPosSettings);
  readonly multiTemplateEnabledInPos = computed(
    () => settingValueOf(this.posSettings(), PosSettingKey.MultiTemplate) === SETTING_VALUE_ON,
  );
  readonly mayAdd = computed(() => this.multiTemplateEnabledInPos() || this.saved.active().length === 0);

  /** The printers that are printing a test page at the moment. Their test buttons are disabled. */
  private readonly printersInTest = signal<readonly SavedPrinter[]>([]);
  private removedAt = -Infinity;

  constructor() {
    inject(UsageEvents).showScreen('AvailablePrinters');
  }

  ionViewWillEnter(): void {
    this.saved.migrateEarlierPrinters();
    void this.presence.check();
  }

  isTested(printer: SavedPrinter): boolean {
    return this.printersInTest().some((other) => isSamePrinter(printer, other));
  }

  async testPrint(printer: SavedPrinter): Promise<void> {
    if (this.isTested(printer)) return;
    this.printersInTest.update((printers) => [...printers, printer]);
    await this.tests.testPrint(printer);
    this.printersInTest.update((printers) => printers.filter((other) => other !== printer));
  }

  async assignTemplate(printerData: SavedPrinter): Promise<void> {
    await this.overlays.openSheet(AssignTemplateComponent, { id: 'at-printer', inputs: { printerData } });
    void this.presence.check();
  }

  deleteTemplate(printer: SavedPrinter): void {
    if (performance.now() - this.removedAt < DOUBLE_TAP_MS) return;
    this.removedAt = performance.now();
    this.saved.remove(printer);
    void this.presence.check();
  }

  async pairNewPrinter(): Promise<void> {
    if (this.connection.isOnline) await this.navigation.navigateForward('/settings/printers');
    else await this.messages.offline(WARNING_MS);
  }

  async dismiss(): Promise<void> {
    // Go back to the page that the user came from. This is the sell page if the address has no `navPage`, because all
    // other pages add it. If no sell page layout is stored, there is no sell page to return to, so open the settings.
    const isFromSelling = !this.query()?.has('navPage') && this.storage.getItem(LocalKey.layoutType) !== null;
    await this.navigation.navigateBack(isFromSelling ? sellPageUrl(this.storage) : '/settings');
  }
}
