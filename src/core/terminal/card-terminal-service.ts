import { inject, Service, signal } from '@angular/core';
import { Device } from '../../platform/device/device';
import { Nfc } from '../../platform/device/nfc';
import { PaymentDevice } from '../../platform/device/payment-device';
import { SurepayDeviceModels } from '../app-constants';

/**
 * Knows whether this device itself can take card payments, either as a phone with NFC or as a payment device with a
 * built-in terminal.
 */
@Service()
export class CardTerminalService {
  private readonly device = inject(Device);
  private readonly nfc = inject(Nfc);
  private readonly paymentDevice = inject(PaymentDevice);

  hasNfc = true;
  private readonly foundModel = signal<string | undefined>(undefined);
  /**
   * The model of this device if it is a payment device, otherwise `undefined`. Payment devices have a built-in card
   * terminal.
   */
  readonly ownModel = this.foundModel.asReadonly();

  get isPaymentDevice(): boolean {
    return this.ownModel() !== undefined;
  }

  /**
   * Whether this phone can be turned into a card terminal. iPhones don't support this, and payment devices already have
   * a built-in terminal.
   */
  get canBeTerminal(): boolean {
    return this.device.platform !== 'ios' && !this.isPaymentDevice;
  }

  async isNfcOn(): Promise<boolean> {
    try {
      await this.nfc.enabled();
      this.hasNfc = true;
      return true;
    } catch (reason) {
      if (reason instanceof Error && reason.message === 'NO_NFC') this.hasNfc = false;
      return false;
    }
  }

  /**
   * Returns the model of this device if it is a known payment device, otherwise `undefined`. If the device is unknown,
   * the method also starts to connect to a built-in card terminal, in case there is one, but doesn't wait for the
   * connection.
   */
  async paymentDeviceModel(): Promise<string | undefined> {
    const { model } = await this.device.info();
    if (SurepayDeviceModels.some((known) => known.model === model)) return model;
    // Don't wait for this call, because a device without a built-in terminal may never answer it.
    this.wakeTerminal().catch((error: unknown) => console.log('No built-in card terminal was found.', error));
    return undefined;
  }

  async lookForPaymentDevice(): Promise<void> {
    try {
      this.foundModel.set(await this.paymentDeviceModel());
    } catch (error) {
      console.warn('The app could not find out whether this device is a payment device.', error);
    }
  }

  private async wakeTerminal(): Promise<void> {
    const { result } = await this.paymentDevice.getSurepayConnectionStatus(true);
    if (result) await this.paymentDevice.getConnectedDeviceInfo('');
  }
}
