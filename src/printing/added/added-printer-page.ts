/*
 * Keeps one printer in a signal and, as JSON, in the storage, and lets the user test or disconnect
 * it. A printer handed over by the router is stored first, because the page reads the storage
 * again whenever it is entered. From then on, plug events and an attempt to open the USB port
 * update only `isConnected`, and each such change goes to the signal and the storage together.
 * Disconnecting closes an Epson or Bluetooth connection, clears the storage and returns to the
 * settings.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { printOutline } from 'ionicons/icons';
import { HeaderComponent } from '../../components/page/header-component';
import { PrinterConnectionType } from '../../core/app-constants';
import { AlertService } from '../../core/messages/alert-service';
import { UsageEvents } from '../../core/session/usage-events';
import { parseJson } from '../../core/storage/parse-json';
import { LocalKey } from '../../core/storage/storage-keys';
import { StorageService } from '../../core/storage/storage-service';
import { injectText } from '../../core/text/inject-text';
import { UsbSerial } from '../../platform/printers/usb-serial';
import { BluetoothService } from '../outputs/bluetooth-service';
import { EpsonOutput } from '../outputs/epson-output';
import { PrinterService } from '../printer-service';
import type { ConnectedPrinter } from '../saved/connected-printer';
import { fromConnectedPrinter } from '../saved/earlier-printers';
import { isEpsonPrinter } from '../saved/saved-printer';
import { TestPrintService } from '../test-print-service';

const USB_BAUD_RATE = 9_600;

/**
 * Shows a single printer, which the user can test or disconnect. The printer is either a USB printer that the user has
 * just added, or a printer that was saved by an earlier version of the app.
 */
@Component({
  selector: 'app-added-printer',
  templateUrl: './added-printer-page.html',
  styleUrl: './added-printer-page.css',
  imports: [
    HeaderComponent,
    IonButton,
    IonContent,
    IonFooter,
    IonIcon,
    IonSpinner,
    IonToolbar,
    TranslatePipe,
  ],
})
export class AddedPrinterPage {
  private readonly storage = inject(StorageService);
  private readonly navigation = inject(NavController);
  private readonly alerts = inject(AlertService);
  private readonly text = injectText();
  private readonly usb = inject(UsbSerial);
  private readonly bluetooth = inject(BluetoothService);
  private readonly epson = inject(EpsonOutput);
  private readonly tests = inject(TestPrintService);

  protected readonly icons = { print: printOutline };
  protected readonly connections = PrinterConnectionType;

  readonly printer = signal<ConnectedPrinter>({});
  readonly address = computed(() => fromConnectedPrinter(this.printer()).printerAddress);
  readonly isPrinting = signal(false);

  constructor() {
    inject(UsageEvents).showScreen('AddedPrinter');
    // The router only exposes the navigation while it is under way, so its state has to be read in
    // the constructor. Later, `currentNavigation()` returns null.
    const handedOver = inject(Router).currentNavigation()?.extras.state as ConnectedPrinter | undefined;
    if (handedOver?.connectionType) this.keep(handedOver);

    // Without an argument, `takeUntilDestroyed` needs an injection context, so both subscriptions
    // are made in the constructor.
    const plugs = inject(PrinterService);
    plugs
      .checkPrinterConnect()
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.setConnected(true));
    plugs
      .checkPrinterDisconnect()
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.setConnected(false));
  }

  ionViewWillEnter(): void {
    // Ionic can keep a page alive and show it again without constructing it, so the printer is
    // read on every entry. With nothing stored, the printer becomes `{}`, which has no connection
    // type, and the port isn't checked.
    this.printer.set(parseJson<ConnectedPrinter>(this.storage.getItem(LocalKey.connectedPrinter)) ?? {});
    if (this.printer().connectionType === PrinterConnectionType.USB) void this.checkUSBDeviceConnection();
  }

  async print(): Promise<void> {
    this.isPrinting.set(true);
    await this.tests.testPrint(fromConnectedPrinter(this.printer()));
    this.isPrinting.set(false);
  }

  confirmDisconnect(): Promise<void> {
    return this.alerts.showAlert({
      message: this.text('Do you want to disconnect printer?'),
      cssClass: 'velmo-alert-type-1',
      buttons: [
        { text: this.text('Cancel'), role: 'cancel' },
        { text: this.text('Disconnect'), handler: () => void this.disconnect() },
      ],
    });
  }

  pairNewPrinter(): void {
    void this.navigation.navigateForward('/settings/printers');
  }

  /**
   * Disconnects from the printer and goes back to the settings. Doesn't wait for the connection to close, because the
   * printer may have to finish a receipt first.
   */
  private async disconnect(): Promise<void> {
    const printer = this.printer();
    // Epson is tested first, because an Epson printer can be connected over Bluetooth, too, but
    // has to be closed through `EpsonOutput`. For a USB printer nothing is closed here, and
    // `closed` stays undefined.
    const closed = isEpsonPrinter(printer)
      ? this.epson.disconnect()
      : printer.connectionType === PrinterConnectionType.BLUETOOTH
        ? this.bluetooth.disconnect()
        : undefined;
    // Nothing awaits this promise, so a failure has to be caught here. It is only logged, and the
    // printer is forgotten all the same.
    closed?.catch((error: unknown) => console.warn('The printer could not be disconnected.', error));
    this.storage.removeItem(LocalKey.connectedPrinter);
    this.storage.removeItem(LocalKey.selectedBluetooth);
    await this.navigation.navigateBack('/settings');
  }

  /**
   * Checks whether the USB printer is still connected. The app can only find this out by opening the printer's port.
   */
  private async checkUSBDeviceConnection(): Promise<void> {
    const { printerVid: vid = '', printerPid: pid = '' } = this.printer();
    try {
      // The permission is requested before the port is opened. If either step fails, the printer
      // counts as disconnected.
      await this.usb.requestPermission({ vid, pid, driver: 'CdcAcmSerialDriver' });
      await this.usb.open(USB_BAUD_RATE);
      this.setConnected(true);
    } catch (error) {
      console.warn('The connection to the USB printer could not be opened.', error);
      this.setConnected(false);
    }
  }

  private setConnected(isConnected: boolean): void {
    // An event can arrive while no printer is stored. Without this check, `{}` would be saved as
    // `{ isConnected: true }`, a printer without a connection type.
    if (this.printer().connectionType) this.keep({ ...this.printer(), isConnected });
  }

  /**
   * The storage has to match the signal, because `ionViewWillEnter` replaces the signal's value
   * with the stored one.
   */
  private keep(printer: ConnectedPrinter): void {
    this.printer.set(printer);
    this.storage.setItem(LocalKey.connectedPrinter, JSON.stringify(printer));
  }
}
