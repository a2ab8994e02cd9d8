import { inject, Service } from '@angular/core';
import { environment } from '../environments/environment';
import { Device } from '../platform/device';
import { Nfc } from '../platform/nfc';
import { PaymentDevice } from '../platform/payment-device';
import { SoftPos } from '../platform/soft-pos';
import { SurepayDeviceModels } from './app-constants';
import { SecureStorageService } from './secure-storage-service';
import { LocalKey, SecureKey } from './storage-keys';
import { StorageService } from './storage-service';

/** Whether this device takes cards: by itself, as a phone with NFC, or as a payment device. */
@Service()
export class CardTerminalService {
  private readonly storage = inject(StorageService);
  private readonly secureStorage = inject(SecureStorageService);
  private readonly device = inject(Device);
  private readonly nfc = inject(Nfc);
  private readonly softPos = inject(SoftPos);
  private readonly paymentDevice = inject(PaymentDevice);

  hasNfc = true;
  /** This is a payment device with a built-in card terminal. */
  isPaymentDevice = false;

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

  /** Ends the session of the phone's own card terminal. */
  async disconnect(): Promise<void> {
    const token = await this.secureStorage.getItem(SecureKey.JwtToken);
    if (!token) return;
    const { status } = await this.softPos.initNearpay({ token, isProd: environment.production });
    if (!status) {
      console.log('initRes status false');
      return;
    }
    await this.softPos.logoutNearpay({ token: '' });
    await this.secureStorage.removeItem(SecureKey.JwtToken);
    this.storage.removeItem(LocalKey.connectedTerminal);
  }

  /** The model of a payment device that the app knows; wakes an unknown one by asking for its state. */
  async paymentDeviceModel(): Promise<string | undefined> {
    const { model } = await this.device.info();
    if (SurepayDeviceModels.some((known) => known.model === model)) return model;

    const { result } = await this.paymentDevice.getSurepayConnectionStatus(true);
    if (result) await this.paymentDevice.getConnectedDeviceInfo('');
    return undefined;
  }

  async lookForPaymentDevice(): Promise<void> {
    try {
      this.isPaymentDevice = (await this.paymentDeviceModel()) !== undefined;
    } catch (error) {
      // Other devices have no such terminal to ask.
      console.log('No built-in card terminal.', error);
    }
  }
}
