import {
  inject,
  makeEnvironmentProviders,
  provideEnvironmentInitializer,
  type EnvironmentProviders,
} from '@angular/core';
import { Analytics, LocalAnalytics } from './analytics';
import { AppState, CapacitorAppState } from './app-state';
import { BackButton, IonicBackButton } from './back-button';
import { BarcodeScanner, LocalBarcodeScanner } from './barcode-scanner';
import { Bluetooth, LocalBluetooth } from './bluetooth';
import { BluetoothSerial, LocalBluetoothSerial } from './bluetooth-serial';
import { Camera, LocalCamera } from './camera';
import { CrashReports, LocalCrashReports } from './crash-reports';
import { Device, LocalDevice } from './device';
import { DocumentStore, LocalDocumentStore } from './document-store';
import { EpsonPrinters, LocalEpsonPrinters } from './epson-printers';
import { BrowserFileSharing, FileSharing } from './file-sharing';
import { FlagClient, LocalFlagClient } from './flag-client';
import { CapacitorInAppBrowser, InAppBrowser } from './in-app-browser';
import { LocalCloudEvents } from './local-cloud-events';
import { LocalMonitoring, Monitoring } from './monitoring';
import { CapacitorNativeHttp, NativeHttp } from './native-http';
import { CapacitorNetwork, Network } from './network';
import { LocalNetworkPrinters, NetworkPrinters } from './network-printers';
import { LocalNfc, Nfc } from './nfc';
import { BrowserPagePainter, PagePainter } from './page-painter';
import { LocalPaymentDevice, PaymentDevice } from './payment-device';
import { LocalPrintScreen, PrintScreen } from './print-screen';
import { LocalPush, Push } from './push';
import { LocalRemoteConfig, RemoteConfig } from './remote-config';
import { CapacitorScreenOrientation, ScreenOrientation } from './screen-orientation';
import { LocalSearchPermissions, SearchPermissions } from './search-permissions';
import { EncryptedStore, SecureStore } from './secure-store';
import { LocalSessionRecording, SessionRecording } from './session-recording';
import { Simulator } from './simulator';
import { LocalSoftPos, SoftPos } from './soft-pos';
import { LocalSupportChat, SupportChat } from './support-chat';
import { LocalUsbPrinters, UsbPrinters } from './usb-printers';
import { LocalUsbSerial, UsbSerial } from './usb-serial';
import { CognitoUserPool, UserPool } from './user-pool';

/** A device and clouds that exist in the browser and the local back end only, steered by `window.simulator`. */
export function providePlatform(): EnvironmentProviders {
  return makeEnvironmentProviders([
    Simulator,
    LocalCloudEvents,
    provideEnvironmentInitializer(() => (window.simulator = inject(Simulator))),
    { provide: Analytics, useClass: LocalAnalytics },
    { provide: AppState, useClass: CapacitorAppState },
    { provide: BackButton, useClass: IonicBackButton },
    { provide: BarcodeScanner, useClass: LocalBarcodeScanner },
    { provide: Bluetooth, useClass: LocalBluetooth },
    { provide: BluetoothSerial, useClass: LocalBluetoothSerial },
    { provide: Camera, useClass: LocalCamera },
    { provide: CrashReports, useClass: LocalCrashReports },
    { provide: Device, useClass: LocalDevice },
    { provide: DocumentStore, useClass: LocalDocumentStore },
    { provide: EpsonPrinters, useClass: LocalEpsonPrinters },
    { provide: FileSharing, useClass: BrowserFileSharing },
    { provide: FlagClient, useClass: LocalFlagClient },
    { provide: InAppBrowser, useClass: CapacitorInAppBrowser },
    { provide: Monitoring, useClass: LocalMonitoring },
    { provide: NativeHttp, useClass: CapacitorNativeHttp },
    { provide: Network, useClass: CapacitorNetwork },
    { provide: NetworkPrinters, useFactory: () => new LocalNetworkPrinters() },
    { provide: Nfc, useClass: LocalNfc },
    { provide: PagePainter, useClass: BrowserPagePainter },
    { provide: PaymentDevice, useClass: LocalPaymentDevice },
    { provide: PrintScreen, useClass: LocalPrintScreen },
    { provide: Push, useClass: LocalPush },
    { provide: RemoteConfig, useClass: LocalRemoteConfig },
    { provide: ScreenOrientation, useClass: CapacitorScreenOrientation },
    { provide: SearchPermissions, useClass: LocalSearchPermissions },
    { provide: SecureStore, useClass: EncryptedStore },
    { provide: SessionRecording, useClass: LocalSessionRecording },
    { provide: SoftPos, useClass: LocalSoftPos },
    { provide: SupportChat, useClass: LocalSupportChat },
    { provide: UsbPrinters, useClass: LocalUsbPrinters },
    { provide: UsbSerial, useClass: LocalUsbSerial },
    { provide: UserPool, useClass: CognitoUserPool },
  ]);
}
