import { inject, Service } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { CommonService } from '../../core/common-service';
import { answerOf } from '../../core/http/answer-of';
import { PrecisionMath } from '../../core/money/precision-math';
import { SecureStorageService } from '../../core/secure-storage-service';
import { PosSettingsService } from '../../core/settings/pos-settings-service';
import { SecureKey } from '../../core/storage-keys';
import { StorageService } from '../../core/storage-service';
import { environment } from '../../environments/environment';
import { type NearpayErrorType, SoftPos } from '../../platform/soft-pos';
import { connectedTerminal } from './connected-terminal';

const MESSAGE_MS = 3_000;

/** The phone as a card terminal. */
@Service()
export class NearPayService {
  private readonly softPos = inject(SoftPos);
  private readonly settings = inject(PosSettingsService);
  private readonly storage = inject(StorageService);
  private readonly secureStorage = inject(SecureStorageService);
  private readonly common = inject(CommonService);
  private readonly translate = inject(TranslateService);

  /** Whether the terminal takes cards now. Each start gives it a fresh token. */
  async initNearPay(): Promise<boolean> {
    const terminal = connectedTerminal(this.storage);
    if (!terminal) return false;
    try {
      const { token } = await answerOf(this.settings.getnearpayToken(terminal.tid));
      if (!token) return false;
      await this.secureStorage.setItem(SecureKey.JwtToken, token);
      const { status, msg } = await this.softPos.initNearpay({ token, isProd: environment.production });
      if (!status) console.warn('initNearpay', { status, msg });
      return Boolean(status);
    } catch (error) {
      console.warn('The card terminal is not ready.', error);
      return false;
    }
  }

  /** Whether the customer paid. The reference names what for: at the terminal, and in the back end's books. */
  async purchaseVelmoPay(amount: number, reference: string): Promise<boolean> {
    try {
      const { paymentStatus, error_type } = await this.softPos.purchase({
        amount: Math.round(PrecisionMath.multiply(amount, 100)),
        crn: reference,
        transactionUUID: reference,
        receiptUI: false,
        token: (await this.secureStorage.getItem(SecureKey.JwtToken)) ?? '',
      });
      if (Number(paymentStatus) === 1) return true;
      console.warn('purchase', { status: paymentStatus, error_type });
      void this.tellFailure(error_type);
    } catch (error) {
      console.warn('purchase', error);
    }
    return false;
  }

  private async tellFailure(type: NearpayErrorType | undefined): Promise<void> {
    const text = (key: string) => this.translate.instant(key) as string;
    switch (type) {
      case 'GeneralFailure':
        return this.common.warningMessage(text('Something went wrong, Please try again later'), MESSAGE_MS);
      case 'PurchaseDeclined':
        return this.common.errorMessage(text('Transaction Declined'), MESSAGE_MS);
      case 'PurchaseRejected':
        return this.common.errorMessage(text('Transaction Rejected, Please try again later'), MESSAGE_MS);
      case 'AuthenticationFailed':
        return this.common.errorMessage(text('Authentication Failed'), MESSAGE_MS);
      case 'InvalidStatus':
        return this.common.errorMessage(text('Invalid Status'), MESSAGE_MS);
      case 'NoDataFound':
        return this.common.errorMessage(text('Purchase failed, Please try again.'), MESSAGE_MS);
    }
  }
}
