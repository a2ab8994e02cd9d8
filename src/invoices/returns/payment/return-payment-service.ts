import { computed, DestroyRef, inject, Service } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { TranslateService } from '@ngx-translate/core';
import { filter, Subject } from 'rxjs';
import { CommonService } from '../../../core/common-service';
import { inBackground } from '../../../core/http/back-end-request';
import { pageSettled } from '../../../core/page-settled';
import { SessionEvents } from '../../../core/session-events';
import { MerchantRuns } from '../../../offline/merchant-run';
import { OnlineOfflineService } from '../../../offline/online-offline-service';
import { PosRebornApiService } from '../../../offline/pos-reborn-api-service';
import { outcomeOf } from '../../../payment/record/outcome-of';
import { type Outcome, PaymentDriver } from '../../../payment/record/payment-driver';
import { isLocked, paidAmount, type PaymentRecord } from '../../../payment/record/payment-record';
import type { OpenMatter } from '../../../payment/sale-payment-service';
import { NearPayService } from '../../../payment/terminal/near-pay-service';
import { ReceiptPrinter } from '../../../receipts/receipt-printer';
import { RegisterService } from '../../../registers/register-service';
import { TerminalNotReadyError } from '../../debit/debit-payment-service';
import type { LegacyPosInvoice } from '../../legacy-pos-invoice';
import { CardRefundService, type RefundedSale } from './card-refund-service';
import type { ReturnRequest } from './return-request';

/** A return with what has to be known of it after a restart. */
export interface PaidReturn extends ReturnRequest {
  readonly total: number;
  readonly refundedSale: RefundedSale;
}

export interface ReturnAnswer {
  readonly number: string;
  /** for its receipt; the newer back end's returns have none */
  readonly invoice?: LegacyPosInvoice;
}

export type ReturnRecord = PaymentRecord<PaidReturn, ReturnAnswer>;

/** Pays back what customers had paid, and brings the goods to the books: each return once. */
@Service()
export class ReturnPaymentService {
  private readonly router = inject(Router);
  private readonly registers = inject(RegisterService);
  private readonly newerBackEnd = inject(PosRebornApiService);
  private readonly nearPay = inject(NearPayService);
  private readonly cards = inject(CardRefundService);
  private readonly receipts = inject(ReceiptPrinter);
  private readonly common = inject(CommonService);
  private readonly translate = inject(TranslateService);

  private readonly driver = new PaymentDriver<PaidReturn, ReturnAnswer>('return', inject(MerchantRuns), {
    charge: ({ request }, halalas) => this.cards.refund(halalas, request.refundedSale),
    send: (record, stop) => this.send(record, stop),
    removeCart: () => undefined,
    queue: () => Promise.reject(new Error('Only sales have a queue.')),
    changed: () => undefined,
    ended: (record) => this.finish(record),
  });
  /** The sale whose cashier waits at the moment. */
  private tappedId: string | undefined;
  private recovery: Promise<void> | undefined;

  /** Returns that aren’t settled yet, by the id of their sale. */
  readonly open = this.driver.open;
  /** Ids of sales whose return is. */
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
    return (this.recovery ??= this.findOpenReturns());
  }

  /** What becomes of the goods isn’t known yet: nothing else of that sale can come back. */
  isLocked(saleId: string): boolean {
    const payment = this.open().get(saleId);
    return payment !== undefined && (payment.activity !== 'idle' || isLocked(payment.record));
  }

  /** Settles when the return is stored, or when it takes the cashier or the network to go on. */
  async pay(saleId: string, request: PaidReturn, cardShare: number): Promise<void> {
    await this.recover();
    if (cardShare > 0 && !(await this.nearPay.initNearPay())) throw new TerminalNotReadyError();
    const card =
      cardShare > 0 ? ({ terminal: 'softpos', share: Math.round(cardShare * 100) } as const) : { share: 0 };
    this.tappedId = saleId;
    try {
      await this.driver.pay({ type: 'pay', kind: 'return', id: saleId, request, ...card }, () => undefined);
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

  /** The customer has brought back what the terminal had paid too much. */
  confirmTakenBack(saleId: string): Promise<void> {
    return this.driver.confirmGivenBack(saleId);
  }

  /** Nobody looks at the return any more. What was sent goes on by itself. */
  async close(saleId: string): Promise<void> {
    const payment = this.open().get(saleId);
    if (payment && payment.record.state !== 'sent') await this.driver.leave(saleId);
  }

  private async findOpenReturns(): Promise<void> {
    try {
      await pageSettled(this.router);
      await this.driver.recover(() => false);
    } catch (error) {
      this.recovery = undefined;
      throw error;
    }
  }

  private send({ id, request }: ReturnRecord, stop: AbortSignal): Promise<Outcome<ReturnAnswer> | undefined> {
    const context = id === this.tappedId ? undefined : inBackground();
    return request.toNewerBackEnd
      ? outcomeOf(this.newerBackEnd.return(request.body, context), readAnswer, stop)
      : outcomeOf(
          this.registers.returnOrder(request.registerId, request.body, context),
          readLegacyAnswer,
          stop,
        );
  }

  private finish({ id, answer }: ReturnRecord): void {
    if (answer) {
      void this.common.returnMessage(this.translate.instant('Invoice Returned Successfully') as string);
      this.common.logEvent('return', { action: 'actual_returned' });
      if (answer.invoice) this.receipts.print(answer.invoice);
    }
    this.settled.next(id);
  }
}

/** Only an answer with an invoice number is one of the back end’s. */
function readAnswer(answer: unknown): ReturnAnswer | undefined {
  const { data } = (answer ?? {}) as { readonly data?: { readonly invoiceNumber?: number | string } };
  return data?.invoiceNumber ? { number: String(data.invoiceNumber) } : undefined;
}

function readLegacyAnswer(invoice: LegacyPosInvoice | null): ReturnAnswer | undefined {
  return invoice?.invoiceNumber ? { number: String(invoice.invoiceNumber), invoice } : undefined;
}

function matterOf(record: ReturnRecord): OpenMatter | undefined {
  const asked = record.charges.find(({ state }) => state === 'asked');
  if (asked) return { type: 'asked', amount: asked.amount };
  const tooMuch = paidAmount(record) - record.share;
  return record.state === 'stored' && tooMuch > 0 ? { type: 'giveBack', amount: tooMuch } : undefined;
}
