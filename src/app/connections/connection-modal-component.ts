import { Component, computed, inject, type Signal, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { bluetoothOutline, printOutline, wifiOutline } from 'ionicons/icons';
import { OverlayFrameComponent } from '../../components/overlays/overlay-frame-component';
import { PrinterConnectionType } from '../../core/app-constants';
import { parseJson } from '../../core/parse-json';
import { LocalKey } from '../../core/storage-keys';
import { StorageService } from '../../core/storage-service';
import { environment } from '../../environments/environment';
import { Bluetooth } from '../../platform/bluetooth';
import { Device } from '../../platform/device';
import { NativeHttp } from '../../platform/native-http';
import { UsbSerial } from '../../platform/usb-serial';
import { PrinterService } from '../../printing/printer-service';
import { NetworkService } from '../network-service';
import type { ConnectedPrinter } from '../../printing/connected-printer';

interface Check {
  readonly id: string;
  readonly icon: string;
  readonly label: string;
  readonly passes: Signal<boolean>;
  /** for yes and no, where these aren't "Connected" and "Disconnected" */
  readonly texts?: readonly [string, string];
}

const PRINTER_BAUD_RATE = 9_600;

/** Checks once, at opening, what the till needs around it. */
@Component({
  selector: 'app-connection-modal',
  templateUrl: './connection-modal-component.html',
  styleUrl: './connection-modal-component.css',
  imports: [IonButton, IonIcon, OverlayFrameComponent, TranslatePipe],
})
export class ConnectionModalComponent {
  private readonly storage = inject(StorageService);
  private readonly device = inject(Device);
  private readonly nativeHttp = inject(NativeHttp);
  private readonly bluetooth = inject(Bluetooth);
  private readonly network = inject(NetworkService);
  private readonly usbSerial = inject(UsbSerial);

  readonly pltStatus = signal(false);
  readonly bleStatus = signal(false);
  readonly status = signal(false);
  readonly printerStatus = signal(false);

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
    if (!this.device.isDesktop) {
      void this.getVelmoWebsiteStatus();
      void this.checkBluetooth();
    }
    void this.network.getNetworkStatus().then(({ connected }) => this.status.set(connected));
    this.checkPrinterConnected();
    void this.probeUsbPrinter();

    const printers = inject(PrinterService);
    printers
      .checkPrinterConnect()
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.printerStatus.set(true));
    printers
      .checkPrinterDisconnect()
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.printerStatus.set(false));
  }

  statusText({ passes, texts: [yes, no] = ['Connected', 'Disconnected'] }: Check): string {
    return passes() ? yes : no;
  }

  async getVelmoWebsiteStatus(): Promise<void> {
    try {
      const { status } = await this.nativeHttp.request({ method: 'GET', url: environment.webPlatformUrl });
      this.pltStatus.set(status === 200);
    } catch (error) {
      console.warn('The web platform doesn’t answer.', error);
    }
  }

  checkPrinterConnected(): void {
    this.printerStatus.set(this.storedPrinter()?.isConnected === true);
  }

  private async checkBluetooth(): Promise<void> {
    try {
      this.bleStatus.set(await this.bluetooth.isEnabled());
    } catch (error) {
      console.warn('No Bluetooth.', error);
    }
  }

  /** Only opening its port tells whether a USB printer is really there. */
  private async probeUsbPrinter(): Promise<void> {
    const printer = this.storedPrinter();
    if (printer?.connectionType !== PrinterConnectionType.USB) return;
    const { printerVid: vid = '', printerPid: pid = '' } = printer;
    try {
      await this.usbSerial.requestPermission({ vid, pid, driver: 'CdcAcmSerialDriver' });
      await this.usbSerial.open(PRINTER_BAUD_RATE);
    } catch (error) {
      console.warn('The USB printer doesn’t answer.', error);
      this.printerStatus.set(false);
      return;
    }
    this.printerStatus.set(true);
    this.storage.setItem(
      LocalKey.connectedPrinter,
      JSON.stringify({ ...this.storedPrinter(), isConnected: true }),
    );
  }

  private storedPrinter(): ConnectedPrinter | null {
    return parseJson<ConnectedPrinter>(this.storage.getItem(LocalKey.connectedPrinter));
  }
}
