import { Component, computed, inject, resource, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSkeletonText } from '@ionic/angular/ion-skeleton-text';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';
import { chevronBackOutline, cloudOfflineOutline, syncOutline } from 'ionicons/icons';
import { ClearButtonComponent } from '../../components/clear-button-component';
import { AmountComponent } from '../../components/numbers/amount-component';
import { AmountFieldComponent } from '../../components/numbers/amount-field-component';
import { OverlayService } from '../../components/overlays/overlay-service';
import { StateComponent } from '../../components/state-component';
import { PaymentMethodType } from '../../core/app-constants';
import { answerOf } from '../../core/http/answer-of';
import { MessageService } from '../../core/messages/message-service';
import { UsageEvents } from '../../core/session/usage-events';
import { userOf } from '../../core/session/user-resolver';
import { LocalKey } from '../../core/storage/storage-keys';
import { StorageService } from '../../core/storage/storage-service';
import { CardTerminalService } from '../../core/terminal/card-terminal-service';
import { connectedTerminal } from '../../core/terminal/connected-terminal';
import { withErrorLog } from '../../core/with-error-log';
import { MerchantLeftError } from '../../offline/merchant-run';
import { OfflineUploadService } from '../../offline/sales/offline-upload-service';
import { type WaitingSale, waitingSales } from '../../offline/sales/waiting-sales';
import { SalePaymentService } from '../../payment/sale-payment-service';
import { NearPayService } from '../../payment/terminal/near-pay-service';
import { Device } from '../../platform/device/device';
import { RegisterService } from '../../registers/register-service';
import type { RegisterPaymentMethod } from '../../registers/register-types';
import { CashTotal } from '../opening/cash-total';
import { RegisterEntryService } from '../register-entry-service';
import { RegisterFooterComponent } from '../register-footer-component';
import { CashCounterComponent } from './cash-counter-component';
import { CloseRegisterService } from './close-register-service';

/** The name of the payment method for cash. This is the only method with a dialog for counting notes and coins. */
const CASH = 'Cash';

interface ClosingRow {
  readonly method: RegisterPaymentMethod;
  readonly total: CashTotal;
}

/**
 * The page on which a cashier ends a shift. The cashier counts the money for each payment method, for example the cash
 * in the drawer, and enters the amounts. Then the cashier closes the register.
 */
@Component({
  selector: 'app-close-register',
  templateUrl: './close-register-page.html',
  styleUrl: './close-register-page.css',
  imports: [
    AmountComponent,
    AmountFieldComponent,
    ClearButtonComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonSkeletonText,
    IonTitle,
    IonToolbar,
    RegisterFooterComponent,
    StateComponent,
    TranslatePipe,
  ],
})
export class CloseRegisterPage {
  private readonly messages = inject(MessageService);
  private readonly storage = inject(StorageService);
  private readonly overlays = inject(OverlayService);
  private readonly registers = inject(RegisterService);
  private readonly entry = inject(RegisterEntryService);
  private readonly payments = inject(SalePaymentService);
  private readonly nearPay = inject(NearPayService);
  private readonly closer = inject(CloseRegisterService);
  private readonly userData = userOf(inject(ActivatedRoute));

  protected readonly icons = {
    back: chevronBackOutline,
    failed: cloudOfflineOutline,
    reconcile: syncOutline,
  };

  private readonly registerId = Number(this.storage.getItem(LocalKey.registerId));
  readonly register = withErrorLog(
    resource({ loader: () => answerOf(this.registers.getRegister(this.registerId)) }),
  );
  /** The register's name from the device's storage. The page can show this name before the register is loaded. */
  readonly registerName = this.storage.getItem(LocalKey.registerName) ?? '';

  /**
   * The payment methods for which the cashier enters an amount when closing the register. `SOFTPOS` is left out: the
   * phone itself is the card terminal, so there is no separate terminal whose total the cashier has to enter.
   */
  readonly rows = computed<readonly ClosingRow[]>(() =>
    (this.register.hasValue() ? (this.register.value().PaymentMethodToRegisters ?? []) : [])
      .filter(({ PaymentMethod }) => PaymentMethod.type !== PaymentMethodType.SOFTPOS)
      .map(({ PaymentMethod }) => ({ method: PaymentMethod, total: new CashTotal() })),
  );

  private readonly queued = toSignal(waitingSales(this.registerId), { initialValue: [] });
  /**
   * Sales that the back end hasn't received yet. If the cashier closes the register now, they will be missing from the
   * shift's report. The type is `Partial`, because a sale that is still being sent has no invoice number yet.
   */
  readonly waiting = computed<readonly Partial<WaitingSale>[]>(() => {
    const unanswered = [...this.payments.open().values()].filter(({ record }) => record.state === 'sent');
    return [...this.queued(), ...unanswered.map(({ record }) => ({ amount: record.request.total }))];
  });

  /** Whether this phone works as a card terminal and can reconcile its card payments with the banks. */
  readonly canReconcile =
    connectedTerminal(this.storage)?.is_connected === true &&
    inject(Device).platform !== 'ios' &&
    !inject(CardTerminalService).isPaymentDevice;

  /**
   * The operation that is in progress. The cashier can't close the register and reconcile payments at the same time.
   */
  readonly underWay = signal<'close' | 'reconcile' | undefined>(undefined);

  constructor() {
    inject(UsageEvents).showScreen('CloseRegister');
    // The previous page may have left a message on the screen, for example about a sale that was saved on the device.
    // Close this message.
    void this.messages.dismissNormal();
    // Start sending the offline sales now. The back end then has them by the time the cashier has counted the cash.
    void inject(OfflineUploadService).start();
  }

  hasCounter({ method }: ClosingRow): boolean {
    return method.name === CASH;
  }

  /**
   * Replaces the total of the counted notes and coins with the cash amount that the cashier has typed. An empty field
   * counts as 0. Does nothing for payment methods other than cash.
   */
  completeCashAmount(row: ClosingRow): void {
    if (this.hasCounter(row)) row.total.useTypedAmount();
  }

  async openCounterModel({ total }: ClosingRow): Promise<void> {
    await this.overlays.openSheet(CashCounterComponent, { inputs: { cash: total }, tall: true });
  }

  previousPage(): Promise<void> {
    return this.entry.openPage();
  }

  async onSubmit(): Promise<void> {
    if (!this.register.hasValue() || !this.userData || this.underWay()) return;
    const closingLogs = this.rows().map(({ method, total }) => ({
      PaymentMethod: method,
      paymentMethodName: method.name,
      paymentMethodId: method.id,
      amount: total.amount(),
    }));
    const register = this.register.value();
    this.underWay.set('close');
    try {
      if (!(await this.closer.confirmClosing(register, closingLogs))) return;
      await this.closer.close(register, { userId: this.userData.id, closingLogs });
    } catch (error) {
      if (error instanceof MerchantLeftError) return;
      console.error('The register could not be closed.', error);
      void this.messages.failure();
    } finally {
      this.underWay.set(undefined);
    }
  }

  async reconcile(): Promise<void> {
    if (!this.userData || this.underWay()) return;
    this.underWay.set('reconcile');
    try {
      await this.nearPay.reconcile(this.userData);
    } finally {
      this.underWay.set(undefined);
    }
  }
}
