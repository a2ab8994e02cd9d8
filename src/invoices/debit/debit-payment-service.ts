import { computed, DestroyRef, inject, Service } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { TranslateService } from '@ngx-translate/core';
import { filter, Subject } from 'rxjs';
import { InvoiceHttpService } from '../invoice-http-service';
import { CommonService } from '../../core/common-service';
import { inBackground } from '../../core/http/back-end-request';
import { pageSettled } from '../../core/page-settled';
import { SessionEvents } from '../../core/session-events';
import { MerchantRuns } from '../../offline/merchant-run';
import { OnlineOfflineService } from '../../offline/online-offline-service';
import { outcomeOf } from '../../payment/record/outcome-of';
import { PaymentDriver } from '../../payment/record/payment-driver';
import { paidAmount, type PaymentRecord } from '../../payment/record/payment-record';
import type { OpenMatter } from '../../payment/sale-payment-service';
import { NearPayService } from '../../payment/terminal/near-pay-service';
import type { DebitRequest } from './debit-request';

/** Only that there was one counts. */
type DebitAnswer = Readonly<Record<string, never>>;

/** The card terminal can’t be started: nothing was charged. */
export class TerminalNotReadyError extends Error {
  override readonly name = 'TerminalNotReadyError';
}

/** Takes what customers owe for earlier sales, each amount once. */
@Service()
export class DebitPaymentService {
  private readonly router = inject(Router);
  private readonly invoices = inject(InvoiceHttpService);
  private readonly nearPay = inject(NearPayService);
  private readonly common = inject(CommonService);
  private readonly translate = inject(TranslateService);

  private readonly driver = new PaymentDriver<DebitRequest, DebitAnswer>('debit', inject(MerchantRuns), {
    charge: ({ request }, halalas) => this.nearPay.purchaseVelmoPay(halalas / 100, request.reference),
    send: ({ id, request }, stop) => {
      const context = id === this.tappedId ? undefined : inBackground();
      const answer = this.invoices.receiveDebit(request.body, request.toNewerBackEnd, context);
      return outcomeOf(answer, readAnswer, stop);
    },
    removeCart: () => undefined,
    queue: () => Promise.reject(new Error('Only sales have a queue.')),
    changed: () => undefined,
    ended: ({ id }) => this.finish(id),
  });
  /** The sale whose cashier waits at the moment. */
  private tappedId: string | undefined;
  private recovery: Promise<void> | undefined;

  /** Payments that aren’t settled yet, by the id of their sale. */
  readonly open = this.driver.open;
  /** Ids of sales whose payment is. */
  readonly settled = new Subject<string>();

  /** What waits for the cashier, by the id of the sale. */
  readonly matters = computed(() => {
    const matters = new Map<string, OpenMatter>();
    for (const [id, { record, activity }] of this.open()) {
      const matter = activity === 'idle' ? matterOf(record) : undefined;
      if (matter) matters.set(id, matter);
    }
    return matters;
  });

  constructor() {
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

  isOpen(saleId: number): boolean {
    return this.open().has(String(saleId));
  }

  /** Settles when the payment is stored, or when it takes the cashier or the network to go on. */
  async pay(saleId: string, request: DebitRequest, amount: number, isByCard: boolean): Promise<void> {
    await this.recover();
    if (isByCard && !(await this.nearPay.initNearPay())) throw new TerminalNotReadyError();
    const card = isByCard
      ? ({ terminal: 'softpos', share: Math.round(amount * 100) } as const)
      : { share: 0 };
    this.tappedId = saleId;
    try {
      await this.driver.pay({ type: 'pay', kind: 'debit', id: saleId, request, ...card }, () => undefined);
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

  confirmGivenBack(saleId: string): Promise<void> {
    return this.driver.confirmGivenBack(saleId);
  }

  /** Nobody looks at the payment any more. What was sent goes on by itself. */
  async close(saleId: string): Promise<void> {
    const payment = this.open().get(saleId);
    if (payment && payment.record.state !== 'sent') await this.driver.leave(saleId);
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

  private finish(saleId: string): void {
    void this.common.normalMessage(this.translate.instant('Debit received successfully') as string);
    this.settled.next(saleId);
  }
}

/** A proxy may answer as well, but not with JSON. */
function readAnswer(answer: unknown): DebitAnswer | undefined {
  return typeof answer === 'object' && answer !== null ? {} : undefined;
}

function matterOf(record: PaymentRecord): OpenMatter | undefined {
  const asked = record.charges.find(({ state }) => state === 'asked');
  if (asked) return { type: 'asked', amount: asked.amount };
  const paid = paidAmount(record);
  return record.state === 'refused' && paid > 0 ? { type: 'giveBack', amount: paid } : undefined;
}
