import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { AmountComponent } from '../../../components/numbers/amount-component';
import { OverlayRef } from '../../../components/overlays/overlay-ref';
import { PaymentMethodType } from '../../../core/app-constants';
import { CommonService } from '../../../core/common-service';
import { formatAmount } from '../../../core/money/money-helpers';
import { PrecisionMath } from '../../../core/money/precision-math';
import { parseJson } from '../../../core/storage/parse-json';
import { LocalKey } from '../../../core/storage/storage-keys';
import { StorageService } from '../../../core/storage/storage-service';
import { paidAmount } from '../../../payment/record/payment-record';
import { connectedTerminal } from '../../../core/terminal/connected-terminal';
import type { RegisterPaymentMethod } from '../../../registers/register-types';
import { DebitPaymentService } from '../../debit/debit-payment-service';
import { InvoicePaymentDialog } from '../../payments/invoice-payment-dialog';
import { InvoicePaymentFrame } from '../../payments/invoice-payment-frame';
import { MethodChoiceComponent } from '../../payments/method-choice-component';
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
  styleUrls: ['../../payments/invoice-payment.css', './return-payment-modal.css'],
  imports: [
    AmountComponent,
    InvoicePaymentFrame,
    IonButton,
    IonSpinner,
    MethodChoiceComponent,
    TranslatePipe,
  ],
})
export class ReturnPaymentModal {
  private readonly overlay = inject<OverlayRef<ReturnOutcome>>(OverlayRef);
  private readonly returns = inject(ReturnPaymentService);
  private readonly debits = inject(DebitPaymentService);
  private readonly sales = inject(SoldInvoiceService);
  private readonly storage = inject(StorageService);
  private readonly common = inject(CommonService);

  readonly saleId = input.required<number>();
  /** Nothing when an open return is gone on with. */
  readonly prepared = input<PreparedReturn>();
  private readonly id = computed(() => String(this.saleId()));

  protected readonly dialog = new InvoicePaymentDialog(this.returns, this.id, () => this.finish());
  /** What the terminal has paid back, though the return isn’t stored. */
  readonly paidBack = computed(() => {
    const record = this.dialog.payment()?.record;
    return record ? paidAmount(record) / 100 : 0;
  });

  readonly total = computed(
    () => this.prepared()?.refund.total ?? this.dialog.payment()?.record.request.total ?? 0,
  );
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

  readonly isPayable = computed(() => {
    const isGoingOn = !this.prepared() && this.dialog.payment() !== undefined;
    return (
      !this.dialog.paying() && (isGoingOn || this.method() !== undefined || this.returnToCustomer() === 0)
    );
  });

  constructor() {
    this.common.setCurrentScreen('ReturnPayment');
  }

  async returnPayment(): Promise<void> {
    if (!this.isPayable()) return;
    const prepared = this.prepared();
    await this.dialog.pay(() => (prepared ? this.pay(prepared) : this.payAgain()));
  }

  async confirmTakenBack(): Promise<void> {
    await this.dialog.confirmGivenBack();
    if (!this.prepared()) await this.overlay.leave();
  }

  protected formatted(amount: number): string {
    return formatAmount(amount);
  }

  /** The sale is read again first: another till may have taken the goods back, or the customer’s money. */
  private async pay(prepared: PreparedReturn): Promise<void> {
    const sold = await this.sales.find(this.saleId());
    if (!isUnchanged(prepared.sold, sold)) {
      await this.returns.close(this.id());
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
    const record = this.dialog.payment()?.record;
    if (record) await this.returns.pay(this.id(), record.request, record.share / 100);
  }

  private async finish(): Promise<void> {
    if (this.debitAmount() > 0 && this.debitAmountAfterReturn() === 0) this.debits.noteSettled(this.saleId());
    await this.overlay.close('success');
  }

  private transactionOf({ sold }: PreparedReturn): string | undefined {
    const number = String(saleOf(sold).invoiceNumber);
    const paid = parseJson<TerminalInvoice[]>(this.storage.getItem(LocalKey.nearPayInvoices)) ?? [];
    return paid.find(({ invoiceNumber }) => invoiceNumber === number)?.transaction_uuid;
  }
}
