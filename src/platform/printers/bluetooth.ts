import { inject } from '@angular/core';
import { type PluginListenerHandle, registerPlugin } from '@capacitor/core';
import { listenTo } from '../plugin-listener';
import { Simulator } from '../simulator';

export interface BluetoothDevice {
  readonly name?: string;
  readonly address: string;
}

export abstract class Bluetooth {
  /**
   * Whether Bluetooth is on. Rejects if the device has no Bluetooth, or if the user hasn't allowed the app to use it.
   */
  abstract isEnabled(): Promise<boolean>;
  /**
   * Starts the Bluetooth plugin. Call this method before searching for devices. Rejects if the user hasn't allowed the
   * app to search for them.
   */
  abstract initialize(): Promise<void>;
  abstract pairedDevices(): Promise<readonly BluetoothDevice[]>;
  /**
   * Calls `found` for each device nearby, sometimes several times for the same device. Returns a function that ends the
   * search.
   */
  abstract search(found: (device: BluetoothDevice) => void): () => void;
}

interface BluetoothPlugin {
  initialize(): Promise<void>;
  isEnabled(): Promise<{ value: boolean }>;
  listBondedDevices(): Promise<void>;
  startBluetoothDiscovery(): Promise<void>;
  stopBluetoothDiscovery(): Promise<void>;
  /** The event contains the paired devices as a JSON string of the form `{"pairedDeviceList": [...]}`. */
  addListener(
    event: 'pairedDeviceList',
    listener: (event: { pairedDeviceList: string }) => void,
  ): Promise<PluginListenerHandle>;
  addListener(
    event: 'scannedDeviceList',
    listener: (device: BluetoothDevice) => void,
  ): Promise<PluginListenerHandle>;
}

export class NativeBluetooth extends Bluetooth {
  private readonly plugin = registerPlugin<BluetoothPlugin>('BluetoothDiscoveryPlugin');

  async isEnabled(): Promise<boolean> {
    await this.plugin.initialize();
    return (await this.plugin.isEnabled()).value;
  }

  initialize(): Promise<void> {
    return this.plugin.initialize();
  }

  pairedDevices(): Promise<readonly BluetoothDevice[]> {
    return new Promise((resolve, reject) => {
      const end = listenTo<{ pairedDeviceList: string }>(
        (tell) => this.plugin.addListener('pairedDeviceList', tell),
        ({ pairedDeviceList }) => {
          end();
          const list = JSON.parse(pairedDeviceList) as { pairedDeviceList: BluetoothDevice[] };
          resolve(list.pairedDeviceList);
        },
      );
      this.plugin.listBondedDevices().catch((error: unknown) => {
        end();
        reject(error instanceof Error ? error : new Error(String(error)));
      });
    });
  }

  search(found: (device: BluetoothDevice) => void): () => void {
    const end = listenTo<BluetoothDevice>(
      (tell) => this.plugin.addListener('scannedDeviceList', tell),
      found,
    );
    const warn = (error: unknown) => console.warn('The search for Bluetooth devices failed.', error);
    this.plugin.startBluetoothDiscovery().catch(warn);
    return () => {
      end();
      this.plugin.stopBluetoothDiscovery().catch(warn);
    };
  }
}

export class LocalBluetooth extends Bluetooth {
  private readonly simulator = inject(Simulator);

  isEnabled(): Promise<boolean> {
    const { bluetooth } = this.simulator.state;
    if (bluetooth === 'missing') return Promise.reject(new Error('This device has no Bluetooth.'));
    return Promise.resolve(bluetooth === 'on');
  }

  initialize(): Promise<void> {
    const { bluetoothAllowed } = this.simulator.state;
    return bluetoothAllowed ? Promise.resolve() : Promise.reject(new Error('Permission denied.'));
  }

  pairedDevices(): Promise<readonly BluetoothDevice[]> {
    return Promise.resolve(this.simulator.state.bluetoothDevices.filter(({ isPaired }) => isPaired));
  }

  search(found: (device: BluetoothDevice) => void): () => void {
    this.simulator.state.bluetoothDevices.forEach(found);
    return () => undefined;
  }
}
