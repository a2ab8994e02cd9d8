import { inject, Service } from '@angular/core';
import { CommonService } from '../../core/common-service';
import { messageOf } from '../../core/messages/message-of';
import { injectText } from '../../core/text/inject-text';
import { PaymentDevice, type SurepayReply } from '../../platform/device/payment-device';

/** The card terminal of a payment device. */
@Service()
export class SurepayService {
  private readonly device = inject(PaymentDevice);
  private readonly common = inject(CommonService);
  private readonly text = injectText();

  /** Whether the customer paid; nothing when the device answers what nobody can read. */
  async charge(amount: number): Promise<boolean | undefined> {
    let refusal: string;
    try {
      const { status, result } = await this.device.submitTransaction({ amount: amount.toFixed(2) });
      if (result) {
        const reply = readReply(result);
        if (!reply) return undefined;
        if (status && reply.TX_RSLT === '0') return true;
        refusal = this.reasonOf(reply);
      } else refusal = this.text('Transaction cancelled');
    } catch (error) {
      refusal = this.reasonOfFailure(messageOf(error));
    }
    void this.common.errorMessage(refusal);
    return false;
  }

  private reasonOf({ RecnMsg, TX_RESP_MSG, RecnResult }: SurepayReply): string {
    if (RecnMsg) return `${this.text('Transaction Failed:')} ${TX_RESP_MSG ?? RecnMsg}`;
    return RecnResult === '1' ? this.text('Transaction Declined') : this.text('Transaction cancelled');
  }

  private reasonOfFailure(message: string): string {
    if (message.endsWith('amount_not_valid'))
      return this.text('Amount is not valid. Please pay with valid amount.');
    if (message.endsWith('mada_app_not_installed'))
      return this.text('Mada App is not installed on your device.');
    if (message.endsWith('mada_app_not_running')) return this.text('Mada App is not running on your device');
    return this.text('Transaction Failed');
  }
}

function readReply(result: string): SurepayReply | undefined {
  try {
    return JSON.parse(result) as SurepayReply;
  } catch {
    return undefined;
  }
}
