import type { HttpContext } from '@angular/common/http';
import { computed, DestroyRef, inject, type Signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { filter, Subject } from 'rxjs';
import { OnlineOfflineService } from '../core/connection/online-offline-service';
import { inBackground } from '../core/http/back-end-request';
import { type AlertContent, AlertService } from '../core/messages/alert-service';
import { formatAmount } from '../core/money/money-helpers';
import { PaymentUnderWay } from '../core/session/payment-under-way';
import { SessionEvents } from '../core/session/session-events';
import { CardTerminalService } from '../core/terminal/card-terminal-service';
import { injectText } from '../core/text/inject-text';
import { navigationEnded } from '../core/timing/navigation-ended';
import { MerchantRuns } from '../offline/merchant-run';
import {
  type OpenPayment,
  type Outcome,
  PaymentDriver,
  type PaymentOperations,
} from './record/payment-driver';
import {
  isUnchargedPhoneSale,
  isLocked,
  cashierTaskOf,
  type CashierTask,
  paidAmount,
  type PaymentEvent,
  type PaymentKind,
  type PaymentRecord,
} from './record/payment-record';
import { NearPayService } from './terminal/near-pay-service';

/** The operations that differ between sales, returns and debt payments. */
export interface PaymentKindOperations<Request, Answer> extends Omit<
  PaymentOperations<Request, Answer>,
  'send' | 'remind'
> {
  readonly kind: PaymentKind;
  /**
   * Sends the request to the back end. If no cashier is waiting for the response, `context` marks the request as a
   * background request, so that an expired sign-in doesn't open the sign-in page.
   */
  send(
    record: PaymentRecord<Request, Answer>,
    stop: AbortSignal,
    context?: HttpContext,
  ): Promise<Outcome<Answer> | undefined>;
  /**
   * Returns `true` if the cashier won't try this payment again, for example because the cart was cleared. If the card
   * was charged, the app then asks the cashier to give the money back. It doesn't ask if the back end has already
   * stored the payment, because the payment is then valid.
   */
  isAbandoned(record: PaymentRecord<Request, Answer>): boolean;
  /**
   * Called if the terminal approves a charge after the payment has ended without it. Resolves to the number of the sale
   * that only exists because of this charge, or to `undefined` if there is none.
   */
  findUnwantedSale?(record: PaymentRecord<Request, Answer>): Promise<string | undefined>;
  /**
   * Returns an alert that tells the cashier what is still to be done after a payment has ended. Returns `undefined` if
   * the terminal has approved a charge too late, because that alert is the same for all kinds of payments.
   */
  reminderOf?(record: PaymentRecord<Request, Answer>): AlertContent | undefined;
}

/** Thrown if the card terminal can't be started. No card was charged or refunded in this case. */
export class TerminalNotReadyError extends Error {
  override readonly name = 'TerminalNotReadyError';
}

/**
 * Handles the payments for sales, the refunds for returns, or the payments of customers' debts; each of the three has
 * its own subclass. Makes sure that each amount is charged only once, and keeps track of what the cashier still has to
 * do, such as giving money back.
 */
export class Payments<Request, Answer> {
  protected readonly connection = inject(OnlineOfflineService);
  private readonly router = inject(Router);
  private readonly phone = inject(NearPayService);
  private readonly terminals = inject(CardTerminalService);
  private readonly alerts = inject(AlertService);
  private readonly underWay = inject(PaymentUnderWay);
  private readonly translate = injectText();
  private readonly driver: PaymentDriver<Request, Answer>;
  /**
   * The ID of the payment that the cashier has just started. If the sign-in has expired, only this payment opens the
   * sign-in page, so that payments in the background don't interrupt the cashier.
   */
  private tappedId: string | undefined;
  private recovery: Promise<void> | undefined;

  readonly kind: PaymentKind;
  /**
   * Whether the payments that this object handles can be completed offline. This is only the case for sales, which the
   * device queues and uploads later.
   */
  readonly canQueueOffline: boolean;
  /**
   * The payments that aren't complete yet, for example because the back end hasn't confirmed them. The key is the ID of
   * the cart for a sale, and the ID of the invoice for a return or a debt payment.
   */
  readonly open: Signal<ReadonlyMap<string, OpenPayment<Request, Answer>>>;
  /**
   * Emits the ID of each cart or invoice whose payment has ended: either the payment is complete, or the sale was
   * cancelled and the cashier has given the money back.
   */
  readonly settled = new Subject<string>();

  /**
   * What the cashier still has to do for open payments, such as giving money back. The keys are the IDs of the carts or
   * invoices.
   */
  readonly cashierTasks = computed<ReadonlyMap<string, CashierTask>>(() => {
    const tasks = new Map<string, CashierTask>();
    for (const [id, { record, activity }] of this.open()) {
      const task =
        activity === 'idle' ? cashierTaskOf(record, this.operations.isAbandoned(record)) : undefined;
      if (task) tasks.set(id, task);
    }
    return tasks;
  });

  constructor(private readonly operations: PaymentKindOperations<Request, Answer>) {
    this.kind = operations.kind;
    this.canQueueOffline = operations.queue !== undefined;
    this.driver = new PaymentDriver(operations.kind, inject(MerchantRuns), {
      ...operations,
      send: (record, stop) =>
        operations.send(record, stop, record.id === this.tappedId ? undefined : inBackground()),
      ended: (record) => {
        operations.ended(record);
        this.settled.next(record.id);
      },
      remind: (record) => this.showReminder(record),
    });
    this.open = this.driver.open;

    inject(SessionEvents).signedOut.subscribe(() => {
      this.recovery = undefined;
      this.driver.stop();
    });
    // When the connection changes, retry the payments that the back end hasn't confirmed yet. Online, all of them can
    // be sent. Offline, those for sales can move to the offline queue.
    this.connection.connectionChanged
      .pipe(
        filter((isOnline) => isOnline || this.canQueueOffline),
        takeUntilDestroyed(),
      )
      .subscribe(() => this.driver.sendAllAgain());
    inject(DestroyRef).onDestroy(() => this.driver.stop());
  }

  /**
   * Continues the payments that were open when the app was last closed. Later calls return the same promise, until the
   * user signs out or the recovery fails.
   */
  recover(): Promise<void> {
    return (this.recovery ??= this.findOpen().catch((error: unknown) => {
      this.recovery = undefined;
      throw error;
    }));
  }

  /**
   * Returns whether the outcome of the payment is still unknown. Until it is known, the cart or invoice must not be
   * changed or paid again.
   */
  isLocked(id: string): boolean {
    const payment = this.open().get(id);
    return payment !== undefined && (payment.activity !== 'idle' || isLocked(payment.record));
  }

  /**
   * Continues a payment after the cashier has said whether the charge was approved. The app asks the cashier this
   * question if the terminal gave no clear answer.
   */
  answer(id: string, isApproved: boolean): Promise<void> {
    return this.driver.answer(id, isApproved);
  }

  stopWaitingForTerminal(id: string): void {
    this.driver.stopWaiting(id);
  }

  /**
   * Puts the sale into the offline queue, so that the customer can leave with the products before the back end
   * responds. If this phone is the card terminal and hasn't charged the card yet, the sale is cancelled instead, and
   * the cashier can choose another way to pay.
   */
  stopWaitingForAnswer(id: string): Promise<void> {
    return this.driver.leave(id);
  }

  /**
   * Settles a payment after money was handed back. Call this method when the cashier has given the customer money back,
   * or when the customer has paid back the excess of a refund that was too high.
   */
  confirmGivenBack(id: string): Promise<void> {
    return this.driver.confirmGivenBack(id);
  }

  /**
   * Cancels the payment if this is still possible. Otherwise, the payment continues in the background. Call this when
   * the cashier closes the payment dialog.
   */
  async close(id: string): Promise<void> {
    const record = this.open().get(id)?.record;
    if (record && (record.state !== 'sent' || isUnchargedPhoneSale(record))) await this.driver.leave(id);
  }

  /**
   * Resends all payments that the back end hasn't answered yet. Call this method before a register is closed, because a
   * closed register accepts no payments.
   */
  async sendNow(): Promise<void> {
    await this.recover();
    await this.driver.sendNow();
  }

  /**
   * Starts a payment after the cashier has tapped on Pay. Resolves once the payment is settled or has to wait for the
   * cashier or the network. `check` is called right before the payment begins, and can throw an error to stop it.
   */
  protected async runPayment(
    payment: Omit<Extract<PaymentEvent<Request, Answer>, { type: 'pay' }>, 'type' | 'kind'>,
    check: () => void = () => undefined,
  ): Promise<void> {
    await this.recover();
    const { id, terminal, share } = payment;
    const known = this.open().get(id);
    const isCharged = known !== undefined && paidAmount(known.record) >= share;
    if (terminal === 'softpos' && !isCharged && !(await this.phone.initNearPay()))
      throw new TerminalNotReadyError('The card terminal could not be started.');
    this.tappedId = id;
    try {
      await this.driver.pay({ ...payment, type: 'pay', kind: this.kind }, check);
    } finally {
      this.tappedId = undefined;
    }
  }

  /**
   * Reminds the cashier to give money back, or to collect money, after the payment has ended. A restart repeats the
   * reminder until the cashier has confirmed it.
   */
  protected remind(record: PaymentRecord<Request, Answer>): Promise<void> {
    return this.driver.remind(record);
  }

  protected async findOpen(): Promise<void> {
    await navigationEnded(this.router);
    await this.driver.recover();
  }

  private async showReminder(record: PaymentRecord<Request, Answer>): Promise<void> {
    const reminder = this.operations.reminderOf?.(record) ?? (await this.reminderOfCharge(record));
    await this.underWay.whenOver();
    await this.alerts.ask(reminder);
  }

  /**
   * Returns a message that asks the cashier to settle an amount with the customer, because the terminal has charged or
   * refunded it after the cashier had finished the payment in another way.
   */
  private async reminderOfCharge(record: PaymentRecord<Request, Answer>): Promise<AlertContent> {
    const amount = formatAmount(paidAmount(record) / 100);
    const number = await this.operations.findUnwantedSale?.(record);
    // The right sale was completed, but the customer has paid too much for it.
    const isTooMuch = record.answer !== undefined && number === undefined;
    const header = isTooMuch
      ? this.translate('The card was charged more than is due.')
      : this.translate('The card terminal has approved {{amount}} SAR after all', { amount });
    const reminder = (message: string, done: string) => ({ header, message, buttons: [{ text: done }] });
    if (this.kind === 'return')
      return reminder(
        this.translate('Take {{amount}} SAR back from the customer', { amount }),
        this.translate('Customer has paid it back'),
      );
    if (number)
      return reminder(
        this.translate(
          'The card was charged for an extra sale, {{number}}. Return this sale to refund the customer.',
          { number },
        ),
        this.translate('I will return this sale'),
      );
    const task = this.terminals.isPaymentDevice
      ? 'Refund {{amount}} SAR on the card terminal'
      : 'Give {{amount}} SAR back to the customer';
    return reminder(this.translate(task, { amount }), this.translate('Money given back'));
  }
}
