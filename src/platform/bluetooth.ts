import { inject } from '@angular/core';
import { registerPlugin } from '@capacitor/core';
import { Simulator } from './simulator';

export abstract class Bluetooth {
  /** Whether Bluetooth is switched on. Rejects where the app may not ask or there is none. */
  abstract isEnabled(): Promise<boolean>;
}

interface BluetoothPlugin {
  initialize(): Promise<void>;
  isEnabled(): Promise<{ value: boolean }>;
}

/** The app's own plugin `BluetoothDiscoveryPlugin`. */
export class NativeBluetooth extends Bluetooth {
  private readonly plugin = registerPlugin<BluetoothPlugin>('BluetoothDiscoveryPlugin');

  async isEnabled(): Promise<boolean> {
    await this.plugin.initialize();
    return (await this.plugin.isEnabled()).value;
  }
}

export class LocalBluetooth extends Bluetooth {
  private readonly simulator = inject(Simulator);

  isEnabled(): Promise<boolean> {
    const { bluetooth } = this.simulator.state;
    if (bluetooth === 'missing') return Promise.reject(new Error('This device has no Bluetooth.'));
    return Promise.resolve(bluetooth === 'on');
  }
}
