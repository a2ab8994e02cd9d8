/*
 * Connects one dialog to the payment of one sale. The signals look up the sale's entry in the
 * shared `Payments` object, so they follow both its progress and a change of `saleId`. `pay()`
 * runs the work it is given, one tap at a time, and turns errors into messages. Leaving passes
 * through a guard that closes the payment first, or refuses.
 */
import { computed, effect, inject, signal, type Signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { filter } from 'rxjs';
import { OverlayRef } from '../../components/overlays/overlay-ref';
import { CommonService } from '../../core/common-service';
import { PaymentUnderWay } from '../../core/session/payment-under-way';
import { injectText } from '../../core/text/inject-text';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import { type Payments, TerminalNotReadyError } from '../../payment/payments';

/** The payment that a dialog is open for, and what the cashier can do about it: debts and returns alike. */
export class InvoicePaymentDialog<Request, Answer> {
  private readonly overlay = inject(OverlayRef);
  private readonly connection = inject(OnlineOfflineService);
  private readonly common = inject(CommonService);
  private readonly text = injectText();

  readonly payment = computed(() => this.payments.open().get(this.saleId()));
  readonly matter = computed(() => this.payments.matters().get(this.saleId()));
  /** Something else than paying is to be done, or waited for. */
  readonly isUnderWay = computed(() => {
    const payment = this.payment();
    // For example, an idle payment without a matter gives false, while an idle one with a matter
    // gives true. Without an open payment this is false, whatever `matter` holds.
    return payment !== undefined && (payment.activity !== 'idle' || this.matter() !== undefined);
  });
  readonly refusal = computed(() => this.payment()?.record.message ?? '');
  readonly paying = signal(false);

  /**
   * Has to run in an injection context, because the fields, the effect and `takeUntilDestroyed()`
   * all depend on one.
   */
  constructor(
    private readonly payments: Payments<Request, Answer>,
    private readonly saleId: Signal<string>,
    onSettled: () => Promise<void>,
  ) {
    this.overlay.askBeforeLeaving(() => this.mayLeave());
    const underWay = inject(PaymentUnderWay);
    effect((onCleanup) => {
      // The cleanup runs before the effect runs again and when the dialog is destroyed, so what
      // `begin()` has returned is called in both cases. Without it, the mark would outlast the
      // payment.
      if (this.paying() || this.isUnderWay()) onCleanup(underWay.begin());
    });
    payments.settled
      .pipe(
        filter((id) => id === saleId()),
        takeUntilDestroyed(),
      )
      .subscribe(() => void onSettled());
  }

  /** Carries out a tap on the main button. Whatever keeps it from being done is told. */
  async pay(work: () => Promise<void>): Promise<void> {
    if (this.paying()) return;
    if (!this.connection.isOnline) {
      await this.common.errorMessage(this.text('You are not connected to the internet'));
      return;
    }
    // Set before the first wait of the work, so that a quick second tap ends at the check above.
    this.paying.set(true);
    try {
      await work();
    } catch (error) {
      console.error(error);
      // Awaited, so `paying` stays true until this call settles. The error isn't passed on:
      // callers can't tell from the promise that the work failed.
      await this.common.errorMessage(this.problemIn(error));
    } finally {
      this.paying.set(false);
    }
  }

  answer(isApproved: boolean): Promise<void> {
    return this.payments.answer(this.saleId(), isApproved);
  }

  stopWaiting(): void {
    this.payments.stopWaitingForTerminal(this.saleId());
  }

  confirmGivenBack(): Promise<void> {
    return this.payments.confirmGivenBack(this.saleId());
  }

  leave(): Promise<void> {
    return this.overlay.leave();
  }

  /** What was sent goes on by itself; all else is ended first. */
  private async mayLeave(): Promise<boolean> {
    const activity = this.payment()?.activity;
    // In these cases the payment isn't closed. `paying` is checked as well, because the work may
    // run before a payment is open.
    if (this.paying() || activity === 'charging' || activity === 'sending' || this.matter()) return false;
    await this.payments.close(this.saleId());
    return true;
  }

  private problemIn(error: unknown): string {
    if (!(error instanceof TerminalNotReadyError)) return this.text('Something Went Wrong');
    return this.payments.kind === 'debit'
      ? this.text('The card terminal is not ready. Nothing was charged.')
      : this.text('The card terminal is not ready. Nothing was paid back.');
  }
}
