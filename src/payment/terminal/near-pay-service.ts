import { inject, Service } from '@angular/core';
import { PrecisionMath } from '../../core/money/precision-math';
import type { MerchantRecord } from '../../core/session/merchant-record';
import { SecureStorageService } from '../../core/storage/secure-storage-service';
import { SecureKey } from '../../core/storage/storage-keys';
import { StorageService } from '../../core/storage/storage-service';
import { connectedTerminal } from '../../core/terminal/connected-terminal';
import { TerminalBinding } from '../../core/terminal/terminal-binding';
import { runTerminalStep, TerminalError } from '../../core/terminal/terminal-error';
import { injectText } from '../../core/text/inject-text';
import { SoftPos } from '../../platform/device/soft-pos';
import { PrintService } from '../../printing/print-service';
import type { ChargeAnswer } from '../record/payment-record';
import { TerminalFailureService } from './terminal-failure-service';

const FAILED = 'Purchase failed, Please try again.';

/**
 * The messages that the cashier sees if the terminal refuses a card payment. The keys are the terminal's error types.
 */
const refusals: Readonly<Record<string, string>> = {
  GeneralFailure: 'Something went wrong, Please try again later',
  PurchaseDeclined: 'Transaction Declined',
  PurchaseRejected: 'Transaction Rejected, Please try again later',
  AuthenticationFailed: 'Authentication Failed',
  InvalidStatus: 'Invalid Status',
};

/** Uses the phone itself as a card terminal: the customer holds the card to the phone. */
@Service()
export class NearPayService {
  private readonly softPos = inject(SoftPos);
  private readonly binding = inject(TerminalBinding);
  private readonly failures = inject(TerminalFailureService);
  private readonly printing = inject(PrintService);
  private readonly storage = inject(StorageService);
  private readonly secureStorage = inject(SecureStorageService);
  private readonly text = injectText();

  /** Starts the phone's card terminal. Returns whether it can charge cards now. */
  async initNearPay(): Promise<boolean> {
    const terminal = connectedTerminal(this.storage);
    if (!terminal) return false;
    try {
      await this.binding.prepareTerminal(terminal.tid);
      return true;
    } catch (error) {
      console.warn('The card terminal could not be started.', error);
      return false;
    }
  }

  /**
   * Charges an amount in riyals to a card. `reference` is the ID under which the terminal and the back end store the
   * payment. Returns `undefined` if the terminal fails instead of answering. The card may or may not have been charged
   * in this case.
   */
  async purchaseVelmoPay(amount: number, reference: string): Promise<ChargeAnswer | undefined> {
    const token = (await this.secureStorage.getItem(SecureKey.JwtToken)) ?? '';
    try {
      const { paymentStatus, error_type } = await this.softPos.purchase({
        amount: Math.round(PrecisionMath.multiply(amount, 100)),
        crn: reference,
        transactionUUID: reference,
        receiptUI: false,
        token,
      });
      if (Number(paymentStatus) === 1) return { isApproved: true };
      console.warn('purchase', { status: paymentStatus, error_type });
      return { isApproved: false, message: this.text(refusals[error_type ?? ''] ?? FAILED) };
    } catch (error) {
      console.warn('purchase', error);
      return undefined;
    }
  }

  /**
   * Settles the terminal's card payments with the banks, and prints the terminal's settlement report. If this fails,
   * the user gets an error message.
   */
  async reconcile(merchant: MerchantRecord): Promise<void> {
    try {
      const terminal = connectedTerminal(this.storage);
      if (!terminal) throw new TerminalError('stored');
      const token = await this.binding.prepareTerminal(terminal.tid);
      const request = { reconcileId: crypto.randomUUID(), enableReceiptUi: true, token } as const;
      const { reconciliationReceipt: receipt } = await runTerminalStep(
        'reconcile',
        this.softPos.reconcile(request),
        (answer) => answer.reconcileStatus && answer.base64 && answer.reconciliationReceipt,
      );
      if (receipt) await this.printing.print(receipt);
    } catch (error) {
      await this.failures.tell('reconcile', error, merchant);
    }
  }
}
