/*
 * Asks about the built-in card terminal through a Capacitor plugin, or answers from the
 * simulator's state. `registerPlugin` returns a proxy that turns a method's name into a native
 * call, so the names in `PaymentDevice` must match those in the plugin.
 */
import { inject } from '@angular/core';
import { registerPlugin } from '@capacitor/core';
import { Simulator } from './simulator';

/** A payment device with a built-in card terminal. */
export abstract class PaymentDevice {
  abstract getSurepayConnectionStatus(ask: boolean): Promise<{ result: boolean }>;
  abstract getConnectedDeviceInfo(deviceId: string): Promise<unknown>;
}

/** The app's own plugin `Surepay`. */
export class SurepayDevice extends PaymentDevice {
  private readonly plugin = registerPlugin<PaymentDevice>('Surepay');

  getSurepayConnectionStatus(ask: boolean): Promise<{ result: boolean }> {
    return this.plugin.getSurepayConnectionStatus(ask);
  }

  getConnectedDeviceInfo(deviceId: string): Promise<unknown> {
    return this.plugin.getConnectedDeviceInfo(deviceId);
  }
}

export class LocalPaymentDevice extends PaymentDevice {
  private readonly simulator = inject(Simulator);

  getSurepayConnectionStatus(): Promise<{ result: boolean }> {
    // The model is read at each call. Any model other than `Saturn1000F2` gives `false`.
    return Promise.resolve({ result: this.simulator.state.device.model === 'Saturn1000F2' });
  }

  getConnectedDeviceInfo(deviceId: string): Promise<unknown> {
    return Promise.resolve({ deviceId });
  }
}
