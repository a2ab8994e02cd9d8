import { computed, DestroyRef, inject, Service } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { filter, Subject } from 'rxjs';
import { CommonService } from '../core/common-service';
import { formatAmount } from '../core/money/money-helpers';
import { pageSettled } from '../core/timing/page-settled';
import { SessionEvents } from '../core/session/session-events';
import { injectText } from '../core/text/inject-text';
import type { ConfigRow } from '../offline/database/database-schema';
import { LocalDatabase } from '../offline/database/local-database';
import { MerchantRuns } from '../offline/merchant-run';
import { OnlineOfflineService } from '../core/connection/online-offline-service';
import { OfflineSalesService } from './offline/offline-sales-service';
import { paperNote } from '../receipts/paper-notes';
import { ReceiptPrinter } from '../receipts/receipt-printer';
import { RegisterService } from '../registers/register-service';
import { SaleCartService } from '../sale/cart/sale-cart-service';
import { type Outcome, PaymentDriver } from './record/payment-driver';
import { purchaseNotes } from './record/card-purchases';
import { isAttempt, isLocked, missingAmount, paidAmount, type Terminal } from './record/payment-record';
import { readSoldCarts, soldCartNote } from './record/sold-carts';
import type { SaleAnswer, SaleRecord, SaleRequest } from './request/sale-request';
import { sendSale } from './request/send-sale';
import { NearPayService } from './terminal/near-pay-service';
import { SurepayService } from './terminal/surepay-service';

/** How long a message about money that changes hands is there. */
const MONEY_MESSAGE_MS = 5_000;
/** After a restart this late nobody wonders about the last sale any more. */
const UNSEEN_MS = 600_000;
const UNSEEN_MESSAGE_MS = 10_000;

/** What only the cashier can settle. Amounts in halalas. */
export interface OpenMatter {
  /** "asked": what the terminal did isn’t known. "giveBack": it took more than the sale costs. */
  readonly type: 'asked' | 'giveBack';
  readonly amount: number;
}

/** The cart was sold or changed in another window, or the device has no room to remember it. */
export class CartNotKeptError extends Error {
  override readonly name = 'CartNotKeptError';
}

/**
 * Nobody may sell the same cart again, even where the stored cart is older than its sale; its papers come out; and
 * what a card paid can go back to it.
 */
function notesOf(record: SaleRecord): readonly ConfigRow[] {
  const { answer, request } = record;
  if (!answer) return [];
  return [
    soldCartNote(record),
    paperNote(answer.invoice, request.tickets ?? []),
    ...purchaseNotes(record, answer.number, request.id),
  ];
}

/** Takes the money for sales, each once, and brings them to the back end. */
@Service()
export class SalePaymentService {
  private readonly router = inject(Router);
  private readonly cart = inject(SaleCartService);
  private readonly registers = inject(RegisterService);
  private readonly connection = inject(OnlineOfflineService);
  private readonly offlineSales = inject(OfflineSalesService);
  private readonly nearPay = inject(NearPayService);
  private readonly surepay = inject(SurepayService);
  private readonly receipts = inject(ReceiptPrinter);
  private readonly common = inject(CommonService);
  private readonly text = injectText();

  private readonly driver = new PaymentDriver<SaleRequest, SaleAnswer>('sale', inject(MerchantRuns), {
    charge: (record, halalas) =>
      record.terminal === 'surepay'
        ? this.surepay.charge(halalas / 100)
        : this.nearPay.purchaseVelmoPay(halalas / 100, record.request.id),
    send: (record, stop) => this.send(record, stop),
    removeCart: ({ id }) => this.cart.removeSold(id),
    queue: (record) => this.offlineSales.takeOver(record, notesOf),
    notes: notesOf,
    changed: (id) => this.lockWhilePaid(id),
    ended: (record, giveBack) => this.finish(record, giveBack),
  });
  /** The sale that a cashier waits for at the moment. */
  private tappedId: string | undefined;
  private recovery: Promise<void> | undefined;
  private readonly startedAt = Date.now();

  /** Sales whose payment isn’t settled yet, by their id. */
  readonly open = this.driver.open;
  /** Ids of the sales that are. */
  readonly settled = new Subject<string>();

  /** What waits for the cashier, by the id of the sale. */
  readonly matters = computed(() => {
    const matters = new Map<string, OpenMatter>();
    for (const [id, { record, activity }] of this.open()) {
      const matter = activity === 'idle' ? this.matterOf(record) : undefined;
      if (matter) matters.set(id, matter);
    }
    return matters;
  });

  /** Money was taken for the cart, or may have been: it is paid before anything else becomes of it. */
  readonly isCartCharged = computed(() => {
    const record = this.open().get(this.cart.saleId())?.record;
    return this.cart.isLocked() || (record !== undefined && paidAmount(record) > 0);
  });

  constructor() {
    inject(SessionEvents).signedOut.subscribe(() => {
      this.recovery = undefined;
      this.driver.stop();
    });
    this.connection.connectionChanged.pipe(takeUntilDestroyed()).subscribe(() => this.driver.sendAllAgain());
    inject(DestroyRef).onDestroy(() => this.driver.stop());
  }

  /** Goes on with what the till was doing when it was closed. Until that is known the cart stays as it is. */
  recover(): Promise<void> {
    if (!this.recovery) {
      this.recovery = this.findOpenSales();
      this.cart.waitFor(this.recovery);
    }
    return this.recovery;
  }

  /** Charges the cart. Settles when the sale is stored, or when it takes the cashier to go on. */
  async pay(
    request: SaleRequest,
    card: { readonly terminal?: Terminal; readonly share: number },
  ): Promise<void> {
    await this.recover();
    const problem = this.connection.isOnline ? undefined : await this.offlineSales.findProblem(request);
    if (problem !== undefined) {
      await this.common.errorMessage(problem);
      return;
    }
    if (card.terminal === 'softpos' && !(await this.nearPay.initNearPay())) {
      await this.common.errorMessage(this.text('The card terminal is not ready. Nothing was charged.'));
      return;
    }
    const { cartId } = request;
    const isSame = ({ id }: SaleRequest) => id === request.id;
    this.tappedId = cartId;
    try {
      await this.driver.pay({ type: 'pay', kind: 'sale', id: cartId, request, isSame, ...card }, () => {
        if (!this.cart.holds(cartId)) throw new CartNotKeptError();
      });
    } finally {
      this.tappedId = undefined;
    }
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

  /** Closes the page of a sale that nobody waits for. */
  async close(id: string): Promise<void> {
    const record = this.open().get(id)?.record;
    // What was sent goes on by itself; the cart waits for its outcome.
    if (record && (record.state !== 'sent' || isAttempt(record))) await this.driver.leave(id);
  }

  /** For whoever leaves the register, and their customers: sales without an answer go into the queue. */
  async leaveAll(): Promise<void> {
    for (const id of [...this.open().keys()]) {
      await this.driver.leave(id).catch((error: unknown) => {
        console.error('A sale can’t be left; the next start of the till goes on with it.', error);
      });
    }
  }

  /** Without its money a refused sale is over, and its cart with it. */
  async confirmGivenBack(id: string): Promise<void> {
    await this.driver.confirmGivenBack(id);
    this.cart.removeSold(id);
  }

  private async findOpenSales(): Promise<void> {
    const saleId = this.cart.saleId();
    this.cart.lock(saleId);
    try {
      await pageSettled(this.router);
      await this.driver.recover(({ id }) => !this.cart.holds(id));
      await this.emptySoldCart();
    } catch (error) {
      this.recovery = undefined;
      throw error;
    } finally {
      const own = this.open().get(saleId)?.record;
      if (!own || !isLocked(own)) this.cart.unlock(saleId);
    }
  }

  /** The last run of the till may have ended before the browser forgot the cart, or the cashier saw that it was sold. */
  private async emptySoldCart(): Promise<void> {
    const sold = await readSoldCarts(await LocalDatabase.getDB());
    const last = sold.at(-1);
    if (!last) return;
    const id = this.cart.saleId();
    const isSold = sold.some(({ cartId }) => cartId === id);
    if (isSold) this.cart.removeSold(id);

    const age = this.startedAt - last.soldAt;
    const isUnseen = this.open().size === 0 && age > 0 && age < UNSEEN_MS;
    if (!isSold && !isUnseen) return;
    const sentences = [
      this.text('Sale {{number}} was completed before the restart', last),
      ...this.changeText(last.change),
      ...(isSold ? [this.text('The cart still held goods that are sold, and is empty now')] : []),
    ];
    void this.common.normalMessage(sentences.join('\n'), true, UNSEEN_MESSAGE_MS, true);
  }

  /** Without a network the device stores the sale itself. A phone’s terminal needs one, so its sales wait. */
  private async send(record: SaleRecord, stop: AbortSignal): Promise<Outcome<SaleAnswer> | undefined> {
    const endsHere = () =>
      !this.connection.isOnline && !record.isLeft && missingAmount(record) === 0 && this.offlineSales.isReady;
    if (endsHere()) return { type: 'left' };

    const lost = new AbortController();
    const watch = this.connection.connectionChanged
      .pipe(filter((isOnline) => !isOnline))
      .subscribe(() => lost.abort());
    const isAwaited = record.id === this.tappedId;
    const options = { stop: AbortSignal.any([stop, lost.signal]), isAwaited };
    const outcome = await sendSale(this.registers, record.request, options);
    watch.unsubscribe();
    if (outcome?.type === 'refused' && !outcome.isRegisterClosed) this.cart.noteRefusal(record.id, outcome);
    return outcome ?? (endsHere() ? { type: 'left' } : undefined);
  }

  private matterOf(record: SaleRecord): OpenMatter | undefined {
    const asked = record.charges.find(({ state }) => state === 'asked');
    if (asked) return { type: 'asked', amount: asked.amount };

    const paid = paidAmount(record);
    if (record.state === 'stored') {
      return paid > record.share ? { type: 'giveBack', amount: paid - record.share } : undefined;
    }
    // Nothing is left to sell for what the terminal took.
    const hasCart = this.cart.saleId() === record.id && !this.cart.isEmpty();
    return record.state !== 'sent' && paid > 0 && !hasCart ? { type: 'giveBack', amount: paid } : undefined;
  }

  /** Nothing changes a cart while it is being paid for, or while it may be sold. */
  private lockWhilePaid(id: string): void {
    if (id !== this.cart.saleId()) return;
    const payment = this.open().get(id);
    if (payment && (payment.activity !== 'idle' || isLocked(payment.record))) this.cart.lock(id);
    else this.cart.unlock(id);
  }

  private finish(record: SaleRecord, giveBack: number): void {
    const { answer, request } = record;
    if (answer) {
      if (record.state === 'stored') void this.offlineSales.followOnlineSale(request, answer);
      void this.tellCompleted(answer, request.change, giveBack);
      this.receipts.print(answer.invoice, request.tickets ?? []);
    }
    this.settled.next(record.id);
  }

  /** Whatever the customer still gets stands nowhere else by now. */
  private async tellCompleted(
    { number, status }: SaleAnswer,
    change: number,
    giveBack: number,
  ): Promise<void> {
    const isUsual = !status || status === 'Completed' || status === 'Pending';
    const text = `${this.text('The sales has been completed')} ${number}`;
    const due = this.changeText(change);
    if (giveBack > 0) due.push(this.text('Give back {{amount}}', { amount: formatAmount(giveBack / 100) }));
    const message = [isUsual ? text : `${text}: ${status}`, ...due].join('\n');
    await this.common.successMessage(message, due.length > 0 ? MONEY_MESSAGE_MS : undefined, true);
  }

  private changeText(change: number): string[] {
    return change > 0 ? [this.text('Change: {{amount}}', { amount: formatAmount(change) })] : [];
  }
}
