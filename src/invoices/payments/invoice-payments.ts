import type { HttpContext } from '@angular/common/http';
import { computed, DestroyRef, inject, type Signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { filter, Subject } from 'rxjs';
import { inBackground } from '../../core/http/back-end-request';
import { pageSettled } from '../../core/timing/page-settled';
import { SessionEvents } from '../../core/session/session-events';
import type { ConfigRow } from '../../offline/database/database-schema';
import { MerchantRuns } from '../../offline/merchant-run';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import { type OpenPayment, type Outcome, PaymentDriver } from '../../payment/record/payment-driver';
import {
  type ChargePart,
  isLocked,
  matterOf,
  type OpenMatter,
  paidAmount,
  type PaymentRecord,
} from '../../payment/record/payment-record';
import { NearPayService } from '../../payment/terminal/near-pay-service';

/** What a received debt does otherwise than a return. */
export interface InvoicePaymentKind<Request, Answer> {
  readonly kind: 'debit' | 'return';
  /** What the terminal has moved for a refused request counts for the next one, or is given back first. */
  readonly keepsCharges: boolean;
  /** What the terminal moves at once, where that isn't all. */
  nextCharge?(record: PaymentRecord<Request, Answer>, missing: number): ChargePart;
  /** Whether the terminal moved the money; nothing when it didn’t say. */
  charge(request: Request, part: ChargePart): Promise<boolean | undefined>;
  /** The back end’s answer; nothing when it isn’t known whether the request was stored. */
  send(request: Request, stop: AbortSignal, context?: HttpContext): Promise<Outcome<Answer> | undefined>;
  /** What the device remembers of it; without an answer it wasn't stored. */
  notes(record: PaymentRecord<Request, Answer>): readonly ConfigRow[];
  /** The cashier is told, and whatever else follows. */
  stored(answer: Answer | undefined): void;
}

/** The card terminal can’t be started: no money was moved. */
export class TerminalNotReadyError extends Error {
  override readonly name = 'TerminalNotReadyError';
}

/** Moves money for earlier sales, each amount once: what customers still owe, or what they get back. */
export class InvoicePayments<Request, Answer> {
  private readonly router = inject(Router);
  private readonly nearPay = inject(NearPayService);
  private readonly driver: PaymentDriver<Request, Answer>;
  /** The sale whose cashier waits at the moment. */
  private tappedId: string | undefined;
  private recovery: Promise<void> | undefined;

  readonly kind: 'debit' | 'return';
  /** Payments that aren’t settled yet, by the id of their sale. */
  readonly open: Signal<ReadonlyMap<string, OpenPayment<Request, Answer>>>;
  /** Ids of sales whose payment is. */
  readonly settled = new Subject<string>();

  /** What waits for the cashier, by the id of the sale. */
  readonly matters: Signal<ReadonlyMap<string, OpenMatter>>;

  constructor(differences: InvoicePaymentKind<Request, Answer>) {
    const { kind, keepsCharges } = differences;
    this.kind = kind;
    this.driver = new PaymentDriver(kind, inject(MerchantRuns), {
      nextCharge: (record, missing) => differences.nextCharge?.(record, missing) ?? { amount: missing },
      charge: async ({ request, charges }, amount) => {
        const part = { amount, purchase: charges.at(-1)?.purchase };
        const isApproved = await differences.charge(request, part);
        return isApproved === undefined ? undefined : { isApproved };
      },
      send: ({ id, request }, stop) =>
        differences.send(request, stop, id === this.tappedId ? undefined : inBackground()),
      removeCart: () => undefined,
      queue: () => Promise.reject(new Error('Only sales have a queue.')),
      notes: (record) => differences.notes(record),
      changed: () => undefined,
      ended: ({ id, answer }) => {
        differences.stored(answer);
        this.settled.next(id);
      },
    });
    this.open = this.driver.open;
    this.matters = computed(() => {
      const idle = [...this.open()].filter(([, { activity }]) => activity === 'idle');
      return new Map(
        idle.flatMap(([id, { record }]) => {
          const matter = matterOf(record, record.state === 'refused' && !keepsCharges);
          return matter ? [[id, matter]] : [];
        }),
      );
    });

    inject(SessionEvents).signedOut.subscribe(() => {
      this.recovery = undefined;
      this.driver.stop();
    });
    inject(OnlineOfflineService)
      .connectionChanged.pipe(filter(Boolean), takeUntilDestroyed())
      .subscribe(() => this.driver.sendAllAgain());
    inject(DestroyRef).onDestroy(() => this.driver.stop());
  }

  /** Goes on with what the till was doing when it was closed. */
  recover(): Promise<void> {
    return (this.recovery ??= this.findOpenPayments());
  }

  /** What becomes of the money isn’t known yet: the sale can’t be changed in the same way again. */
  isLocked(saleId: string): boolean {
    const payment = this.open().get(saleId);
    return payment !== undefined && (payment.activity !== 'idle' || isLocked(payment.record));
  }

  /**
   * Settles when the payment is stored, or when it takes the cashier or the network to go on. The terminal
   * moves `cardShare`, in riyals.
   */
  async pay(saleId: string, request: Request, cardShare: number): Promise<void> {
    await this.recover();
    const terminal = cardShare > 0 ? 'softpos' : undefined;
    const share = Math.round(cardShare * 100);
    const known = this.open().get(saleId);
    const isCharged = known !== undefined && paidAmount(known.record) >= share;
    if (share > 0 && !isCharged && !(await this.nearPay.initNearPay())) throw new TerminalNotReadyError();
    this.tappedId = saleId;
    try {
      await this.driver.pay(
        { type: 'pay', kind: this.kind, id: saleId, request, terminal, share },
        () => undefined,
      );
    } finally {
      this.tappedId = undefined;
    }
  }

  /** The cashier has looked at the terminal. */
  answer(saleId: string, isApproved: boolean): Promise<void> {
    return this.driver.answer(saleId, isApproved);
  }

  /** The terminal has ended its work without a word. */
  stopWaitingForTerminal(saleId: string): void {
    this.driver.stopWaiting(saleId);
  }

  /** What the terminal had moved too much is back where it was. */
  confirmGivenBack(saleId: string): Promise<void> {
    return this.driver.confirmGivenBack(saleId);
  }

  /** Nobody looks at the payment any more. What was sent goes on by itself. */
  async close(saleId: string): Promise<void> {
    const payment = this.open().get(saleId);
    if (payment && payment.record.state !== 'sent') await this.driver.leave(saleId);
  }

  /** For whoever closes the register, which takes no money afterwards: what has no answer is sent once more. */
  async sendNow(): Promise<void> {
    await this.recover();
    await this.driver.sendNow();
  }

  private async findOpenPayments(): Promise<void> {
    try {
      await pageSettled(this.router);
      await this.driver.recover(() => false);
    } catch (error) {
      this.recovery = undefined;
      throw error;
    }
  }
}
