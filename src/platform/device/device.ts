import { inject } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Simulator } from '../simulator';

export type DevicePlatform = 'ios' | 'android' | 'desktop';

export interface DeviceInfo {
  readonly model: string;
  readonly manufacturer: string;
}

/** The phone, tablet, payment device or desktop browser on which the app runs. */
export abstract class Device {
  abstract readonly platform: DevicePlatform;

  get isDesktop(): boolean {
    return this.platform === 'desktop';
  }

  /** Resolves when the app can use the features of the device, such as the camera. */
  abstract ready(): Promise<void>;
  abstract info(): Promise<DeviceInfo>;
  /**
   * Whether this device was made by Sunmi. Sunmi devices have a built-in printer. They don't have Google Play, so the
   * app can't be updated from there.
   */
  async isSunmi(): Promise<boolean> {
    const { manufacturer } = await this.info();
    return /sunmi|vstc/i.test(manufacturer);
  }

  /**
   * Returns the build number of the installed app. The app compares it with the newest build number to check for
   * updates. Rejects in a desktop browser, where the app isn't installed.
   */
  abstract versionCode(): Promise<string>;
  abstract openInOtherApp(url: string): Promise<void>;
  abstract openAppSettings(): Promise<void>;
  abstract openBluetoothSettings(): Promise<void>;
  abstract exitApp(): void;
}

export class CapacitorDevice extends Device {
  readonly platform = Capacitor.isNativePlatform()
    ? (Capacitor.getPlatform() as 'ios' | 'android')
    : 'desktop';

  /** Resolves at once, because the features of the device are available before the app's first script runs. */
  ready(): Promise<void> {
    return Promise.resolve();
  }

  async info(): Promise<DeviceInfo> {
    const { Device: plugin } = await import('@capacitor/device');
    return plugin.getInfo();
  }

  async versionCode(): Promise<string> {
    const { App } = await import('@capacitor/app');
    return (await App.getInfo()).build;
  }

  async openInOtherApp(url: string): Promise<void> {
    const { AppLauncher } = await import('@capacitor/app-launcher');
    const { completed } = await AppLauncher.openUrl({ url });
    if (!completed) throw new Error(`No app on this device can open ${url}`);
  }

  async openAppSettings(): Promise<void> {
    const { AndroidSettings, IOSSettings, NativeSettings } = await import('capacitor-native-settings');
    await NativeSettings.open({
      optionAndroid: AndroidSettings.ApplicationDetails,
      optionIOS: IOSSettings.App,
    });
  }

  async openBluetoothSettings(): Promise<void> {
    const { AndroidSettings, IOSSettings, NativeSettings } = await import('capacitor-native-settings');
    await NativeSettings.open({
      optionAndroid: AndroidSettings.Bluetooth,
      optionIOS: IOSSettings.Bluetooth,
    });
  }

  exitApp(): void {
    void import('@capacitor/app').then(({ App }) => App.exitApp());
  }
}

export class LocalDevice extends Device {
  private readonly simulator = inject(Simulator);

  get platform(): DevicePlatform {
    return this.simulator.state.device.platform;
  }

  ready(): Promise<void> {
    return Promise.resolve();
  }

  info(): Promise<DeviceInfo> {
    const { model, manufacturer } = this.simulator.state.device;
    return Promise.resolve({ model, manufacturer });
  }

  versionCode(): Promise<string> {
    if (this.isDesktop) return Promise.reject(new Error('A desktop browser has no version code.'));
    return Promise.resolve(this.simulator.state.device.versionCode);
  }

  openInOtherApp(url: string): Promise<void> {
    this.simulator.record('device.openInOtherApp', { url });
    return Promise.resolve();
  }

  openAppSettings(): Promise<void> {
    this.simulator.record('device.openAppSettings');
    return Promise.resolve();
  }

  openBluetoothSettings(): Promise<void> {
    this.simulator.record('device.openBluetoothSettings');
    return Promise.resolve();
  }

  exitApp(): void {
    this.simulator.record('device.exitApp');
  }
}
