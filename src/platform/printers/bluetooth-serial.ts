/*
 * Sends text to one connected Bluetooth device through a Capacitor plugin, or into the simulator's
 * record in the local version. Only `connect` takes an address, so it has to come before `write`,
 * which goes to the device connected at that time. The native version leaves the connection to the
 * plugin and keeps just the handle of its event listener, while the local version remembers the
 * address itself.
 */
import { inject } from '@angular/core';
import { type PluginListenerHandle, registerPlugin } from '@capacitor/core';
import { Simulator } from '../simulator';

/** A serial connection to a Bluetooth device, such as a receipt printer. Only one device can be connected at a time. */
export abstract class BluetoothSerial {
  /** Asks the user to turn Bluetooth on. Rejects if the user refuses. */
  abstract enable(): Promise<void>;
  /**
   * Connects to a device. Rejects with "Unable to connect to device" if the device doesn't answer. If the connection is
   * lost later, calls `onConnectionLost`.
   */
  abstract connect(address: string, onConnectionLost: (reason: string) => void): Promise<void>;
  abstract write(text: string): Promise<void>;
  abstract disconnect(): Promise<void>;
}

interface BluetoothSerialPlugin {
  enable(): Promise<void>;
  connect(device: { address: string }): Promise<void>;
  write(options: { data: string }): Promise<void>;
  disconnect(): Promise<void>;
  addListener(
    event: 'connectionLost',
    listener: (event: { message: string }) => void,
  ): Promise<PluginListenerHandle>;
}

export class NativeBluetoothSerial extends BluetoothSerial {
  private readonly plugin = registerPlugin<BluetoothSerialPlugin>('BluetoothSerial');
  private listener: PluginListenerHandle | undefined;

  enable(): Promise<void> {
    return this.plugin.enable();
  }

  async connect(address: string, onConnectionLost: (reason: string) => void): Promise<void> {
    // Removed first, so that the former caller isn't told of a lost connection while the new one
    // is being made.
    await this.listener?.remove();
    await this.plugin.connect({ address });
    this.listener = await this.plugin.addListener('connectionLost', ({ message }) =>
      onConnectionLost(message),
    );
  }

  write(text: string): Promise<void> {
    return this.plugin.write({ data: text });
  }

  async disconnect(): Promise<void> {
    // The listener goes before the connection does. Otherwise a disconnection that the app asked
    // for could reach `onConnectionLost` as a loss.
    await this.listener?.remove();
    this.listener = undefined;
    await this.plugin.disconnect();
  }
}

export class LocalBluetoothSerial extends BluetoothSerial {
  private readonly simulator = inject(Simulator);
  private connected: string | undefined;

  enable(): Promise<void> {
    const { bluetooth } = this.simulator.state;
    if (bluetooth === 'missing') return Promise.reject(new Error('This device has no Bluetooth.'));
    this.simulator.set({ bluetooth: 'on' });
    return Promise.resolve();
  }

  connect(address: string): Promise<void> {
    if (!this.isInReach(address)) return Promise.reject(new Error('Unable to connect to device'));
    this.connected = address;
    return Promise.resolve();
  }

  write(text: string): Promise<void> {
    const address = this.connected;
    // Checked at each write: if the device is switched off after `connect`, the write rejects.
    // `connected` keeps its value, so once the device is on again, writing works without a new
    // `connect`.
    if (address === undefined || !this.isInReach(address)) {
      return Promise.reject(new Error('Device connection was lost'));
    }
    this.simulator.record('bluetooth.write', { address, text });
    return Promise.resolve();
  }

  disconnect(): Promise<void> {
    this.connected = undefined;
    return Promise.resolve();
  }

  private isInReach(address: string): boolean {
    const { bluetooth, bluetoothDevices } = this.simulator.state;
    // The device must be listed and switched on, but it needn't be paired.
    return (
      bluetooth === 'on' && bluetoothDevices.some((device) => device.address === address && !device.isOff)
    );
  }
}
