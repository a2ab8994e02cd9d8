import type { HttpContext } from '@angular/common/http';
import { computed, DestroyRef, inject, Service } from '@angular/core';
import { filter } from 'rxjs';
import { MessageService } from '../core/messages/message-service';
import { formatAmount } from '../core/money/money-helpers';
import { SessionEvents } from '../core/session/session-events';
import { LocalKey } from '../core/storage/storage-keys';
import { StorageService } from '../core/storage/storage-service';
import { injectText } from '../core/text/inject-text';
import type { ConfigRow } from '../offline/database/database-schema';
import { LocalDatabase } from '../offline/database/local-database';
import { createPrintNote } from '../receipts/print-notes';
import { ReceiptPrinter } from '../receipts/receipt-printer';
import { RegisterService } from '../registers/register-service';
import { CartStorage } from '../sale/cart/cart-storage';
import { SaleCartService } from '../sale/cart/sale-cart-service';
import { OfflineSalesService } from './offline/offline-sales-service';
import { Payments } from './payments';
import { purchaseNotes } from './record/card-purchases';
import type { Outcome } from './record/payment-driver';
import {
  excessAmount,
  isLocked,
  missingAmount,
  paidAmount,
  type TerminalShare,
} from './record/payment-record';
import { rowOf } from './record/payment-record-store';
import { readSoldCarts, soldCartNote } from './record/sold-carts';
import type { SaleAnswer, SaleRecord, SaleRequest } from './request/sale-request';
import { sendSale } from './request/send-sale';
import { ShortageService } from './request/shortage-service';
import { NearPayService } from './terminal/near-pay-service';
import { SurepayService } from './terminal/surepay-service';

/**
 * If the app restarts right after a sale, the cashier may not have seen that the sale was completed. So the app shows a
 * message about the sale after the restart, unless the sale is more than 10 minutes old.
 */
const LAST_SALE_MAX_AGE_MS = 600_000;
/** The name of a lock that each tab holds as long as the tab is open. */
const TAB_LOCK = 'open tab';
/** After a restart, the message about the last sale stays open this long, so that the cashier notices it. */
const UNSEEN_MESSAGE_MS = 10_000;

/** Thrown if the customer can't pay for this cart any more, because it was paid for or changed in another tab. */
export class CartNotKeptError extends Error {
  override readonly name = 'CartNotKeptError';
}

/**
 * Returns what the device stores about a completed sale: the ID of its cart, so that the customer can't be charged
 * twice for the same cart; the receipt and the kitchen tickets, until they are printed; the card payment, so that it
 * can be refunded; and a reminder if the customer still gets money back.
 */
function notesOf(record: SaleRecord): readonly ConfigRow[] {
  const { answer, request } = record;
  if (!answer) return [];
  const reminder = excessReminder(record);
  return [
    soldCartNote(record),
    createPrintNote(answer.invoice, request.tickets ?? []),
    ...purchaseNotes(record, answer.number, request.id),
    ...(reminder ? [rowOf(reminder)] : []),
  ];
}

/**
 * Returns the record that reminds the cashier to give money back, if the card was charged too much for a sale that goes
 * into the offline queue. Otherwise, returns `undefined`: online, the payment page asks the cashier before the sale ends.
 */
function excessReminder(record: SaleRecord): SaleRecord | undefined {
  const amount = excessAmount(record);
  if (record.state !== 'sent' || amount === 0) return undefined;
  return { ...record, id: `${record.id}/excess`, state: 'ended', charges: [{ amount, state: 'approved' }] };
}

/**
 * Charges customers and sends their sales to the back end. Makes sure that no customer is charged twice for a sale, and
 * that no sale is stored twice.
 */
@Service()
export class SalePaymentService extends Payments<SaleRequest, SaleAnswer> {
  private readonly cart = inject(SaleCartService);
  private readonly cartStorage = inject(CartStorage);
  private readonly registers = inject(RegisterService);
  private readonly offlineSales = inject(OfflineSalesService);
  private readonly nearPay = inject(NearPayService);
  private readonly surepay = inject(SurepayService);
  private readonly shortages = inject(ShortageService);
  private readonly receipts = inject(ReceiptPrinter);
  private readonly messages = inject(MessageService);
  private readonly text = injectText();
  /**
   * When the app was started. Used to decide whether to show the result of the last sale again: if the sale was
   * completed just before the start, the app may have closed before the cashier saw the result. `-Infinity` means that
   * no result is shown, because no register was chosen at the start, or the user has signed out since.
   */
  private startedAt = inject(StorageService).getItem(LocalKey.registerId) === null ? -Infinity : Date.now();
  /**
   * Whether the app was already open in another tab when this tab was opened. If so, the app hasn't been restarted, and
   * the cashier has seen the result of the last sale in the other tab.
   */
  private readonly isAdditionalTab = this.joinOpenTabs(inject(DestroyRef));

  /**
   * `true` if the customer's card has been charged for this cart, or if that is uncertain. The cashier then can't turn
   * the cart into a quotation or load a quotation into it, until the sale is completed or the money is refunded.
   */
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
      isAbandoned: ({ id }) => this.cart.saleId() !== id || this.cart.isEmpty(),
      findUnwantedSale: (record) => this.findUnwantedSale(record),
      removeCart: ({ id }) => this.cart.removeSold(id),
      queue: (record) => this.offlineSales.queueSale(record, notesOf),
      notes: notesOf,
      changed: (id) => this.lockWhilePaid(id),
      ended: (record) => this.finish(record),
    });
    inject(SessionEvents).signedOut.subscribe(() => (this.startedAt = -Infinity));
  }

  /**
   * Charges the customer for the cart. Resolves when the sale is completed. Also resolves if the payment can't go on
   * yet, because the cashier has to do something first or because the back end can't be reached.
   */
  async pay(request: SaleRequest, card: TerminalShare): Promise<void> {
    await Promise.all([this.recover(), this.cartStorage.whenWritten()]);
    const problem = this.connection.isOnline ? undefined : await this.offlineSales.findProblem(request);
    if (problem !== undefined) {
      await this.messages.error(problem);
      return;
    }
    const { cartId } = request;
    const isSame = ({ id }: SaleRequest) => id === request.id;
    await this.runPayment({ id: cartId, request, isSame, ...card }, () => {
      if (this.cart.holds(cartId)) return;
      if (this.cartStorage.isWhole)
        throw new CartNotKeptError('The cart was sold or changed in another tab.');
      throw new DOMException('The local storage has no room for the cart.', 'QuotaExceededError');
    });
  }

  /**
   * Moves all sales to which the back end hasn't responded yet into the offline queue, so that neither the cashier nor
   * a customer has to wait for them. Call this method when the cashier closes the register or switches to another one.
   */
  async queueOpenSales(): Promise<void> {
    for (const id of [...this.open().keys()]) {
      await this.stopWaitingForAnswer(id).catch((error: unknown) => {
        console.error('A sale without an answer could not be put into the offline queue.', error);
      });
    }
  }

  /**
   * Empties the cart after the cashier has given money back to the customer. The sale is over then: either it was
   * completed but the card was charged too much, or it was abandoned after the card was charged.
   */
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

  /**
   * Finds out after a restart whether a payment for the cart was still running when the app closed. Until this is
   * known, the cart is locked, so that the cashier can't change a sale that may already be paid.
   */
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

  /**
   * Empties the restored cart when the app starts, if the customer has already paid for it. Also shows the message that
   * the last sale was completed, in case the app was closed before the cashier saw it.
   */
  private async emptySoldCart(): Promise<void> {
    const sold = await readSoldCarts(await LocalDatabase.getDB());
    const last = sold.at(-1);
    if (!last) return;
    const id = this.cart.saleId();
    const isSold = sold.some(({ cartId }) => cartId === id);
    if (isSold) this.cart.removeSold(id);

    const age = this.startedAt - last.soldAt;
    const isReturn = last.cartId === undefined;
    // Decide whether to show the message that the last sale or return was completed. If the app has just emptied the
    // cart (`isSold`), always show it, because it explains why the cart is empty. Otherwise, show it only if the sale
    // or return was recent. Don't show it for a sale if the next cart has been started, because the cashier could think
    // that the message is about that cart.
    const mayBeUnseen = isReturn || (this.open().size === 0 && this.cart.isEmpty());
    const isRecent = age > 0 && age < LAST_SALE_MAX_AGE_MS;
    if (!isSold && !(mayBeUnseen && isRecent && !(await this.isAdditionalTab))) return;
    const sentences = [
      isReturn
        ? this.text('Return {{number}} was completed before the restart', last)
        : this.text('Sale {{number}} was completed before the restart', last),
      ...(isSold ? [this.text('The cart still held the products of this sale, so it was emptied.')] : []),
    ];
    const due =
      isReturn && last.change > 0
        ? [this.text('Cash for customer: {{amount}} SAR', { amount: formatAmount(last.change) })]
        : this.changeText(last.change);
    void this.messages.sold(sentences.join('\n'), due, UNSEEN_MESSAGE_MS);
  }

  /** Returns whether the app is open in another tab, and lets tabs that are opened later know about this tab. */
  private async joinOpenTabs(destroyRef: DestroyRef): Promise<boolean> {
    const closed = new Promise<void>((resolve) => destroyRef.onDestroy(resolve));
    const { held = [] } = await navigator.locks.query();
    void navigator.locks.request(TAB_LOCK, { mode: 'shared' }, () => closed);
    return held.some(({ name }) => name === TAB_LOCK);
  }

  /**
   * Sends the sale to the back end. If there is no network, completes the sale on the device instead. The exception is
   * a sale for which the phone still has to charge the card. The charge needs a network, so the app sends such a sale
   * again later.
   */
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
    if (outcome?.type === 'refused' && !outcome.isRegisterClosed) {
      this.cart.markAsRefused(record.id, outcome);
      return { ...outcome, message: await this.shortages.explain(outcome.message) };
    }
    return outcome ?? (endsHere() ? { type: 'left' } : undefined);
  }

  /**
   * If the phone is the card terminal, the back end stores the sale before the charge, and completes it as soon as the
   * card is charged. So a late charge completes this sale, even if the customer has paid for the cart in another way.
   */
  private async findUnwantedSale({ answer }: SaleRecord): Promise<string | undefined> {
    const sold = await readSoldCarts(await LocalDatabase.getDB());
    return sold.some(({ number }) => number === answer?.number) ? undefined : answer?.number;
  }

  /** Locks the cart in all tabs while the outcome of the payment is unknown, and unlocks the cart afterwards. */
  private lockWhilePaid(id: string): void {
    if (id !== this.cart.saleId()) return;
    if (this.isLocked(id)) this.cart.lockEverywhere(id);
    else this.cart.unlock(id);
  }

  private finish(record: SaleRecord): void {
    const { state, answer, request } = record;
    if (!answer) return;
    if (state === 'stored') void this.offlineSales.updateAfterOnlineSale(request, answer);
    void this.tellCompleted(answer, request.change);
    this.receipts.print(answer.invoice, request.tickets ?? []);
    const reminder = excessReminder(record);
    if (reminder) void this.remind(reminder);
  }

  /**
   * Tells the cashier that the sale is completed. The message also shows the change, because the payment page that
   * showed the change is closed by then.
   */
  private async tellCompleted({ number, status }: SaleAnswer, change: number): Promise<void> {
    const isUsual = !status || status === 'Completed' || status === 'Pending';
    const text = `${this.text('The sales has been completed')} ${number}`;
    await this.messages.sold(isUsual ? text : `${text}: ${status}`, this.changeText(change));
  }

  private changeText(change: number): string[] {
    return change > 0 ? [this.text('Change: {{amount}} SAR', { amount: formatAmount(change) })] : [];
  }
}
