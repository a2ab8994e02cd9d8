import { Capacitor } from '@capacitor/core';
import { makeEnvironmentProviders, type EnvironmentProviders } from '@angular/core';
import { environment } from '../environments/environment';
import { Analytics, FirebaseAnalytics } from './analytics';
import { AppState, CapacitorAppState } from './app-state';
import { BackButton, IonicBackButton } from './back-button';
import { BarcodeScanner, CameraBarcodeScanner } from './barcode-scanner';
import { Bluetooth, NativeBluetooth } from './bluetooth';
import { BluetoothSerial, NativeBluetoothSerial } from './bluetooth-serial';
import { Camera, DeviceCamera } from './camera';
import { CrashReports, FirebaseCrashReports } from './crash-reports';
import { CapacitorDevice, Device } from './device';
import { DocumentStore, FirebaseDocumentStore } from './document-store';
import { EpsonPrinters, NativeEpsonPrinters } from './epson-printers';
import { BrowserFileSharing, FileSharing, NativeFileSharing } from './file-sharing';
import { firebaseOptions, FirebaseProject } from './firebase-project';
import { FlagClient, LaunchDarklyFlagClient } from './flag-client';
import { CapacitorInAppBrowser, InAppBrowser } from './in-app-browser';
import { DatadogMonitoring, Monitoring } from './monitoring';
import { CapacitorNativeHttp, NativeHttp } from './native-http';
import { CapacitorNetwork, Network } from './network';
import { NativeNetworkPrinters, NetworkPrinters } from './network-printers';
import { NativeNfc, Nfc } from './nfc';
import { BrowserPagePainter, NativePagePainter, PagePainter } from './page-painter';
import { PaymentDevice, SurepayDevice } from './payment-device';
import { BrowserPrintScreen, NativePrintScreen, PrintScreen } from './print-screen';
import { CapacitorPush, Push } from './push';
import { FirebaseRemoteConfig, RemoteConfig } from './remote-config';
import { CapacitorScreenOrientation, ScreenOrientation } from './screen-orientation';
import { NativeSearchPermissions, SearchPermissions } from './search-permissions';
import { EncryptedStore, NativeSecureStore, SecureStore } from './secure-store';
import { FullStoryRecording, SessionRecording } from './session-recording';
import { NearpaySoftPos, SoftPos } from './soft-pos';
import { BrowserSupportChat, NativeSupportChat, SupportChat } from './support-chat';
import { NativeUsbPrinters, UsbPrinters } from './usb-printers';
import { NativeUsbSerial, UsbSerial } from './usb-serial';
import { CognitoUserPool, UserPool } from './user-pool';

/** The device's own facilities and the production clouds. */
export function providePlatform(): EnvironmentProviders {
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
      provide: PagePainter,
      useClass: Capacitor.isNativePlatform() ? NativePagePainter : BrowserPagePainter,
    },
    { provide: PaymentDevice, useClass: SurepayDevice },
    {
      provide: PrintScreen,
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
