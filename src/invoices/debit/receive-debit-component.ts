import { Component, computed, inject, input, resource, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { cloudOfflineOutline } from 'ionicons/icons';
import { filter } from 'rxjs';
import { AmountComponent } from '../../components/numbers/amount-component';
import { AmountFieldComponent } from '../../components/numbers/amount-field-component';
import { OverlayFrameComponent } from '../../components/overlays/overlay-frame-component';
import { OverlayRef } from '../../components/overlays/overlay-ref';
import { SkeletonComponent } from '../../components/skeleton-component';
import { StateComponent } from '../../components/state-component';
import { PaymentMethodType } from '../../core/app-constants';
import { InvoiceHttpService } from '../invoice-http-service';
import { CommonService } from '../../core/common-service';
import { answerOf } from '../../core/http/answer-of';
import { roundAmount } from '../../core/money/money-helpers';
import { PrecisionMath } from '../../core/money/precision-math';
import { LocalKey } from '../../core/storage-keys';
import { StorageService } from '../../core/storage-service';
import { OfflineModeComponent } from '../../offline/offline-mode-component';
import { PaymentProgressComponent } from '../../payment/payment-progress-component';
import { connectedTerminal } from '../../payment/terminal/connected-terminal';
import { RegisterService } from '../../registers/register-service';
import type { RegisterPaymentMethod } from '../../registers/register-types';
import { DebitPaymentService, TerminalNotReadyError } from './debit-payment-service';
import { buildDebitRequest, debitAmountOf, type SaleToPayOff } from './debit-request';

/** Takes money for what a customer still owes for a sale, all at once or in parts. */
@Component({
  selector: 'app-receive-debit',
  templateUrl: './receive-debit-component.html',
  styleUrl: './receive-debit-component.css',
  imports: [
    AmountComponent,
    AmountFieldComponent,
    IonButton,
    IonSpinner,
    OfflineModeComponent,
    OverlayFrameComponent,
    PaymentProgressComponent,
    SkeletonComponent,
    StateComponent,
    TranslatePipe,
  ],
})
export class ReceiveDebitComponent {
  protected readonly overlay = inject(OverlayRef);
  private readonly invoices = inject(InvoiceHttpService);
  private readonly registers = inject(RegisterService);
  private readonly debits = inject(DebitPaymentService);
  private readonly storage = inject(StorageService);
  private readonly common = inject(CommonService);
  private readonly translate = inject(TranslateService);

  protected readonly icons = { failed: cloudOfflineOutline };

  readonly invoiceId = input.required<number>();
  readonly number = input.required<string>();
  private readonly saleId = computed(() => String(this.invoiceId()));

  /** The list doesn’t show what returns have settled. */
  protected readonly loaded = resource({
    params: () => this.invoiceId(),
    loader: async ({ params: id }) => {
      const registerId = this.storage.getItem(LocalKey.registerId) ?? '';
      const [sale, register] = await Promise.all([
        this.findSale(id),
        answerOf(this.registers.getRegister(registerId)),
        this.debits.recover(),
      ]);
      return { sale, register };
    },
  });
  readonly debitAmount = computed(() =>
    this.loaded.hasValue() ? roundAmount(debitAmountOf(this.loaded.value().sale)) : 0,
  );
  readonly paymentMethods = computed(() => {
    const register = this.loaded.hasValue() ? this.loaded.value().register : undefined;
    return (register?.PaymentMethodToRegisters ?? []).map(({ PaymentMethod: method }) => method);
  });
  readonly hasTerminal = connectedTerminal(this.storage) !== undefined;

  readonly amount = signal<number | null>(null);
  readonly method = signal<RegisterPaymentMethod | undefined>(undefined);
  readonly paying = signal(false);

  readonly amountError = computed(() =>
    (this.amount() ?? 0) > this.debitAmount() ? this.text('Should not be greater than debit amount') : '',
  );
  readonly remaining = computed(() =>
    Math.max(0, PrecisionMath.subtract(this.debitAmount(), this.amount() ?? 0)),
  );
  readonly isPayable = computed(() => {
    const method = this.method();
    return (
      method !== undefined &&
      !this.needsTerminal(method) &&
      (this.amount() ?? 0) > 0 &&
      !this.amountError() &&
      !this.paying()
    );
  });

  readonly payment = computed(() => this.debits.open().get(this.saleId()));
  readonly matter = computed(() => this.debits.matters().get(this.saleId()));
  /** Something else than paying is to be done, or waited for. */
  readonly isUnderWay = computed(() => {
    const payment = this.payment();
    return payment !== undefined && (payment.activity !== 'idle' || this.matter() !== undefined);
  });
  readonly refusal = computed(() => this.payment()?.record.message ?? '');

  constructor() {
    this.overlay.askBeforeLeaving(() => this.mayLeave());
    this.debits.settled
      .pipe(
        filter((id) => id === this.saleId()),
        takeUntilDestroyed(),
      )
      .subscribe(() => void this.overlay.close());
  }

  needsTerminal({ type }: RegisterPaymentMethod): boolean {
    return type === PaymentMethodType.SOFTPOS && !this.hasTerminal;
  }

  configureTerminal(): void {
    void this.common.warningMessage(this.text('This is not available yet'));
  }

  async onPay(): Promise<void> {
    const method = this.method();
    if (!method || !this.isPayable() || !this.loaded.hasValue()) return;
    this.paying.set(true);
    try {
      await this.pay(method, roundAmount(this.amount() ?? 0));
    } catch (error) {
      console.error(error);
      const isKnown = error instanceof TerminalNotReadyError;
      await this.common.errorMessage(
        isKnown
          ? this.text('The card terminal is not ready. Nothing was charged.')
          : this.text('Something Went Wrong'),
      );
    } finally {
      this.paying.set(false);
    }
    // The card was declined, and the terminal has said so.
    const record = this.payment()?.record;
    if (record?.state === 'prepared' && record.charges.length === 0) await this.overlay.leave();
  }

  async answer(isApproved: boolean): Promise<void> {
    await this.debits.answer(this.saleId(), isApproved);
  }

  stopWaiting(): void {
    this.debits.stopWaitingForTerminal(this.saleId());
  }

  /** The customer can still pay in another way. */
  async confirmGivenBack(): Promise<void> {
    await this.debits.confirmGivenBack(this.saleId());
  }

  /** The sale is read again first: another till may have taken the money, or the goods. */
  private async pay(method: RegisterPaymentMethod, amount: number): Promise<void> {
    const sale = await this.findSale(this.invoiceId());
    this.loaded.update((loaded) => loaded && { ...loaded, sale });
    if (this.amountError() || !this.loaded.hasValue()) return;
    const { register } = this.loaded.value();
    const request = buildDebitRequest(sale, { amount, method, register }, crypto.randomUUID());
    await this.debits.pay(this.saleId(), request, amount, method.type === PaymentMethodType.SOFTPOS);
  }

  private async findSale(id: number): Promise<SaleToPayOff> {
    if (!this.common.checkIsPosReborn()) return answerOf(this.invoices.getPosInvoiceById(id));
    const { data } = await answerOf(this.invoices.getSellAndReturnInvoicesByInvoiceId(id));
    return data;
  }

  /** What was sent goes on by itself; all else is ended first. */
  private async mayLeave(): Promise<boolean> {
    const activity = this.payment()?.activity;
    if (this.paying() || activity === 'charging' || activity === 'sending' || this.matter()) return false;
    await this.debits.close(this.saleId());
    return true;
  }

  private text(key: string): string {
    return this.translate.instant(key) as string;
  }
}
