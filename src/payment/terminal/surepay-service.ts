import { inject, Service } from '@angular/core';
import { messageOf } from '../../core/messages/message-of';
import { injectText } from '../../core/text/inject-text';
import { PaymentDevice, type SurepayReply } from '../../platform/device/payment-device';
import type { ChargeAnswer } from '../record/payment-record';

/** Charges cards with a payment device, which is a handheld device with a built-in card terminal. */
@Service()
export class SurepayService {
  private readonly device = inject(PaymentDevice);
  private readonly text = injectText();

  /**
   * Charges an amount in riyals to a card. Returns `undefined` if the device fails for an unknown reason, or if its
   * answer can't be read. The card may or may not have been charged in these cases.
   */
  async charge(amount: number): Promise<ChargeAnswer | undefined> {
    try {
      const { status, result } = await this.device.submitTransaction({ amount: amount.toFixed(2) });
      if (!result) return { isApproved: false, message: this.text('Transaction cancelled') };
      const reply = readReply(result);
      if (!reply) return undefined;
      if (status && reply.TX_RSLT === '0') return { isApproved: true };
      return { isApproved: false, message: this.reasonOf(reply) };
    } catch (error) {
      console.warn('submitTransaction', error);
      const message = this.reasonNotCharged(messageOf(error));
      return message === undefined ? undefined : { isApproved: false, message };
    }
  }

  private reasonOf({ RecnMsg, TX_RESP_MSG, RecnResult }: SurepayReply): string {
    if (RecnMsg) return `${this.text('Transaction Failed:')} ${TX_RESP_MSG ?? RecnMsg}`;
    return RecnResult === '1' ? this.text('Transaction Declined') : this.text('Transaction cancelled');
  }

  /** Returns `undefined` if the error doesn't prove that the card wasn't charged. */
  private reasonNotCharged(message: string): string | undefined {
    if (message.endsWith('amount_not_valid'))
      return this.text('Amount is not valid. Please pay with valid amount.');
    if (message.endsWith('mada_app_not_installed'))
      return this.text('Mada App is not installed on your device.');
    if (message.endsWith('mada_app_not_running')) return this.text('Mada App is not running on your device');
    return undefined;
  }
}

function readReply(result: string): SurepayReply | undefined {
  try {
    return JSON.parse(result) as SurepayReply;
  } catch {
    return undefined;
  }
}
