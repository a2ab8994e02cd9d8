import { inject } from '@angular/core';
import { registerPlugin } from '@capacitor/core';
import { Simulator } from '../simulator';

export interface SurepayTransactionResult {
  readonly status?: boolean;
  /** A `SurepayReply` as a JSON string. Missing or empty if the cashier has cancelled the payment. */
  readonly result?: string;
}

/** The Surepay device's answer to a card payment: whether the payment was approved and, if not, why. */
export interface SurepayReply {
  /** "0" means that the payment was approved. */
  readonly TX_RSLT?: string;
  /**
   * Describes the device fault that caused the payment to fail. Missing if the card was declined. If `TX_RESP_MSG` is
   * also set, the app shows only `TX_RESP_MSG`.
   */
  readonly RecnMsg?: string;
  readonly TX_RESP_MSG?: string;
  /**
   * Why a payment failed: "1" means that it was declined, and any other value that it was cancelled. Only used if the
   * device sends no error message in `RecnMsg`.
   */
  readonly RecnResult?: string;
}

/** The Surepay payment device on which the app runs: a handheld device with a built-in card terminal. */
export abstract class PaymentDevice {
  abstract getSurepayConnectionStatus(ask: boolean): Promise<{ result: boolean }>;
  abstract getConnectedDeviceInfo(deviceId: string): Promise<unknown>;
  /**
   * Charges a card. The amount is in SAR with two decimals, such as "115.00". If the call fails, the error message ends
   * with a code for the reason, such as "amount_not_valid".
   */
  abstract submitTransaction(payment: { amount: string }): Promise<SurepayTransactionResult>;
  /** Prints an HTML document on the built-in printer of the Surepay device. */
  abstract printOnSurepay(document: { content: string; type: 'surepay' }): Promise<unknown>;
}

interface PagePictures {
  /** Converts an HTML document into a JPEG. This works on every Android device, not only on Surepay devices. */
  getBase64(page: { content: string }): Promise<{ base64: string }>;
}

/** The app's own plugin for Surepay payment devices. It also converts HTML documents into pictures. */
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
    const isApproved = await this.simulator.presentCard('paymentDevice.submitTransaction', payment, halalas);
    const reply: SurepayReply = isApproved ? { TX_RSLT: '0' } : { TX_RSLT: '1', RecnResult: '1' };
    return { status: true, result: JSON.stringify(reply) };
  }

  printOnSurepay({ content }: { content: string }): Promise<unknown> {
    this.simulator.record('paymentDevice.print', content);
    return Promise.resolve();
  }
}
