import type { HttpContext } from '@angular/common/http';
import { computed, DestroyRef, inject, type Signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { filter, Subject } from 'rxjs';
import { OnlineOfflineService } from '../core/connection/online-offline-service';
import { inBackground } from '../core/http/back-end-request';
import { SessionEvents } from '../core/session/session-events';
import { pageSettled } from '../core/timing/page-settled';
import { MerchantRuns } from '../offline/merchant-run';
import { type OpenPayment, type Outcome, PaymentDriver, type PaymentHands } from './record/payment-driver';
import {
  isAttempt,
  isLocked,
  matterOf,
  type OpenMatter,
  paidAmount,
  type PaymentEvent,
  type PaymentKind,
  type PaymentRecord,
} from './record/payment-record';
import { NearPayService } from './terminal/near-pay-service';

/** What sales, returns and received debts do each in their own way. */
export interface PaymentWays<Request, Answer> extends Omit<PaymentHands<Request, Answer>, 'send'> {
  readonly kind: PaymentKind;
  /** The back end’s answer, as for the driver. `context` is there when no cashier waits for it. */
  send(
    record: PaymentRecord<Request, Answer>,
    stop: AbortSignal,
    context?: HttpContext,
  ): Promise<Outcome<Answer> | undefined>;
  /** Nothing comes of it any more: what a terminal has moved for it goes back, unless it is stored. */
  isOver(record: PaymentRecord<Request, Answer>): boolean;
}

/** The card terminal can’t be started: no money was moved. */
export class TerminalNotReadyError extends Error {
  override readonly name = 'TerminalNotReadyError';
}

/** Moves the money of one kind of payment, each amount once, and knows what waits for the cashier. */
export class Payments<Request, Answer> {
  protected readonly connection = inject(OnlineOfflineService);
  private readonly router = inject(Router);
  private readonly phone = inject(NearPayService);
  private readonly driver: PaymentDriver<Request, Answer>;
  /** What a cashier waits for at the moment. */
  private tappedId: string | undefined;
  private recovery: Promise<void> | undefined;

  readonly kind: PaymentKind;
  /** The device itself brings a payment to its end: without a network, and without a cashier who waits. */
  readonly hasQueue: boolean;
  /** Payments that aren’t settled yet, by the id of their sale. */
  readonly open: Signal<ReadonlyMap<string, OpenPayment<Request, Answer>>>;
  /** Ids of the sales whose payment is. */
  readonly settled = new Subject<string>();

  /** What waits for the cashier, by the id of the sale. */
  readonly matters = computed<ReadonlyMap<string, OpenMatter>>(() => {
    const matters = new Map<string, OpenMatter>();
    for (const [id, { record, activity }] of this.open()) {
      const matter = activity === 'idle' ? matterOf(record, this.ways.isOver(record)) : undefined;
      if (matter) matters.set(id, matter);
    }
    return matters;
  });

  constructor(private readonly ways: PaymentWays<Request, Answer>) {
    this.kind = ways.kind;
    this.hasQueue = ways.queue !== undefined;
    this.driver = new PaymentDriver(ways.kind, inject(MerchantRuns), {
      ...ways,
      send: (record, stop) =>
        ways.send(record, stop, record.id === this.tappedId ? undefined : inBackground()),
      ended: (record, giveBack) => {
        ways.ended(record, giveBack);
        this.settled.next(record.id);
      },
    });
    this.open = this.driver.open;

    inject(SessionEvents).signedOut.subscribe(() => {
      this.recovery = undefined;
      this.driver.stop();
    });
    // Without a network only what has a queue comes to its end.
    this.connection.connectionChanged
      .pipe(
        filter((isOnline) => isOnline || this.hasQueue),
        takeUntilDestroyed(),
      )
      .subscribe(() => this.driver.sendAllAgain());
    inject(DestroyRef).onDestroy(() => this.driver.stop());
  }

  /** Goes on with what the till was doing when it was closed. */
  recover(): Promise<void> {
    return (this.recovery ??= this.findOpen().catch((error: unknown) => {
      this.recovery = undefined;
      throw error;
    }));
  }

  /** What becomes of the money isn’t known yet: the sale can’t be changed in the same way again. */
  isLocked(id: string): boolean {
    const payment = this.open().get(id);
    return payment !== undefined && (payment.activity !== 'idle' || isLocked(payment.record));
  }

  /** The cashier has looked at the terminal. */
  answer(id: string, isApproved: boolean): Promise<void> {
    return this.driver.answer(id, isApproved);
  }

  /** The terminal has ended its work without a word. */
  stopWaitingForTerminal(id: string): void {
    this.driver.stopWaiting(id);
  }

  /**
   * Nobody waits for the answer any more. The customer leaves with the goods, and the sale is sent until it is
   * stored; one that a phone has yet to charge is none, and its cart can be paid otherwise.
   */
  stopWaitingForAnswer(id: string): Promise<void> {
    return this.driver.leave(id);
  }

  /** What the terminal had moved too much is back where it was. */
  confirmGivenBack(id: string): Promise<void> {
    return this.driver.confirmGivenBack(id);
  }

  /** Nobody looks at the payment any more. What was sent goes on by itself. */
  async close(id: string): Promise<void> {
    const record = this.open().get(id)?.record;
    if (record && (record.state !== 'sent' || isAttempt(record))) await this.driver.leave(id);
  }

  /** For whoever closes the register, which takes no money afterwards: what has no answer is sent once more. */
  async sendNow(): Promise<void> {
    await this.recover();
    await this.driver.sendNow();
  }

  /**
   * Settles when the payment is stored, or when it takes the cashier or the network to go on. `check` has the last
   * word before any money moves.
   */
  protected async take(
    payment: Omit<Extract<PaymentEvent<Request, Answer>, { type: 'pay' }>, 'type' | 'kind'>,
    check: () => void = () => undefined,
  ): Promise<void> {
    await this.recover();
    const { id, terminal, share } = payment;
    const known = this.open().get(id);
    const isCharged = known !== undefined && paidAmount(known.record) >= share;
    if (terminal === 'softpos' && !isCharged && !(await this.phone.initNearPay()))
      throw new TerminalNotReadyError();
    this.tappedId = id;
    try {
      await this.driver.pay({ ...payment, type: 'pay', kind: this.kind }, check);
    } finally {
      this.tappedId = undefined;
    }
  }

  protected async findOpen(): Promise<void> {
    await pageSettled(this.router);
    await this.driver.recover();
  }
}
