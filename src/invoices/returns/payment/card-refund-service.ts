import { inject, Service } from '@angular/core';
import { OverlayService } from '../../../components/overlays/overlay-service';
import { MessageService } from '../../../core/messages/message-service';
import { SecureStorageService } from '../../../core/storage/secure-storage-service';
import { SecureKey } from '../../../core/storage/storage-keys';
import { injectText } from '../../../core/text/inject-text';
import { fetchAhead } from '../../../core/timing/fetch-ahead';
import type { ChargePart } from '../../../payment/record/payment-record';
import { type NearpayErrorType, SoftPos } from '../../../platform/device/soft-pos';

const loadReceipt = fetchAhead(() => import('./print-receipt-modal'));

/** Refunds card payments through a phone that works as a card terminal. */
@Service()
export class CardRefundService {
  private readonly softPos = inject(SoftPos);
  private readonly secureStorage = inject(SecureStorageService);
  private readonly overlays = inject(OverlayService);
  private readonly messages = inject(MessageService);
  private readonly text = injectText();

  /**
   * Resolves to `true` if the card was refunded, and to `false` if the terminal declined the refund. Resolves to
   * `undefined` if the terminal gave no clear answer. In this case, the card may or may not have been refunded.
   */
  async refund({ amount, purchase }: ChargePart, userId: number): Promise<boolean | undefined> {
    try {
      const { refundStatus, refundReceipt, error_type } = await this.softPos.refund({
        amount,
        transactionReferenceRetrievalNumber: purchase,
        customerReferenceNumber: userId,
        enableReceiptUi: false,
        token: (await this.secureStorage.getItem(SecureKey.JwtToken)) ?? '',
      });
      // If the refund has failed, `refundStatus` is 0 or missing.
      if (!Number(refundStatus)) {
        void this.tellFailure(error_type);
        return false;
      }
      void this.messages.success(this.text('Refund Success'));
      void this.showReceipt(refundReceipt ?? '');
      return true;
    } catch (error) {
      console.warn('The card terminal gave no clear answer to a refund.', error);
      return undefined;
    }
  }

  private async showReceipt(receipt: string): Promise<void> {
    const { PrintReceiptModal } = await loadReceipt();
    await this.overlays.openSheet(PrintReceiptModal, {
      inputs: { receipt, receiptType: 'refund' },
      backdropDismiss: false,
    });
  }

  private tellFailure(type: NearpayErrorType | undefined): Promise<void> {
    switch (type) {
      case 'AuthenticationFailed':
        return this.messages.error(this.text('Authentication Failed'));
      case 'InvalidStatus':
        return this.messages.error(this.text('Invalid Status'));
      case 'RefundDeclined':
        return this.messages.error(this.text('Refund Declined'));
      case 'RefundRejected':
        return this.messages.error(this.text('Refund Rejected'));
      default:
        return this.messages.warning(this.text('Something went wrong, Please try again later'));
    }
  }
}
