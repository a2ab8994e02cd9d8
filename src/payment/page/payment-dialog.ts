import { computed, effect, inject, linkedSignal, signal, type Signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { filter } from 'rxjs';
import { OverlayRef } from '../../components/overlays/overlay-ref';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import { MessageService } from '../../core/messages/message-service';
import { PaymentUnderWay } from '../../core/session/payment-under-way';
import { isDeviceFull } from '../../core/storage/is-device-full';
import { injectText } from '../../core/text/inject-text';
import { type Payments, TerminalNotReadyError } from '../payments';
import type { OpenPayment } from '../record/payment-driver';
import { type CashierTask, paidAmount } from '../record/payment-record';
import { DifferentTotalError } from '../request/build-sale-request';
import { CartNotKeptError } from '../sale-payment-service';

/** The state of a payment, and what the cashier still has to do for it, such as giving money back. */
interface Progress<Request, Answer> {
  readonly payment?: OpenPayment<Request, Answer>;
  readonly task?: CashierTask;
}

/**
 * Controls what a payment dialog shows and what the cashier can do in it. The dialogs for sales, returns and debt
 * payments all use this class.
 */
export class PaymentDialog<Request, Answer> {
  private readonly overlay = inject(OverlayRef);
  private readonly connection = inject(OnlineOfflineService);
  private readonly messages = inject(MessageService);
  private readonly text = injectText();

  private readonly progress = linkedSignal({
    source: (): Progress<Request, Answer> => ({
      payment: this.payments.open().get(this.id()),
      task: this.payments.cashierTasks().get(this.id()),
    }),
    computation: (now, previous?: { readonly value: Progress<Request, Answer> }) =>
      now.payment || this.isPayable() || !previous ? now : previous.value,
  });
  /**
   * Whether the cashier has chosen to refund the customer. The cashier has this choice if the back end refuses the sale
   * after the card was charged.
   */
  private readonly givingBack = signal(false);
  /** Whether the app is still processing the last tap on Pay. */
  readonly paying = signal(false);

  readonly payment = computed(() => this.progress().payment);
  readonly task = computed((): CashierTask | undefined => {
    const { payment, task } = this.progress();
    const isChosen = this.givingBack() && payment;
    return isChosen ? { type: 'giveBack', amount: paidAmount(payment.record) } : task;
  });
  /**
   * The payment that has to be finished before the cashier can tap Pay again: it is still in progress, or the cashier
   * still has a task, such as giving money back. `undefined` if there is no such payment.
   */
  readonly openPayment = computed(() => {
    const payment = this.payment();
    return payment && (payment.activity !== 'idle' || this.task()) ? payment : undefined;
  });
  /**
   * The amount that has been charged to cards for this payment so far, in riyals. For a return, the amount that has
   * been refunded to cards.
   */
  readonly movedByCard = computed(() => {
    const payment = this.payment();
    return payment ? paidAmount(payment.record) / 100 : 0;
  });
  /** The error message if the last tap on Pay failed, otherwise an empty string. */
  private readonly problem = signal('');
  readonly refusal = computed(() => this.problem() || (this.payment()?.record.message ?? ''));

  /**
   * `id` is the ID of the cart or invoice that is being paid. `isPayable` returns whether there is anything left to
   * pay. If not, the dialog keeps showing the last state of the payment, so that nothing changes on the screen while
   * the dialog closes.
   */
  constructor(
    private readonly payments: Payments<Request, Answer>,
    private readonly id: Signal<string>,
    onSettled: () => Promise<void>,
    private readonly isPayable: () => boolean = () => true,
  ) {
    // The message about the last sale may still show the change for the last customer. Close it, so that the cashier
    // doesn't give this change to the next customer.
    void this.messages.dismissSuccessMessages();
    this.overlay.setLeaveGuard(() => this.mayLeave());
    const underWay = inject(PaymentUnderWay);
    // From the tap on Pay until the payment has ended, the app must not open another page. Use a single effect for
    // `paying` and `openPayment`. With two effects, there could be a short gap in which the app opens another page.
    const isBusy = computed(() => this.paying() || this.openPayment() !== undefined);
    effect((onCleanup) => {
      if (isBusy()) onCleanup(underWay.begin());
    });
    this.overlay.beBusyWhile(computed(() => this.paying() || (!!this.openPayment() && !this.task())));
    payments.settled
      .pipe(
        filter((settledId) => settledId === id()),
        takeUntilDestroyed(),
      )
      .subscribe(() => void onSettled());
  }

  /**
   * Runs `work` after a tap on the button that starts the payment, and ignores further taps until `work` has ended. If
   * `work` fails, the cashier gets a message.
   */
  async pay(work: () => Promise<void>): Promise<void> {
    if (this.paying()) return;
    if (!this.payments.canQueueOffline && !this.connection.isOnline) {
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
    console.error('A payment could not be prepared or completed.', error);
    const problem = this.problemIn(error);
    if (!problem) await this.messages.failure();
    // While the dialog shows the progress of a payment, it doesn't show `problem`. So use a separate message.
    else if (this.openPayment()) await this.messages.error(problem);
    else this.problem.set(problem);
  }

  answer(isApproved: boolean): Promise<void> {
    return this.withErrorMessage(this.payments.answer(this.id(), isApproved));
  }

  stopWaitingForTerminal(): void {
    this.payments.stopWaitingForTerminal(this.id());
  }

  giveBack(): void {
    this.givingBack.set(true);
  }

  confirmGivenBack(): Promise<void> {
    return this.withErrorMessage(this.payments.confirmGivenBack(this.id()));
  }

  /**
   * Lets the cashier go on without waiting for the back end's response. A sale goes into the offline queue. A return or
   * a debt payment is sent again in the background.
   */
  stopWaitingForAnswer(): Promise<void> {
    return this.payments.canQueueOffline
      ? this.payments.stopWaitingForAnswer(this.id())
      : this.overlay.cancel();
  }

  /**
   * Decides whether the payment dialog may close, and cancels the payment if that is still possible. Returns `false` if
   * the dialog has to stay open, for example while the card is being charged. If the back end may already have stored
   * the payment, the dialog closes and the payment continues in the background.
   */
  private async mayLeave(): Promise<boolean> {
    const activity = this.payment()?.activity;
    if (this.paying() || activity === 'charging' || activity === 'sending') return false;
    if (this.givingBack()) {
      this.givingBack.set(false);
      return false;
    }
    if (this.task()) return false;
    await this.payments.close(this.id());
    return true;
  }

  private async withErrorMessage(work: Promise<void>): Promise<void> {
    try {
      await work;
    } catch (error) {
      await this.tellFailure(error);
      throw error;
    }
  }

  /** Returns the message that tells the cashier about this error, or `undefined` if the error is unexpected. */
  private problemIn(error: unknown): string | undefined {
    if (error instanceof TerminalNotReadyError) {
      return this.payments.kind === 'return'
        ? this.text('The card terminal is not ready, so nothing was refunded. Try again.')
        : this.text(
            'The card terminal is not ready, so nothing was charged. Try again, or choose another way to pay.',
          );
    }
    if (isDeviceFull(error)) return this.text('This device is out of storage. Free up space to go on.');
    return error instanceof CartNotKeptError || error instanceof DifferentTotalError
      ? this.text('The cart has changed, so nothing was charged. Check it and pay again.')
      : undefined;
  }
}
