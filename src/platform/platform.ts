import { Capacitor } from '@capacitor/core';
import { makeEnvironmentProviders, type EnvironmentProviders } from '@angular/core';
import { environment } from '../environments/environment';
import { Analytics, FirebaseAnalytics } from './clouds/analytics';
import { AppState, CapacitorAppState } from './device/app-state';
import { BackButton, IonicBackButton } from './device/back-button';
import { BarcodeScanner, CameraBarcodeScanner } from './device/barcode-scanner';
import { Bluetooth, NativeBluetooth } from './printers/bluetooth';
import { BluetoothSerial, NativeBluetoothSerial } from './printers/bluetooth-serial';
import { Camera, DeviceCamera } from './device/camera';
import { CrashReports, FirebaseCrashReports } from './clouds/crash-reports';
import { CapacitorDevice, Device } from './device/device';
import { DocumentStore, FirebaseDocumentStore } from './clouds/document-store';
import { EpsonPrinters, NativeEpsonPrinters } from './printers/epson-printers';
import { BrowserFileSharing, FileSharing, NativeFileSharing } from './device/file-sharing';
import { firebaseOptions, FirebaseProject } from './clouds/firebase-project';
import { FlagClient, LaunchDarklyFlagClient } from './clouds/flag-client';
import { CapacitorInAppBrowser, InAppBrowser } from './device/in-app-browser';
import { DatadogMonitoring, Monitoring } from './clouds/monitoring';
import { CapacitorNativeHttp, NativeHttp } from './device/native-http';
import { CapacitorNetwork, Network } from './device/network';
import { NativeNetworkPrinters, NetworkPrinters } from './printers/network-printers';
import { NativeNfc, Nfc } from './device/nfc';
import { BrowserPageRenderer, NativePagePainter, PageRenderer } from './printers/page-renderer';
import { PaymentDevice, SurepayDevice } from './device/payment-device';
import { BrowserPrintScreen, NativePrintScreen, PrintDialog } from './printers/print-dialog';
import { CapacitorPush, Push } from './clouds/push';
import { FirebaseRemoteConfig, RemoteConfig } from './clouds/remote-config';
import { CapacitorScreenOrientation, ScreenOrientation } from './device/screen-orientation';
import { NativeSearchPermissions, SearchPermissions } from './printers/search-permissions';
import { EncryptedStore, NativeSecureStore, SecureStore } from './device/secure-store';
import { FullStoryRecording, SessionRecording } from './clouds/session-recording';
import { NearpaySoftPos, SoftPos } from './device/soft-pos';
import { BrowserSupportChat, NativeSupportChat, SupportChat } from './clouds/support-chat';
import { NativeUsbPrinters, UsbPrinters } from './printers/usb-printers';
import { NativeUsbSerial, UsbSerial } from './printers/usb-serial';
import { CognitoUserPool, UserPool } from './clouds/user-pool';

/** Provides the features of the real device and the production clouds. */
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
