import { computed, effect, inject, linkedSignal, signal, type Signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { filter } from 'rxjs';
import { OverlayRef } from '../../components/overlays/overlay-ref';
import { MessageService } from '../../core/messages/message-service';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import { PaymentUnderWay } from '../../core/session/payment-under-way';
import { injectText } from '../../core/text/inject-text';
import { type Payments, TerminalNotReadyError } from '../payments';
import type { OpenPayment } from '../record/payment-driver';
import { type OpenMatter, paidAmount } from '../record/payment-record';
import { DifferentTotalError } from '../request/build-sale-request';
import { CartNotKeptError } from '../sale-payment-service';

/** A payment, and what the cashier has to settle about it. */
interface Progress<Request, Answer> {
  readonly payment?: OpenPayment<Request, Answer>;
  readonly matter?: OpenMatter;
}

/** The payment that a dialog is open for, and what the cashier can do about it: sales, debts and returns alike. */
export class PaymentDialog<Request, Answer> {
  private readonly overlay = inject(OverlayRef);
  private readonly connection = inject(OnlineOfflineService);
  private readonly messages = inject(MessageService);
  private readonly text = injectText();

  private readonly progress = linkedSignal({
    source: (): Progress<Request, Answer> => ({
      payment: this.payments.open().get(this.id()),
      matter: this.payments.matters().get(this.id()),
    }),
    computation: (now, previous?: { readonly value: Progress<Request, Answer> }) =>
      now.payment || this.isPayable() || !previous ? now : previous.value,
  });
  /** The cashier gives back what a card has paid for a refused sale. */
  private readonly givingBack = signal(false);
  /** Pay was tapped, and its end isn’t known yet. */
  readonly paying = signal(false);

  readonly payment = computed(() => this.progress().payment);
  readonly matter = computed((): OpenMatter | undefined => {
    const { payment, matter } = this.progress();
    const isChosen = this.givingBack() && payment;
    return isChosen ? { type: 'giveBack', amount: paidAmount(payment.record) } : matter;
  });
  /** The payment while something else than paying is to be done, or waited for. */
  readonly underWay = computed(() => {
    const payment = this.payment();
    return payment && (payment.activity !== 'idle' || this.matter()) ? payment : undefined;
  });
  /** Why the last tap on Pay has moved no money. */
  private readonly problem = signal('');
  readonly refusal = computed(() => this.problem() || (this.payment()?.record.message ?? ''));

  /** Once nothing is left that `isPayable`, the last figures stay until the dialog is gone. */
  constructor(
    private readonly payments: Payments<Request, Answer>,
    private readonly id: Signal<string>,
    onSettled: () => Promise<void>,
    private readonly isPayable: () => boolean = () => true,
  ) {
    // The change of an earlier sale would be taken for this one's.
    void this.messages.dismissNews();
    this.overlay.askBeforeLeaving(() => this.mayLeave());
    const underWay = inject(PaymentUnderWay);
    // Without a gap between its steps, in which the page could be taken away.
    const isBusy = computed(() => this.paying() || this.underWay() !== undefined);
    effect((onCleanup) => {
      if (isBusy()) onCleanup(underWay.begin());
    });
    effect(() => this.overlay.isBusy.set(this.paying() || (!!this.underWay() && !this.matter())));
    payments.settled
      .pipe(
        filter((settledId) => settledId === id()),
        takeUntilDestroyed(),
      )
      .subscribe(() => void onSettled());
  }

  /** Carries out a tap on the main button. Whatever keeps it from being done is told. */
  async pay(work: () => Promise<void>): Promise<void> {
    if (this.paying()) return;
    if (!this.payments.hasQueue && !this.connection.isOnline) {
      await this.messages.error(this.text('You are not connected to the internet'));
      return;
    }
    this.paying.set(true);
    this.problem.set('');
    try {
      await work();
    } catch (error) {
      await this.tellFailure(error);
    } finally {
      this.paying.set(false);
    }
  }

  async tellFailure(error: unknown): Promise<void> {
    console.error(error);
    const problem = this.problemIn(error);
    if (problem) this.problem.set(problem);
    else await this.messages.failure();
  }

  answer(isApproved: boolean): Promise<void> {
    return this.payments.answer(this.id(), isApproved);
  }

  stopWaitingForTerminal(): void {
    this.payments.stopWaitingForTerminal(this.id());
  }

  giveBack(): void {
    this.givingBack.set(true);
  }

  confirmGivenBack(): Promise<void> {
    return this.payments.confirmGivenBack(this.id());
  }

  /** The cashier doesn’t wait for the answer: what has a queue is left to it, all else is sent again by itself. */
  goOn(): Promise<void> {
    return this.payments.hasQueue ? this.payments.stopWaitingForAnswer(this.id()) : this.overlay.leave();
  }

  /** Whoever wants to leave ends what can be ended, and stays for what can’t. What was sent goes on by itself. */
  private async mayLeave(): Promise<boolean> {
    const activity = this.payment()?.activity;
    if (this.paying() || activity === 'charging' || activity === 'sending') return false;
    if (this.givingBack()) {
      this.givingBack.set(false);
      return false;
    }
    if (this.matter()) return false;
    await this.payments.close(this.id());
    return true;
  }

  /** Nothing when it isn't known what has happened. */
  private problemIn(error: unknown): string | undefined {
    if (error instanceof TerminalNotReadyError) {
      return this.payments.kind === 'return'
        ? this.text('The card terminal is not ready, so nothing was refunded. Try again.')
        : this.text(
            'The card terminal is not ready, so nothing was charged. Try again, or choose another way to pay.',
          );
    }
    return error instanceof CartNotKeptError || error instanceof DifferentTotalError
      ? this.text('The cart has changed, so nothing was charged. Check it and pay again.')
      : undefined;
  }
}
