/*
 * Binds each feature of the device and the cloud to the class that the app gets when it injects
 * that feature. Angular creates an instance when it is first injected and then shares it
 * throughout the environment injector. Not every class here simulates something: `AppState`,
 * `BackButton`, `InAppBrowser`, `NativeHttp`, `Network`, `ScreenOrientation` and `UserPool` get
 * the same classes as in `platform.ts`. Both files export `providePlatform` with the same
 * signature, so its caller needn't know which one it got. A feature that is added to one list
 * needs an entry in the other too, or injecting it can fail at run time.
 */
import {
  inject,
  makeEnvironmentProviders,
  provideEnvironmentInitializer,
  type EnvironmentProviders,
} from '@angular/core';
import { Analytics, LocalAnalytics } from './clouds/analytics';
import { CrashReports, LocalCrashReports } from './clouds/crash-reports';
import { DocumentStore, LocalDocumentStore } from './clouds/document-store';
import { FlagClient, LocalFlagClient } from './clouds/flag-client';
import { LocalCloudEvents } from './clouds/local-cloud-events';
import { LocalMonitoring, Monitoring } from './clouds/monitoring';
import { LocalPush, Push } from './clouds/push';
import { LocalRemoteConfig, RemoteConfig } from './clouds/remote-config';
import { LocalSessionRecording, SessionRecording } from './clouds/session-recording';
import { LocalSupportChat, SupportChat } from './clouds/support-chat';
import { CognitoUserPool, UserPool } from './clouds/user-pool';
import { AppState, CapacitorAppState } from './device/app-state';
import { BackButton, IonicBackButton } from './device/back-button';
import { BarcodeScanner, LocalBarcodeScanner } from './device/barcode-scanner';
import { Camera, LocalCamera } from './device/camera';
import { Device, LocalDevice } from './device/device';
import { BrowserFileSharing, FileSharing } from './device/file-sharing';
import { CapacitorInAppBrowser, InAppBrowser } from './device/in-app-browser';
import { CapacitorNativeHttp, NativeHttp } from './device/native-http';
import { CapacitorNetwork, Network } from './device/network';
import { LocalNfc, Nfc } from './device/nfc';
import { LocalPaymentDevice, PaymentDevice } from './device/payment-device';
import { CapacitorScreenOrientation, ScreenOrientation } from './device/screen-orientation';
import { EncryptedStore, SecureStore } from './device/secure-store';
import { LocalSoftPos, SoftPos } from './device/soft-pos';
import { Bluetooth, LocalBluetooth } from './printers/bluetooth';
import { BluetoothSerial, LocalBluetoothSerial } from './printers/bluetooth-serial';
import { EpsonPrinters, LocalEpsonPrinters } from './printers/epson-printers';
import { LocalNetworkPrinters, NetworkPrinters } from './printers/network-printers';
import { BrowserPageRenderer, PageRenderer } from './printers/page-renderer';
import { LocalPrintScreen, PrintDialog } from './printers/print-dialog';
import { LocalSearchPermissions, SearchPermissions } from './printers/search-permissions';
import { LocalUsbPrinters, UsbPrinters } from './printers/usb-printers';
import { LocalUsbSerial, UsbSerial } from './printers/usb-serial';
import { Simulator } from './simulator';

/**
 * Provides a simulated device and simulated cloud services for development and end-to-end tests. Developers and tests
 * control them through `window.simulator`.
 */
export function providePlatform(): EnvironmentProviders {
  // `Simulator` is its own token, so the local classes that inject it share one instance and
  // therefore one state. The initializer runs when the environment injector is created, which puts
  // the simulator on `window` before a feature is used. Without it, Angular would create the
  // simulator only when some class first injected it. `NetworkPrinters` comes from a factory that
  // calls the constructor without arguments. Angular runs the factory in an injection context, so
  // `inject` can be used while the object is built. If a token were listed twice, the last entry
  // would win.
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
    { provide: PageRenderer, useClass: BrowserPageRenderer },
    { provide: PaymentDevice, useClass: LocalPaymentDevice },
    { provide: PrintDialog, useClass: LocalPrintScreen },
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
