import { Component, computed, inject, input, linkedSignal, resource } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { AmountComponent } from '../../../components/numbers/amount-component';
import { OverlayRef } from '../../../components/overlays/overlay-ref';
import { PaymentMethodType } from '../../../core/app-constants';
import { formatAmount } from '../../../core/money/money-helpers';
import { PrecisionMath } from '../../../core/money/precision-math';
import { UsageEvents } from '../../../core/session/usage-events';
import { CardTerminalService } from '../../../core/terminal/card-terminal-service';
import { PaymentDialog } from '../../../payment/page/payment-dialog';
import { findCardPurchases } from '../../../payment/record/card-purchases';
import { needsCustomer } from '../../../payment/tender/offered-methods';
import { terminalShare } from '../../../payment/tender/tender';
import type { RegisterPaymentMethod } from '../../../registers/register-types';
import { DebitPaymentService } from '../../debit/debit-payment-service';
import { InvoicePaymentFrame } from '../../payments/invoice-payment-frame';
import { MethodChoiceComponent } from '../../payments/method-choice-component';
import { hasCustomer, isUnchanged, openDebitOf, saleOf } from '../refund/sale-facts';
import { SoldInvoiceService } from '../sold-invoice-service';
import { allocateRefund, type RefundMethods } from './allocate-refund';
import { maxRefund } from './max-refund';
import type { PreparedReturn, ReturnOutcome } from './prepared-return';
import { ReturnPaymentService } from './return-payment-service';
import { buildReturnRequest } from './return-request';

/** The dialog in which the cashier chooses how to refund returned products. */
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
  private readonly terminals = inject(CardTerminalService);

  readonly saleId = input.required<number>();
  /**
   * The new return that the cashier has prepared. `undefined` if the dialog continues an earlier return that wasn't
   * finished.
   */
  readonly prepared = input<PreparedReturn>();
  private readonly id = computed(() => String(this.saleId()));

  protected readonly dialog = new PaymentDialog(this.returns, this.id, () => this.finish());
  /** The amount in SAR that was already refunded to the card, although the back end hasn't stored the return yet. */
  readonly paidBack = this.dialog.movedByCard;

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

  readonly paymentMethods = computed(() =>
    this.registerMethods().filter(
      (method) => method.type !== PaymentMethodType.POST && this.maxRefundBy(method) > 0,
    ),
  );
  readonly hasCustomer = computed(() => {
    const prepared = this.prepared();
    return prepared !== undefined && hasCustomer(prepared.sold);
  });
  private readonly usableMethods = computed(() =>
    this.paymentMethods().filter((method) => this.hasCustomer() || !needsCustomer(method)),
  );
  private readonly defaultMethod = computed(() => {
    const others = this.usableMethods().filter((method) => this.maxRefundBy(method) === Infinity);
    return others.find(({ type }) => type === PaymentMethodType.CASH) ?? others[0];
  });
  readonly method = linkedSignal(() => this.defaultMethod() ?? this.usableMethods()[0]);

  private readonly refundMethods = computed((): RefundMethods => {
    const method = this.method();
    const most = method ? this.maxRefundBy(method) : Infinity;
    if (method && most < Infinity)
      return { card: { method, maxAmount: Math.max(most, this.paidBack()) }, rest: this.defaultMethod() };
    // An earlier attempt may already have refunded a part of the amount to the card. Record this part as a card refund,
    // and pay out only the rest with the method that the cashier has chosen.
    const phone = this.registerMethods().find(({ type }) => type === PaymentMethodType.SOFTPOS);
    return { card: phone && { method: phone, maxAmount: this.paidBack() }, rest: method };
  });
  private readonly allocations = computed(() =>
    allocateRefund(this.total(), this.debitAmount(), this.refundMethods()),
  );
  private readonly cardShare = computed(() =>
    terminalShare(this.allocations(), this.terminals.isPaymentDevice),
  );
  /**
   * The amount in SAR that the cashier has to refund by hand at the device's own card terminal ("surepay"), because the
   * app can't start refunds on this terminal.
   */
  readonly manualRefund = computed(() => {
    const { terminal, share } = this.cardShare();
    return terminal === 'surepay' ? share / 100 : 0;
  });
  /**
   * The amount for each payment method, if the refund is divided between several methods. With a single method, the
   * array is empty, because the amount is the same as the total payout, which the dialog always shows.
   */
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
    inject(UsageEvents).showScreen('ReturnPayment');
  }

  async returnPayment(): Promise<void> {
    if (!this.isPayable()) return;
    const prepared = this.prepared();
    await this.dialog.pay(() => (prepared ? this.pay(prepared) : this.payAgain()));
  }

  async confirmTakenBack(): Promise<void> {
    await this.dialog.confirmGivenBack();
    if (!this.prepared()) await this.overlay.cancel();
    this.purchases.reload();
  }

  protected formatted(amount: number): string {
    return formatAmount(amount);
  }

  private maxRefundBy(method: RegisterPaymentMethod): number {
    const prepared = this.prepared();
    return prepared ? maxRefund(method, prepared.sold, this.knownPurchases(), this.terminals) : 0;
  }

  /**
   * Refunds the customer. First loads the sale again and checks that it hasn't changed, because another device may have
   * recorded a return or a payment in the meantime.
   */
  private async pay(prepared: PreparedReturn): Promise<void> {
    const sold = await this.sales.find(this.saleId());
    if (!isUnchanged(prepared.sold, sold)) {
      await this.returns.close(this.id());
      await this.overlay.close('changed');
      return;
    }
    const request = {
      ...buildReturnRequest(sold, { ...prepared, allocations: this.allocations() }),
      total: this.total(),
      cash: this.allocations().find(({ PaymentMethod: { type } }) => type === PaymentMethodType.CASH)?.amount,
      refundedSale: {
        userId: prepared.userId,
        number: this.saleNumber(),
        purchases: this.knownPurchases(),
      },
    };
    await this.returns.pay(this.id(), request, this.cardShare());
  }

  private async payAgain(): Promise<void> {
    const record = this.dialog.payment()?.record;
    if (record) await this.returns.pay(this.id(), record.request, record);
  }

  private async finish(): Promise<void> {
    if (this.debitAmount() > 0 && this.debitAmountAfterReturn() === 0) this.debits.markPaidOff(this.saleId());
    await this.overlay.close('success');
  }
}
