/*
 * Binds each feature to the class that does the real work, so that feature code injects one class
 * and needn't choose between phone and browser itself. Five features have a version for each:
 * `FileSharing`, `PageRenderer`, `PrintDialog`, `SecureStore` and `SupportChat`. The others get
 * the same class everywhere, so a browser also gets classes such as `NearpaySoftPos`. Creating
 * that one works there, because `registerPlugin` only returns a proxy, but its calls reject, as no
 * web implementation is registered with it. Callers of such features must therefore expect a
 * rejected promise in a browser.
 */
import { makeEnvironmentProviders, type EnvironmentProviders } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { environment } from '../environments/environment';
import { Analytics, FirebaseAnalytics } from './clouds/analytics';
import { CrashReports, FirebaseCrashReports } from './clouds/crash-reports';
import { DocumentStore, FirebaseDocumentStore } from './clouds/document-store';
import { firebaseOptions, FirebaseProject } from './clouds/firebase-project';
import { FlagClient, LaunchDarklyFlagClient } from './clouds/flag-client';
import { DatadogMonitoring, Monitoring } from './clouds/monitoring';
import { CapacitorPush, Push } from './clouds/push';
import { FirebaseRemoteConfig, RemoteConfig } from './clouds/remote-config';
import { FullStoryRecording, SessionRecording } from './clouds/session-recording';
import { BrowserSupportChat, NativeSupportChat, SupportChat } from './clouds/support-chat';
import { CognitoUserPool, UserPool } from './clouds/user-pool';
import { AppState, CapacitorAppState } from './device/app-state';
import { BackButton, IonicBackButton } from './device/back-button';
import { BarcodeScanner, CameraBarcodeScanner } from './device/barcode-scanner';
import { Camera, DeviceCamera } from './device/camera';
import { CapacitorDevice, Device } from './device/device';
import { BrowserFileSharing, FileSharing, NativeFileSharing } from './device/file-sharing';
import { CapacitorInAppBrowser, InAppBrowser } from './device/in-app-browser';
import { CapacitorNativeHttp, NativeHttp } from './device/native-http';
import { CapacitorNetwork, Network } from './device/network';
import { NativeNfc, Nfc } from './device/nfc';
import { PaymentDevice, SurepayDevice } from './device/payment-device';
import { CapacitorScreenOrientation, ScreenOrientation } from './device/screen-orientation';
import { EncryptedStore, NativeSecureStore, SecureStore } from './device/secure-store';
import { NearpaySoftPos, SoftPos } from './device/soft-pos';
import { Bluetooth, NativeBluetooth } from './printers/bluetooth';
import { BluetoothSerial, NativeBluetoothSerial } from './printers/bluetooth-serial';
import { EpsonPrinters, NativeEpsonPrinters } from './printers/epson-printers';
import { NativeNetworkPrinters, NetworkPrinters } from './printers/network-printers';
import { BrowserPageRenderer, NativePagePainter, PageRenderer } from './printers/page-renderer';
import { BrowserPrintScreen, NativePrintScreen, PrintDialog } from './printers/print-dialog';
import { NativeSearchPermissions, SearchPermissions } from './printers/search-permissions';
import { NativeUsbPrinters, UsbPrinters } from './printers/usb-printers';
import { NativeUsbSerial, UsbSerial } from './printers/usb-serial';

/**
 * Provides the features of the real device and the real cloud services. Development builds use `platform.local.ts`
 * instead, which simulates the device and the services.
 */
export function providePlatform(): EnvironmentProviders {
  // `Capacitor.isNativePlatform()` is evaluated while this array is built, so the choice is fixed
  // before anything is injected. In the iOS or Android app it is true and `SecureStore` becomes
  // `NativeSecureStore`; in a browser it is false and `SecureStore` becomes `EncryptedStore`,
  // which the local platform uses too. `firebaseOptions` gets a ready value, the configuration of
  // the current environment, instead of a class to create. `FirebaseProject` is its own token, so
  // whatever injects it shares one instance. The return type keeps the list out of a component's
  // `providers`, where it would create second instances of these classes.
  return makeEnvironmentProviders([
    FirebaseProject,
    { provide: firebaseOptions, useValue: environment.firebaseConfig },
    { provide: Analytics, useClass: FirebaseAnalytics },
    { provide: AppState, useClass: CapacitorAppState },
    { provide: BackButton, useClass: IonicBackButton },
    { provide: BarcodeScanner, useClass: CameraBarcodeScanner },
    { provide: Bluetooth, useClass: NativeBluetooth },
    { provide: BluetoothSerial, useClass: NativeBluetoothSerial },
    { provide: Camera, useClass: DeviceCamera },
    { provide: CrashReports, useClass: FirebaseCrashReports },
    { provide: Device, useClass: CapacitorDevice },
    { provide: DocumentStore, useClass: FirebaseDocumentStore },
    { provide: EpsonPrinters, useClass: NativeEpsonPrinters },
    {
      provide: FileSharing,
      useClass: Capacitor.isNativePlatform() ? NativeFileSharing : BrowserFileSharing,
    },
    { provide: FlagClient, useClass: LaunchDarklyFlagClient },
    { provide: InAppBrowser, useClass: CapacitorInAppBrowser },
    { provide: Monitoring, useClass: DatadogMonitoring },
    { provide: NativeHttp, useClass: CapacitorNativeHttp },
    { provide: Network, useClass: CapacitorNetwork },
    { provide: NetworkPrinters, useClass: NativeNetworkPrinters },
    { provide: Nfc, useClass: NativeNfc },
    {
      provide: PageRenderer,
      useClass: Capacitor.isNativePlatform() ? NativePagePainter : BrowserPageRenderer,
    },
    { provide: PaymentDevice, useClass: SurepayDevice },
    {
      provide: PrintDialog,
      useClass: Capacitor.isNativePlatform() ? NativePrintScreen : BrowserPrintScreen,
    },
    { provide: Push, useClass: CapacitorPush },
    { provide: RemoteConfig, useClass: FirebaseRemoteConfig },
    { provide: ScreenOrientation, useClass: CapacitorScreenOrientation },
    { provide: SearchPermissions, useClass: NativeSearchPermissions },
    { provide: SecureStore, useClass: Capacitor.isNativePlatform() ? NativeSecureStore : EncryptedStore },
    { provide: SessionRecording, useClass: FullStoryRecording },
    { provide: SoftPos, useClass: NearpaySoftPos },
    { provide: SupportChat, useClass: Capacitor.isNativePlatform() ? NativeSupportChat : BrowserSupportChat },
    { provide: UsbPrinters, useClass: NativeUsbPrinters },
    { provide: UsbSerial, useClass: NativeUsbSerial },
    { provide: UserPool, useClass: CognitoUserPool },
  ]);
}
