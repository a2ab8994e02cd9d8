import { Component, computed, inject, input, linkedSignal, resource } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { AmountComponent } from '../../../components/numbers/amount-component';
import { OverlayRef } from '../../../components/overlays/overlay-ref';
import { PaymentMethodType } from '../../../core/app-constants';
import { CommonService } from '../../../core/common-service';
import { formatAmount } from '../../../core/money/money-helpers';
import { PrecisionMath } from '../../../core/money/precision-math';
import { StorageService } from '../../../core/storage/storage-service';
import { PaymentDialog } from '../../../payment/page/payment-dialog';
import { findCardPurchases, mostRefundable } from '../../../payment/record/card-purchases';
import { paidAmount } from '../../../payment/record/payment-record';
import { connectedTerminal } from '../../../core/terminal/connected-terminal';
import type { RegisterPaymentMethod } from '../../../registers/register-types';
import { DebitPaymentService } from '../../debit/debit-payment-service';
import { InvoicePaymentFrame } from '../../payments/invoice-payment-frame';
import { MethodChoiceComponent } from '../../payments/method-choice-component';
import { cardMoneyLeft, isUnchanged, openDebitOf, saleOf } from '../refund/sale-facts';
import { SoldInvoiceService } from '../sold-invoice-service';
import { allocateRefund, type RefundWays } from './allocate-refund';
import type { PreparedReturn, ReturnOutcome } from './prepared-return';
import { ReturnPaymentService } from './return-payment-service';
import { buildReturnRequest } from './return-request';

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

  protected readonly dialog = new PaymentDialog(this.returns, this.id, () => this.finish());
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

  private readonly saleNumber = computed(() => {
    const prepared = this.prepared();
    return prepared && String(saleOf(prepared.sold).invoiceNumber);
  });
  private readonly purchases = resource({
    params: () => this.saleNumber(),
    loader: ({ params: number }) => findCardPurchases(number),
  });
  private readonly knownPurchases = computed(() => (this.purchases.hasValue() ? this.purchases.value() : []));
  private readonly registerMethods = computed(() =>
    (this.prepared()?.register.PaymentMethodToRegisters ?? []).map(({ PaymentMethod: method }) => method),
  );
  private readonly card = computed(() => this.registerMethods().find(isCard));
  /** What the customer’s card can get back, here and now. */
  private readonly mostOnCard = computed(() => {
    const prepared = this.prepared();
    if (!prepared || !this.card() || !connectedTerminal(this.storage)) return 0;
    const kept = Math.round(cardMoneyLeft(prepared.sold) * 100);
    return mostRefundable(this.knownPurchases(), kept) / 100;
  });

  readonly paymentMethods = computed(() =>
    this.registerMethods()
      .filter(({ type }) => type !== PaymentMethodType.POST)
      .filter((method) => !isCard(method) || this.mostOnCard() > 0),
  );
  private readonly cash = computed(() => {
    const others = this.paymentMethods().filter((method) => !isCard(method));
    return others.find(({ type }) => type === PaymentMethodType.CASH) ?? others[0];
  });
  readonly method = linkedSignal(() => this.cash() ?? this.paymentMethods()[0]);

  private readonly ways = computed((): RefundWays => {
    const [method, card] = [this.method(), this.card()];
    const isByCard = method !== undefined && isCard(method);
    // What the terminal has paid back before stays with the customer.
    const most = Math.max(this.paidBack(), isByCard ? this.mostOnCard() : 0);
    return { card: card && { method: card, most }, rest: isByCard ? this.cash() : method };
  });
  private readonly allocations = computed(() =>
    allocateRefund(this.total(), this.debitAmount(), this.ways()),
  );
  /** How the customer gets the money, where it comes from more than one place. */
  readonly payouts = computed(() => {
    const payouts = this.allocations().filter(
      ({ PaymentMethod: { type } }) => type !== PaymentMethodType.DEBIT,
    );
    return payouts.length > 1 ? payouts : [];
  });

  readonly isPayable = computed(() => {
    if (this.dialog.paying() || this.purchases.isLoading()) return false;
    if (!this.prepared()) return this.dialog.payment() !== undefined;
    const allocated = this.allocations().reduce((sum, { amount }) => PrecisionMath.add(sum, amount), 0);
    return allocated === this.total();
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
    this.purchases.reload();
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
    const allocations = this.allocations();
    const cardShare = allocations.find(({ PaymentMethod: { type } }) => type === PaymentMethodType.SOFTPOS);
    const request = {
      ...buildReturnRequest(sold, { ...prepared, allocations }),
      total: this.total(),
      refundedSale: {
        userId: prepared.userId,
        number: this.saleNumber(),
        purchases: this.knownPurchases(),
      },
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
}

function isCard({ type }: RegisterPaymentMethod): boolean {
  return type === PaymentMethodType.SOFTPOS;
}
