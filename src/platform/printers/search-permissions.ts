import { inject } from '@angular/core';
import { Capacitor, registerPlugin } from '@capacitor/core';
import { Simulator } from '../simulator';

export type SearchPermission = 'ACCESS_FINE_LOCATION' | 'BLUETOOTH_SCAN' | 'BLUETOOTH_CONNECT';

/** The permissions that Android requires before the app may search for printers. */
export abstract class SearchPermissions {
  /**
   * Returns the Android version, which determines the permissions that the app needs to search for printers. Returns
   * `undefined` if the device doesn't run Android. In that case, no permissions are needed.
   */
  abstract androidVersion(): Promise<number | undefined>;
  abstract has(permission: SearchPermission): Promise<boolean>;
  /** Asks the user for these permissions. Returns `true` if the app has all of them afterwards. */
  abstract request(permissions: readonly SearchPermission[]): Promise<boolean>;
}

interface AndroidPermissionsPlugin {
  checkPermission(options: { permission: string }): Promise<{ hasPermission: boolean }>;
  requestPermissions(options: { permissions: readonly string[] }): Promise<{ hasPermission: boolean }>;
}

const androidName = (permission: SearchPermission) => `android.permission.${permission}`;

export class NativeSearchPermissions extends SearchPermissions {
  private readonly plugin = registerPlugin<AndroidPermissionsPlugin>('AndroidPermissions');

  async androidVersion(): Promise<number | undefined> {
    if (Capacitor.getPlatform() !== 'android') return undefined;
    const { Device } = await import('@capacitor/device');
    return Number.parseFloat((await Device.getInfo()).osVersion);
  }

  async has(permission: SearchPermission): Promise<boolean> {
    return (await this.plugin.checkPermission({ permission: androidName(permission) })).hasPermission;
  }

  async request(permissions: readonly SearchPermission[]): Promise<boolean> {
    return (await this.plugin.requestPermissions({ permissions: permissions.map(androidName) }))
      .hasPermission;
  }
}

export class LocalSearchPermissions extends SearchPermissions {
  private readonly simulator = inject(Simulator);

  androidVersion(): Promise<number | undefined> {
    return Promise.resolve(this.simulator.state.device.platform === 'android' ? 14 : undefined);
  }

  has(permission: SearchPermission): Promise<boolean> {
    return Promise.resolve(!this.simulator.state.refusedPermissions.includes(permission));
  }

  async request(permissions: readonly SearchPermission[]): Promise<boolean> {
    const answers = await Promise.all(permissions.map((permission) => this.has(permission)));
    return answers.every((isGiven) => isGiven);
  }
}
