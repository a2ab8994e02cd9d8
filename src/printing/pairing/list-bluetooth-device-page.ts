/*
 * Prepares and runs a search for Epson printers and saves the one that the user taps. Opening the
 * page checks the permissions first, then Bluetooth, and only then starts a discovery run, while
 * the refresh button begins at the Bluetooth check. The current run is kept in a signal, from
 * which the list and the search state are derived. Since each step of the preparation can wait for
 * the user, `isLeft` records that the page is closing, so that nothing is started or saved
 * afterwards.
 */
import { Component, computed, DestroyRef, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { bluetoothOutline } from 'ionicons/icons';
import { HeaderComponent } from '../../components/page/header-component';
import { AlertService } from '../../core/messages/alert-service';
import { injectText } from '../../core/text/inject-text';
import { Device } from '../../platform/device/device';
import { type DiscoveryRun, EpsonDiscovery } from '../epson-discovery';
import { BluetoothService } from '../outputs/bluetooth-service';
import { PairPrintersService } from '../pair-printers-service';
import { PrinterSearchPermission } from '../printer-search-permission';
import { SavedPrinters } from '../saved/saved-printers';
import { DeviceListComponent } from './device-list-component';
import { PermissionAlertService } from './permission-alert-service';

/** Searches for Epson printers on the network and over Bluetooth. A tap on a printer saves it. */
@Component({
  selector: 'app-list-bluetooth-device',
  template: `
    <app-header buttonType="back" backTo="/available-printers" [title]="'Select Device' | translate" />
    <ion-content>
      <main>
        <app-device-list
          [heading]="'Paired Devices' | translate"
          [devices]="devices()"
          [isSearching]="isSearching()"
          (refreshed)="startEpsonDiscovery()"
          (chosen)="selectBluetooth($event)"
        />
      </main>
    </ion-content>
    @if (isIOS) {
      <ion-footer>
        <ion-toolbar>
          <ion-button expand="block" (click)="discovery.pairNewPrinter()">
            <ion-icon slot="start" [icon]="icon" aria-hidden="true" />
            {{ 'Pair a new bluetooth device' | translate }}
          </ion-button>
        </ion-toolbar>
      </ion-footer>
    }
  `,
  styles: `
    main {
      max-inline-size: 40rem;
      margin-inline: auto;
      padding-inline: var(--till-space-4);
    }
    ion-footer ion-toolbar {
      --padding-start: var(--till-space-4);
      --padding-end: var(--till-space-4);
    }
  `,
  imports: [
    DeviceListComponent,
    HeaderComponent,
    IonButton,
    IonContent,
    IonFooter,
    IonIcon,
    IonToolbar,
    TranslatePipe,
  ],
})
export class ListBluetoothDevicePage {
  private readonly device = inject(Device);
  private readonly bluetooth = inject(BluetoothService);
  private readonly permission = inject(PrinterSearchPermission);
  private readonly permissionAlert = inject(PermissionAlertService);
  private readonly alerts = inject(AlertService);
  private readonly pairing = inject(PairPrintersService);
  private readonly saved = inject(SavedPrinters);
  private readonly navigation = inject(NavController);
  private readonly text = injectText();
  protected readonly discovery = inject(EpsonDiscovery);

  protected readonly icon = bluetoothOutline;
  /**
   * Decides whether the footer with the pairing button is shown, and how `offerBluetooth` gets
   * Bluetooth switched on.
   */
  protected readonly isIOS = this.device.platform === 'ios';

  /**
   * Stays `undefined` until the first search starts. Each new search replaces the run, so the list
   * then shows only what the new run has found.
   */
  private readonly run = signal<DiscoveryRun | undefined>(undefined);
  /**
   * `true` while the app asks the user to allow the search and to switch Bluetooth on. The search starts afterwards.
   */
  private readonly isPreparing = signal(false);
  /**
   * Includes the preparation, when there may be no run yet. Otherwise, the list would say "No
   * device found" behind the alert, and the refresh button could start the preparation a second
   * time.
   */
  readonly isSearching = computed(() => this.isPreparing() || (this.run()?.isRunning() ?? false));
  private readonly found = computed(() => this.run()?.found() ?? []);
  readonly devices = computed(() => {
    // The printers that are already saved on this device get a check mark.
    const known = this.saved.all().map(({ target }) => target);
    // `target` identifies a printer throughout this page: as the id of its row, in the comparison
    // with the saved printers and in `selectBluetooth`. The note shows the IP address, or the
    // target if the IP address is empty, as for a printer found over Bluetooth.
    return this.found().map(({ deviceName, ipAddress, target }) => ({
      id: target,
      name: deviceName,
      note: ipAddress || target,
      isChosen: known.includes(target),
    }));
  });

  /**
   * Becomes `true` when the page starts to close or is destroyed, whichever comes first, and is
   * never reset.
   */
  private isLeft = false;

  constructor() {
    // Also covers the ways out that don't go through `closeModal`, such as the back button in the
    // header. The search would otherwise go on without a page to show its results.
    inject(DestroyRef).onDestroy(() => {
      this.isLeft = true;
      this.run()?.stop();
    });
    // The promise can be ignored here, because `start` catches and logs its own errors.
    void this.start();
  }

  /**
   * Sets `isPreparing` itself, because the refresh button calls this method without going through
   * `start`.
   */
  async startEpsonDiscovery(): Promise<void> {
    this.isPreparing.set(true);
    if (!(await this.bluetooth.checkConnection())) await this.offerBluetooth();
    // The user may have left while the alert about Bluetooth was open. A run started now would
    // never be stopped, because the `onDestroy` callback may already have been called.
    if (!this.isLeft) this.run.set(this.discovery.start());
    this.isPreparing.set(false);
  }

  async selectBluetooth(target: string): Promise<void> {
    // The list emits only the id, so the full device info is looked up in the current run. A
    // target that this run hasn't found is ignored.
    const printer = this.found().find((found) => found.target === target);
    if (!printer || this.isLeft) return;
    // Leaving first sets `isLeft`, so a second tap can't save the printer again. Saving doesn't
    // need the page: `PairPrintersService` does it and shows a warning itself if the printer is
    // already saved.
    this.closeModal();
    await this.pairing.addEpsonPrinter(printer);
  }

  /** Goes back to the previous page, but only once. Otherwise, a double tap would go back two pages. */
  private closeModal(): void {
    if (this.isLeft) return;
    this.isLeft = true;
    this.navigation.back();
  }

  private async start(): Promise<void> {
    this.isPreparing.set(true);
    try {
      // A result without a value means that no permission is missing. Otherwise, no search starts,
      // and both buttons of the alert lead away from this page.
      const missing = await this.permission.findMissing();
      if (!missing) await this.startEpsonDiscovery();
      else await this.showPermissionAlert(missing);
    } catch (error) {
      console.warn('The search for printers could not be started.', error);
    } finally {
      // Needed for the paths that don't get to the end of `startEpsonDiscovery`: a missing
      // permission or an error. Without it, the list would show a search forever.
      this.isPreparing.set(false);
    }
  }

  private showPermissionAlert(missing: 'location' | 'nearbyDevices'): Promise<void> {
    const message =
      missing === 'location'
        ? this.text('Location permission is required to find a printer. Please allow it from setting')
        : this.text(
            'Nearby device scan permission is required to find a printer. Please allow it from setting',
          );
    return this.permissionAlert.show(this.text('Permissions required'), message, () => this.closeModal());
  }

  /**
   * Asks the user to switch Bluetooth on. The promise resolves even if the user refuses, because the search can still
   * find network printers without Bluetooth.
   */
  private offerBluetooth(): Promise<void> {
    return new Promise((resolve) => {
      // An iOS app can't switch Bluetooth on by itself, so the user is sent to the settings there.
      // `finally` lets the search go on even if this step fails.
      const enable = async () => {
        if (this.isIOS) await this.device.openBluetoothSettings();
        else await this.bluetooth.connectWithBluetooth();
      };
      void this.alerts.showAlert({
        message: this.text(
          'Do you want to connect bluetooth printer? if yes than you need to enable bluetooth and allow new connection',
        ),
        cssClass: 'velmo-alert-type-1',
        buttons: [
          { text: this.text('Cancel'), role: 'cancel', handler: resolve },
          { text: this.text('Enable Bluetooth'), handler: () => void enable().finally(resolve) },
        ],
      });
    });
  }
}
