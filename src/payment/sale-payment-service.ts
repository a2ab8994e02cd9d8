import type { HttpContext } from '@angular/common/http';
import { computed, inject, Service } from '@angular/core';
import { filter } from 'rxjs';
import { MessageService } from '../core/messages/message-service';
import { SessionEvents } from '../core/session/session-events';
import { formatAmount } from '../core/money/money-helpers';
import { injectText } from '../core/text/inject-text';
import type { ConfigRow } from '../offline/database/database-schema';
import { LocalDatabase } from '../offline/database/local-database';
import { OfflineSalesService } from './offline/offline-sales-service';
import { paperNote } from '../receipts/paper-notes';
import { ReceiptPrinter } from '../receipts/receipt-printer';
import { RegisterService } from '../registers/register-service';
import { KeptCart } from '../sale/cart/kept-cart';
import { SaleCartService } from '../sale/cart/sale-cart-service';
import { Payments } from './payments';
import { purchaseNotes } from './record/card-purchases';
import type { Outcome } from './record/payment-driver';
import { isLocked, missingAmount, paidAmount, type Terminal } from './record/payment-record';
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
export class SalePaymentService extends Payments<SaleRequest, SaleAnswer> {
  private readonly cart = inject(SaleCartService);
  private readonly keptCart = inject(KeptCart);
  private readonly registers = inject(RegisterService);
  private readonly offlineSales = inject(OfflineSalesService);
  private readonly nearPay = inject(NearPayService);
  private readonly surepay = inject(SurepayService);
  private readonly receipts = inject(ReceiptPrinter);
  private readonly messages = inject(MessageService);
  private readonly text = injectText();
  /** Whoever signs in later hasn't seen a restart. */
  private startedAt = Date.now();

  /** Money was taken for the cart, or may have been: it is paid before anything else becomes of it. */
  readonly isCartCharged = computed(() => {
    const record = this.open().get(this.cart.saleId())?.record;
    return this.cart.isLocked() || (record !== undefined && paidAmount(record) > 0);
  });

  constructor() {
    super({
      kind: 'sale',
      charge: ({ terminal, request }, { amount }) =>
        terminal === 'surepay'
          ? this.surepay.charge(amount / 100)
          : this.nearPay.purchaseVelmoPay(amount / 100, request.id),
      send: (record, stop, context) => this.send(record, stop, context),
      isLeft: ({ id }) => !this.cart.holds(id),
      isOver: ({ id }) => this.cart.saleId() !== id || this.cart.isEmpty(),
      removeCart: ({ id }) => this.cart.removeSold(id),
      queue: (record) => this.offlineSales.takeOver(record, notesOf),
      notes: notesOf,
      changed: (id) => this.lockWhilePaid(id),
      ended: (record, giveBack) => this.finish(record, giveBack),
    });
    inject(SessionEvents).signedOut.subscribe(() => (this.startedAt = -Infinity));
  }

  /** Charges the cart. Settles when the sale is stored, or when it takes the cashier to go on. */
  async pay(
    request: SaleRequest,
    card: { readonly terminal?: Terminal; readonly share: number },
  ): Promise<void> {
    await Promise.all([this.recover(), this.keptCart.whenWritten()]);
    const problem = this.connection.isOnline ? undefined : await this.offlineSales.findProblem(request);
    if (problem !== undefined) {
      await this.messages.error(problem);
      return;
    }
    const { cartId } = request;
    const isSame = ({ id }: SaleRequest) => id === request.id;
    await this.take({ id: cartId, request, isSame, ...card }, () => {
      if (!this.cart.holds(cartId)) throw new CartNotKeptError();
    });
  }

  /** For whoever leaves the register, and their customers: sales without an answer go into the queue. */
  async leaveAll(): Promise<void> {
    for (const id of [...this.open().keys()]) {
      await this.stopWaitingForAnswer(id).catch((error: unknown) => {
        console.error('A sale can’t be left; the next start of the till goes on with it.', error);
      });
    }
  }

  /** Without its money a refused sale is over, and its cart with it. */
  override async confirmGivenBack(id: string): Promise<void> {
    await super.confirmGivenBack(id);
    this.cart.removeSold(id);
    this.settled.next(id);
  }

  protected override findOpen(): Promise<void> {
    const known = this.findOpenSales();
    this.cart.waitFor(known);
    return known;
  }

  /** Until it is known what was open the cart stays as it is. */
  private async findOpenSales(): Promise<void> {
    await this.cart.recovered;
    const saleId = this.cart.saleId();
    this.cart.lock(saleId);
    try {
      await super.findOpen();
      await this.emptySoldCart();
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
    const isReturn = last.cartId === undefined;
    // Whoever has begun the next cart has seen the sale: the message would seem to be about the goods in there.
    const mayBeUnseen = isReturn || (this.open().size === 0 && this.cart.isEmpty());
    if (!isSold && !(mayBeUnseen && age > 0 && age < UNSEEN_MS)) return;
    const sentences = [
      isReturn
        ? this.text('Return {{number}} was completed before the restart', last)
        : this.text('Sale {{number}} was completed before the restart', last),
      ...this.changeText(last.change),
      ...(isSold ? [this.text('The cart still held the products of this sale, so it was emptied.')] : []),
    ];
    void this.messages.normal(sentences.join('\n'), true, UNSEEN_MESSAGE_MS, true);
  }

  /** Without a network the device stores the sale itself. A phone’s terminal needs one, so its sales wait. */
  private async send(
    record: SaleRecord,
    stop: AbortSignal,
    context?: HttpContext,
  ): Promise<Outcome<SaleAnswer> | undefined> {
    const endsHere = () =>
      !this.connection.isOnline && !record.isLeft && missingAmount(record) === 0 && this.offlineSales.isReady;
    if (endsHere()) return { type: 'left' };

    const lost = new AbortController();
    const watch = this.connection.connectionChanged
      .pipe(filter((isOnline) => !isOnline))
      .subscribe(() => lost.abort());
    const ended = AbortSignal.any([stop, lost.signal]);
    const outcome = await sendSale(this.registers, record.request, ended, context);
    watch.unsubscribe();
    if (outcome?.type === 'refused' && !outcome.isRegisterClosed) this.cart.noteRefusal(record.id, outcome);
    return outcome ?? (endsHere() ? { type: 'left' } : undefined);
  }

  /** Nothing changes a cart while it is being paid for, or while it may be sold. */
  private lockWhilePaid(id: string): void {
    if (id !== this.cart.saleId()) return;
    if (this.isLocked(id)) this.cart.lockEverywhere(id);
    else this.cart.unlock(id);
  }

  private finish({ state, answer, request }: SaleRecord, giveBack: number): void {
    if (!answer) return;
    if (state === 'stored') void this.offlineSales.followOnlineSale(request, answer);
    void this.tellCompleted(answer, request.change, giveBack);
    this.receipts.print(answer.invoice, request.tickets ?? []);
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
    if (giveBack > 0)
      due.push(
        this.text('Give {{amount}} SAR back to the customer', { amount: formatAmount(giveBack / 100) }),
      );
    const message = [isUsual ? text : `${text}: ${status}`, ...due].join('\n');
    await this.messages.success(message, due.length > 0 ? MONEY_MESSAGE_MS : undefined, true);
  }

  private changeText(change: number): string[] {
    return change > 0 ? [this.text('Change: {{amount}} SAR', { amount: formatAmount(change) })] : [];
  }
}
