import { Service } from '@angular/core';
import type { PaymentRecord } from '../../payment/record/payment-record';

/** Sales that wait on the device until the back end takes them. */
@Service()
export class OfflineSalesService {
  /** Whether a sale can be made without a network. */
  readonly isReady: boolean = false;

  /**
   * Takes over a sale that was sent, and whose customer has gone before its answer came: its row goes in and
   * the payment's record out in one transaction. False while there is no queue: then the record itself waits.
   */
  takeOver(_record: PaymentRecord): Promise<boolean> {
    return Promise.resolve(false);
  }
}
