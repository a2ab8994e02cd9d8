/*
 * Builds the rows of a connection dialog from signals that start as false and turn true when a
 * check succeeds. The constructor starts the checks without waiting for them, so the dialog can
 * appear at once and its rows change as answers arrive. Each row in checks holds a reference to
 * its signal, from which statusText() and allPass get their results. The printer row differs: it
 * follows the badge of PrinterStatusService and can change while the dialog is open.
 */
import { Component, computed, inject, type Signal, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { bluetoothOutline, printOutline, wifiOutline } from 'ionicons/icons';
import { OverlayFrameComponent } from '../../components/overlays/overlay-frame-component';
import { OverlayRef } from '../../components/overlays/overlay-ref';
import { NetworkService } from '../../core/connection/network-service';
import { environment } from '../../environments/environment';
import { Device } from '../../platform/device/device';
import { NativeHttp } from '../../platform/device/native-http';
import { Bluetooth } from '../../platform/printers/bluetooth';
import { PrinterStatusService } from '../../sell-pages/printer-status-service';

interface Check {
  readonly id: string;
  readonly icon: string;
  readonly label: string;
  /**
   * The signal itself is stored and not its current value, so a row keeps up with a check that
   * ends after the list was built.
   */
  readonly passes: Signal<boolean>;
  /** The texts for a working and for a missing connection. The defaults are "Connected" and "Disconnected". */
  readonly texts?: readonly [string, string];
}

/**
 * A dialog that shows whether the app's connections work, such as those to the internet and the printer. The
 * connections are checked once, when the dialog opens.
 */
@Component({
  selector: 'app-connection-modal',
  templateUrl: './connection-modal-component.html',
  styleUrl: './connection-modal-component.css',
  imports: [IonButton, IonIcon, OverlayFrameComponent, TranslatePipe],
})
export class ConnectionModalComponent {
  private readonly device = inject(Device);
  private readonly nativeHttp = inject(NativeHttp);
  private readonly bluetooth = inject(Bluetooth);
  private readonly network = inject(NetworkService);
  private readonly navigation = inject(NavController);
  private readonly overlay = inject(OverlayRef);
  private readonly printers = inject(PrinterStatusService);

  readonly pltStatus = signal(false);
  readonly bleStatus = signal(false);
  readonly status = signal(false);
  /**
   * Only the badge "success" counts as connected. Any other badge shows the printer as
   * disconnected.
   */
  readonly printerStatus = computed(() => this.printers.badge() === 'success');

  /**
   * This field must stay below the signals it refers to, because class fields are set from top to
   * bottom.
   */
  protected readonly checks: readonly Check[] = [
    {
      id: 'velmo-platform',
      icon: 'assets/images/velmo_connection.svg',
      label: 'Velmo platform',
      passes: this.pltStatus,
    },
    {
      id: 'bluetooth',
      icon: bluetoothOutline,
      label: 'Bluetooth',
      passes: this.bleStatus,
      texts: ['Enabled', 'Disabled'],
    },
    { id: 'i-connect', icon: wifiOutline, label: 'Internet Connection', passes: this.status },
    { id: 'printer', icon: printOutline, label: 'Printer', passes: this.printerStatus },
  ];
  readonly allPass = computed(() => this.checks.every(({ passes }) => passes()));

  constructor() {
    // On a desktop these two checks are not started, so their signals keep the value false.
    if (!this.device.isDesktop) {
      void this.getVelmoWebsiteStatus();
      void this.checkBluetooth();
    }
    void this.network.getNetworkStatus().then(({ connected }) => this.status.set(connected));
    void this.printers.refresh();
  }

  /**
   * The default texts apply when a row has none. With a passing signal the Bluetooth row gives
   * "Enabled", while the printer row, which has no texts, gives "Connected".
   */
  statusText({ passes, texts: [yes, no] = ['Connected', 'Disconnected'] }: Check): string {
    return passes() ? yes : no;
  }

  async getVelmoWebsiteStatus(): Promise<void> {
    try {
      // Only the status 200 counts. Another status sets false, and a request that throws leaves
      // the signal at its first value, which is also false.
      const { status } = await this.nativeHttp.request({ method: 'GET', url: environment.webPlatformUrl });
      this.pltStatus.set(status === 200);
    } catch (error) {
      console.warn('The connection check could not reach the web platform.', error);
    }
  }

  async openPrinters(): Promise<void> {
    // The dialog is closed before the navigation starts, so that it doesn't stay on top of the
    // printer page.
    await this.overlay.cancel();
    await this.navigation.navigateForward('/available-printers', { queryParams: { navPage: 'settings' } });
  }

  private async checkBluetooth(): Promise<void> {
    try {
      this.bleStatus.set(await this.bluetooth.isEnabled());
    } catch (error) {
      console.warn('The connection check could not find out whether Bluetooth is on.', error);
    }
  }
}
