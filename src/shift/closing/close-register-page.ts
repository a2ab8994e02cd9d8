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
import { CardTerminalService } from '../../core/terminal/card-terminal-service';
import { UsageEvents } from '../../core/session/usage-events';
import { MessageService } from '../../core/messages/message-service';
import { answerOf } from '../../core/http/answer-of';
import { LocalKey } from '../../core/storage/storage-keys';
import { StorageService } from '../../core/storage/storage-service';
import { connectedTerminal } from '../../core/terminal/connected-terminal';
import { userOf } from '../../core/session/user-resolver';
import { withErrorLog } from '../../core/with-error-log';
import { MerchantLeftError } from '../../offline/merchant-run';
import { OfflineUploadService } from '../../offline/sales/offline-upload-service';
import { type WaitingSale, waitingSales } from '../../offline/sales/waiting-sales';
import { SalePaymentService } from '../../payment/sale-payment-service';
import { NearPayService } from '../../payment/terminal/near-pay-service';
import { Device } from '../../platform/device/device';
import { CashTotal } from '../opening/cash-total';
import { RegisterEntryService } from '../register-entry-service';
import { RegisterFooterComponent } from '../register-footer-component';
import { RegisterService } from '../../registers/register-service';
import type { RegisterPaymentMethod } from '../../registers/register-types';
import { CashCounterComponent } from './cash-counter-component';
import { CloseRegisterService } from './close-register-service';

/** The cash counter is only offered for the payment method with exactly this name. */
const CASH = 'Cash';

/** A payment method and the amount that the cashier enters for it. */
interface ClosingRow {
  readonly method: RegisterPaymentMethod;
  readonly total: CashTotal;
}

/** The page on which a cashier ends a shift: enters the amount for each payment method and closes the register. */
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
  /** The name from the device's storage, which the page can show before the register is loaded. */
  readonly registerName = this.storage.getItem(LocalKey.registerName) ?? '';

  /**
   * The payment method of the phone's own card terminal is left out, because the cashier has nothing to count for it.
   */
  readonly rows = computed<readonly ClosingRow[]>(() =>
    (this.register.hasValue() ? (this.register.value().PaymentMethodToRegisters ?? []) : [])
      .filter(({ PaymentMethod }) => PaymentMethod.type !== PaymentMethodType.SOFTPOS)
      .map(({ PaymentMethod }) => ({ method: PaymentMethod, total: new CashTotal() })),
  );

  private readonly queued = toSignal(waitingSales(this.registerId), { initialValue: [] });
  /**
   * Sales that would be missing from the report, because the back end doesn't have them yet. A sale that is still being
   * sent has no number here; the device gives it one when the register closes.
   */
  readonly waiting = computed<readonly Partial<WaitingSale>[]>(() => {
    const unanswered = [...this.payments.open().values()].filter(({ record }) => record.state === 'sent');
    return [...this.queued(), ...unanswered.map(({ record }) => ({ amount: record.request.total }))];
  });

  /** Whether this phone is used as a card terminal and can reconcile its payments with the banks. */
  readonly canReconcile =
    connectedTerminal(this.storage)?.is_connected === true &&
    inject(Device).platform !== 'ios' &&
    !inject(CardTerminalService).isPaymentDevice;

  /** The operation that is running. Closing and reconciling can't run at the same time. */
  readonly underWay = signal<'close' | 'reconcile' | undefined>(undefined);

  constructor() {
    inject(UsageEvents).showScreen('CloseRegister');
    // A message about the last sale before a restart would cover the "Close" button for a while.
    void this.messages.dismissNormal();
    // Start sending the offline sales now, so that they are in the back end by the time the cashier has counted the
    // cash.
    void inject(OfflineUploadService).start();
  }

  hasCounter({ method }: ClosingRow): boolean {
    return method.name === CASH;
  }

  /** An empty cash field becomes 0 when the cashier leaves it. The fields of other payment methods may stay empty. */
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
      console.error('The register can’t be closed.', error);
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
