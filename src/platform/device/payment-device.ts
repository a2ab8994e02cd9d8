import { inject } from '@angular/core';
import { registerPlugin } from '@capacitor/core';
import { Simulator } from '../simulator';

export interface SurepayTransactionResult {
  readonly status?: boolean;
  /** JSON of a `SurepayReply`; empty when the cashier cancelled */
  readonly result?: string;
}

/** What the card application of the device says of a payment. */
export interface SurepayReply {
  /** "0": approved */
  readonly TX_RSLT?: string;
  /** The device itself failed, for the reason in `TX_RESP_MSG`. */
  readonly RecnMsg?: string;
  readonly TX_RESP_MSG?: string;
  /** "1": declined */
  readonly RecnResult?: string;
}

/** A payment device with a built-in card terminal. */
export abstract class PaymentDevice {
  abstract getSurepayConnectionStatus(ask: boolean): Promise<{ result: boolean }>;
  abstract getConnectedDeviceInfo(deviceId: string): Promise<unknown>;
  /** Riyals with two decimals, "115.00". Rejects with a text that ends in what is wrong. */
  abstract submitTransaction(payment: { amount: string }): Promise<SurepayTransactionResult>;
  /** Prints a whole HTML document on the device's own paper. */
  abstract printOnSurepay(document: { content: string; type: 'surepay' }): Promise<unknown>;
}

interface PagePictures {
  /** Draws an HTML document as a JPEG; on every Android device, not only on payment devices. */
  getBase64(page: { content: string }): Promise<{ base64: string }>;
}

/** The app's own plugin. */
export const surepayPlugin = registerPlugin<PaymentDevice & PagePictures>('Surepay');

export class SurepayDevice extends PaymentDevice {
  private readonly plugin = surepayPlugin;

  getSurepayConnectionStatus(ask: boolean): Promise<{ result: boolean }> {
    return this.plugin.getSurepayConnectionStatus(ask);
  }

  getConnectedDeviceInfo(deviceId: string): Promise<unknown> {
    return this.plugin.getConnectedDeviceInfo(deviceId);
  }

  submitTransaction(payment: { amount: string }): Promise<SurepayTransactionResult> {
    return this.plugin.submitTransaction(payment);
  }

  printOnSurepay(document: { content: string; type: 'surepay' }): Promise<unknown> {
    return this.plugin.printOnSurepay(document);
  }
}

export class LocalPaymentDevice extends PaymentDevice {
  private readonly simulator = inject(Simulator);

  getSurepayConnectionStatus(): Promise<{ result: boolean }> {
    return Promise.resolve({ result: this.simulator.state.device.model === 'Saturn1000F2' });
  }

  getConnectedDeviceInfo(deviceId: string): Promise<unknown> {
    return Promise.resolve({ deviceId });
  }

  async submitTransaction(payment: { amount: string }): Promise<SurepayTransactionResult> {
    const halalas = Math.round(Number(payment.amount) * 100);
    const isApproved = await this.simulator.holdCard('paymentDevice.submitTransaction', payment, halalas);
    const reply: SurepayReply = isApproved ? { TX_RSLT: '0' } : { TX_RSLT: '1', RecnResult: '1' };
    return { status: true, result: JSON.stringify(reply) };
  }

  printOnSurepay({ content }: { content: string }): Promise<unknown> {
    this.simulator.record('paymentDevice.print', content);
    return Promise.resolve();
  }
}
