import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { filter } from 'rxjs';
import { AmountComponent } from '../../../components/numbers/amount-component';
import { OverlayFrameComponent } from '../../../components/overlays/overlay-frame-component';
import { OverlayRef } from '../../../components/overlays/overlay-ref';
import { PaymentMethodType } from '../../../core/app-constants';
import { CommonService } from '../../../core/common-service';
import { formatAmount } from '../../../core/money/money-helpers';
import { PrecisionMath } from '../../../core/money/precision-math';
import { parseJson } from '../../../core/parse-json';
import { LocalKey } from '../../../core/storage-keys';
import { StorageService } from '../../../core/storage-service';
import { OfflineModeComponent } from '../../../offline/offline-mode-component';
import { PaymentProgressComponent } from '../../../payment/payment-progress-component';
import { paidAmount } from '../../../payment/record/payment-record';
import { connectedTerminal } from '../../../payment/terminal/connected-terminal';
import type { RegisterPaymentMethod } from '../../../registers/register-types';
import { TerminalNotReadyError } from '../../debit/debit-payment-service';
import { isPaidAtPhone, isUnchanged, openDebitOf, saleOf } from '../refund/sale-facts';
import { SoldInvoiceService } from '../sold-invoice-service';
import { allocateRefund } from './allocate-refund';
import type { ReturnOutcome } from './open-return-payment';
import type { PreparedReturn } from './prepared-return';
import { ReturnPaymentService } from './return-payment-service';
import { buildReturnRequest } from './return-request';

interface TerminalInvoice {
  readonly invoiceNumber: string;
  readonly transaction_uuid?: string;
}

/** How the money for returned goods goes back. */
@Component({
  selector: 'app-return-payment',
  templateUrl: './return-payment-modal.html',
  styleUrl: './return-payment-modal.css',
  imports: [
    AmountComponent,
    IonButton,
    IonSpinner,
    OfflineModeComponent,
    OverlayFrameComponent,
    PaymentProgressComponent,
    TranslatePipe,
  ],
})
export class ReturnPaymentModal {
  readonly overlay = inject<OverlayRef<ReturnOutcome>>(OverlayRef);
  private readonly returns = inject(ReturnPaymentService);
  private readonly sales = inject(SoldInvoiceService);
  private readonly storage = inject(StorageService);
  private readonly common = inject(CommonService);
  private readonly translate = inject(TranslateService);

  readonly saleId = input.required<number>();
  /** Nothing when an open return is gone on with. */
  readonly prepared = input<PreparedReturn>();
  private readonly id = computed(() => String(this.saleId()));

  readonly payment = computed(() => this.returns.open().get(this.id()));
  readonly matter = computed(() => this.returns.matters().get(this.id()));
  /** Something else than paying is to be done, or waited for. */
  readonly isUnderWay = computed(() => {
    const payment = this.payment();
    return payment !== undefined && (payment.activity !== 'idle' || this.matter() !== undefined);
  });
  readonly refusal = computed(() => this.payment()?.record.message ?? '');
  /** What the terminal has paid back, though the return isn’t stored. */
  readonly paidBack = computed(() => {
    const record = this.payment()?.record;
    return record ? paidAmount(record) / 100 : 0;
  });

  readonly total = computed(() => this.prepared()?.refund.total ?? this.payment()?.record.request.total ?? 0);
  readonly debitAmount = computed(() => {
    const prepared = this.prepared();
    return prepared ? openDebitOf(prepared.sold) : 0;
  });
  readonly debitAmountAfterReturn = computed(() =>
    Math.max(0, PrecisionMath.subtract(this.debitAmount(), this.total())),
  );
  readonly returnToCustomer = computed(() =>
    Math.max(0, PrecisionMath.subtract(this.total(), this.debitAmount())),
  );

  readonly paymentMethods = computed(() => {
    const prepared = this.prepared();
    if (!prepared) return [];
    const hasTerminal = isPaidAtPhone(prepared.sold) && connectedTerminal(this.storage) !== undefined;
    return (prepared.register.PaymentMethodToRegisters ?? [])
      .map(({ PaymentMethod: method }) => method)
      .filter(({ type }) => type !== PaymentMethodType.POST)
      .filter(({ type }) => type !== PaymentMethodType.SOFTPOS || hasTerminal);
  });
  readonly method = linkedSignal((): RegisterPaymentMethod | undefined => {
    const methods = this.paymentMethods();
    return methods.find(({ type }) => type === PaymentMethodType.CASH) ?? methods[0];
  });

  readonly paying = signal(false);
  readonly isPayable = computed(() => {
    const isGoingOn = !this.prepared() && this.payment() !== undefined;
    return !this.paying() && (isGoingOn || this.method() !== undefined || this.returnToCustomer() === 0);
  });

  constructor() {
    this.common.setCurrentScreen('ReturnPayment');
    this.overlay.askBeforeLeaving(() => this.mayLeave());
    this.returns.settled
      .pipe(
        filter((id) => id === this.id()),
        takeUntilDestroyed(),
      )
      .subscribe(() => void this.overlay.close('success'));
  }

  async returnPayment(): Promise<void> {
    if (!this.isPayable()) return;
    this.paying.set(true);
    try {
      const prepared = this.prepared();
      await (prepared ? this.pay(prepared) : this.payAgain());
    } catch (error) {
      console.error(error);
      const isKnown = error instanceof TerminalNotReadyError;
      await this.common.errorMessage(
        isKnown
          ? this.text('The card terminal is not ready. Nothing was paid back.')
          : this.text('Something Went Wrong'),
      );
    } finally {
      this.paying.set(false);
    }
  }

  async answer(isApproved: boolean): Promise<void> {
    await this.returns.answer(this.id(), isApproved);
  }

  stopWaiting(): void {
    this.returns.stopWaitingForTerminal(this.id());
  }

  async confirmTakenBack(): Promise<void> {
    await this.returns.confirmTakenBack(this.id());
    if (!this.prepared()) await this.overlay.leave();
  }

  protected formatted(amount: number): string {
    return formatAmount(amount);
  }

  /** The sale is read again first: another till may have taken the goods back, or the customer’s money. */
  private async pay(prepared: PreparedReturn): Promise<void> {
    const sold = await this.sales.find(this.saleId());
    if (!isUnchanged(prepared.sold, sold)) {
      await this.overlay.close('changed');
      return;
    }
    const allocations = allocateRefund(this.total(), this.debitAmount(), this.method());
    const cardShare = allocations.find(({ PaymentMethod: { type } }) => type === PaymentMethodType.SOFTPOS);
    const request = {
      ...buildReturnRequest(sold, { ...prepared, allocations }),
      total: this.total(),
      refundedSale: { userId: prepared.userId, transactionId: this.transactionOf(prepared) },
    };
    await this.returns.pay(this.id(), request, cardShare?.amount ?? 0);
  }

  private async payAgain(): Promise<void> {
    const record = this.payment()?.record;
    if (record) await this.returns.pay(this.id(), record.request, record.share / 100);
  }

  private transactionOf({ sold }: PreparedReturn): string | undefined {
    const number = String(saleOf(sold).invoiceNumber);
    const paid = parseJson<TerminalInvoice[]>(this.storage.getItem(LocalKey.nearPayInvoices)) ?? [];
    return paid.find(({ invoiceNumber }) => invoiceNumber === number)?.transaction_uuid;
  }

  /** What was sent goes on by itself; all else is ended first. */
  private async mayLeave(): Promise<boolean> {
    const activity = this.payment()?.activity;
    if (this.paying() || activity === 'charging' || activity === 'sending' || this.matter()) return false;
    await this.returns.close(this.id());
    return true;
  }

  private text(key: string): string {
    return this.translate.instant(key) as string;
  }
}
