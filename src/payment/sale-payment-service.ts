import { computed, DestroyRef, inject, Service } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { filter, Subject } from 'rxjs';
import { CommonService } from '../core/common-service';
import { formatAmount } from '../core/money/money-helpers';
import { pageSettled } from '../core/timing/page-settled';
import { parseJson } from '../core/storage/parse-json';
import { SessionEvents } from '../core/session/session-events';
import { LocalKey } from '../core/storage/storage-keys';
import { StorageService } from '../core/storage/storage-service';
import { injectText } from '../core/text/inject-text';
import type { ConfigRow } from '../offline/database/database-schema';
import { MerchantRuns } from '../offline/merchant-run';
import { OnlineOfflineService } from '../offline/online-offline-service';
import { OfflineSalesService } from '../offline/sales/offline-sales-service';
import { paperNote } from '../receipts/paper-notes';
import { ReceiptPrinter } from '../receipts/receipt-printer';
import { RegisterService } from '../registers/register-service';
import { SaleCartService } from '../sale/cart/sale-cart-service';
import { type Outcome, PaymentDriver } from './record/payment-driver';
import {
  isLocked,
  missingAmount,
  type OpenAmounts,
  paidAmount,
  type Terminal,
} from './record/payment-record';
import type { SaleAnswer, SaleRecord, SaleRequest } from './request/sale-request';
import { soldCartNote } from './record/sold-carts';
import { sendSale } from './request/send-sale';
import { NearPayService } from './terminal/near-pay-service';
import { SurepayService } from './terminal/surepay-service';

/** What only the cashier can settle. Amounts in halalas. */
export interface OpenMatter {
  /** "asked": what the terminal did isn’t known. "notPaid": the sale is stored, its card payment failed. */
  readonly type: 'asked' | 'notPaid' | 'giveBack';
  readonly amount: number;
}

/** The cart was sold or changed in another window, or the device has no room to remember it. */
export class CartNotKeptError extends Error {
  override readonly name = 'CartNotKeptError';
}

/** A refund of a card payment names the payment by this. */
interface TerminalInvoice {
  readonly invoiceNumber: string;
  readonly transaction_uuid: string;
}

/** Nobody may sell the same cart again, even where the stored cart is older than its sale; and its papers come out. */
function notesOf({ id, answer, request }: SaleRecord): readonly ConfigRow[] {
  const papers = answer ? [paperNote(answer.invoice, request.tickets ?? [])] : [];
  return [soldCartNote(id), ...papers];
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
  private readonly storage = inject(StorageService);
  private readonly common = inject(CommonService);
  private readonly text = injectText();

  private readonly driver = new PaymentDriver<SaleRequest, SaleAnswer>('sale', inject(MerchantRuns), {
    charge: (record, halalas) =>
      record.terminal === 'surepay'
        ? this.surepay.charge(halalas / 100)
        : this.nearPay.purchaseVelmoPay(halalas / 100, record.id),
    send: (record, stop) => this.send(record, stop),
    removeCart: ({ id }) => this.cart.removeSold(id),
    queue: (record) => this.offlineSales.takeOver(record, notesOf),
    notes: notesOf,
    changed: (id, record) => (record && isLocked(record) ? this.cart.lock(id) : this.cart.unlock(id)),
    ended: (record, open) => this.finish(record, open),
  });
  /** The sale that a cashier waits for at the moment. */
  private tappedId: string | undefined;
  private recovery: Promise<void> | undefined;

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
    return (this.recovery ??= this.findOpenSales());
  }

  /** Charges the cart. Settles when the sale is stored, or when it takes the cashier to go on. */
  async pay(
    request: SaleRequest,
    card: { readonly terminal?: Terminal; readonly share: number },
  ): Promise<void> {
    await this.recover();
    const problem = this.connection.isOnline ? undefined : await this.offlineSales.findProblem(request);
    if (problem !== undefined) {
      await this.common.errorMessage(this.text(problem));
      return;
    }
    const id =
      request.family === 'older' ? (request.body.transactionReferenceId ?? '') : request.body.cart.id;
    if (card.terminal === 'softpos' && !(await this.nearPay.initNearPay())) {
      await this.common.errorMessage(this.text('The card terminal is not ready. Nothing was charged.'));
      return;
    }
    this.tappedId = id;
    try {
      await this.driver.pay({ type: 'pay', kind: 'sale', id, request, ...card }, () => {
        if (!this.cart.holds(id)) throw new CartNotKeptError();
      });
    } finally {
      this.tappedId = undefined;
    }
  }

  /** Lets the phone’s terminal take what it didn’t take of a stored sale. */
  async chargeAgain({ id, kind, request, terminal, share }: SaleRecord): Promise<void> {
    if (!(await this.nearPay.initNearPay())) {
      await this.common.errorMessage(this.text('The card terminal is not ready. Nothing was charged.'));
      return;
    }
    await this.driver.pay({ type: 'pay', id, kind, request, terminal, share }, () => undefined);
  }

  /** The cashier has looked at the terminal. */
  answer(id: string, isApproved: boolean): Promise<void> {
    return this.driver.answer(id, isApproved);
  }

  /** The terminal has ended its work without a word. */
  stopWaitingForTerminal(id: string): void {
    this.driver.stopWaiting(id);
  }

  /** The customer leaves with the goods though no answer came: the sale is sent until it is stored. */
  goOnToNextCustomer(id: string): Promise<void> {
    return this.driver.leave(id, { charge: true });
  }

  /** Closes the page of a sale that nobody waits for. */
  async close(id: string): Promise<void> {
    this.driver.forgetTap(id);
    const payment = this.open().get(id);
    // What was sent goes on by itself; the cart waits for its outcome.
    if (payment && payment.record.state !== 'sent') await this.driver.leave(id);
  }

  /** For whoever leaves the register, and their customers: sales without an answer go into the queue. */
  async leaveAll(): Promise<void> {
    for (const id of [...this.open().keys()]) {
      await this.driver.leave(id).catch((error: unknown) => {
        console.error('A sale can’t be left; the next start of the till goes on with it.', error);
      });
    }
  }

  confirmGivenBack(id: string): Promise<void> {
    return this.driver.confirmGivenBack(id);
  }

  private async findOpenSales(): Promise<void> {
    const saleId = this.cart.saleId();
    this.cart.lock(saleId);
    try {
      await pageSettled(this.router);
      await this.driver.recover(({ id }) => !this.cart.holds(id));
    } catch (error) {
      this.recovery = undefined;
      throw error;
    } finally {
      const own = this.open().get(saleId)?.record;
      if (!own || !isLocked(own)) this.cart.unlock(saleId);
    }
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
      const missing = missingAmount(record);
      if (missing > 0) return { type: 'notPaid', amount: missing };
      return paid > record.share ? { type: 'giveBack', amount: paid - record.share } : undefined;
    }
    // Nothing is left to sell for what the terminal took.
    const hasCart = this.cart.saleId() === record.id && !this.cart.isEmpty();
    return record.state !== 'sent' && paid > 0 && !hasCart ? { type: 'giveBack', amount: paid } : undefined;
  }

  private finish(record: SaleRecord, { notPaid }: OpenAmounts): void {
    const { answer } = record;
    if (answer) {
      if (record.state === 'stored') void this.offlineSales.followOnlineSale(record.request, answer);
      this.rememberTerminalPayment(record, answer);
      void this.tellStored(answer, notPaid);
      this.receipts.print(answer.invoice, record.request.tickets ?? []);
    }
    this.settled.next(record.id);
  }

  private async tellStored({ number, status }: SaleAnswer, notPaid: number): Promise<void> {
    if (notPaid > 0) {
      const values = { number, amount: formatAmount(notPaid / 100) };
      await this.common.warningMessage(
        this.text('Sale {{number}} is stored, {{amount}} not paid', values),
        5_000,
      );
      return;
    }
    const isUsual = !status || status === 'Completed' || status === 'Pending';
    const text = `${this.text('The sales has been completed')} ${number}`;
    await this.common.successMessage(isUsual ? text : `${text}: ${status}`, undefined, true);
  }

  private rememberTerminalPayment({ id, terminal, charges }: SaleRecord, { number }: SaleAnswer): void {
    if (terminal !== 'softpos' || charges.length === 0) return;
    const known = parseJson<TerminalInvoice[]>(this.storage.getItem(LocalKey.nearPayInvoices)) ?? [];
    const invoice: TerminalInvoice = { invoiceNumber: number, transaction_uuid: id };
    this.storage.setItem(LocalKey.nearPayInvoices, JSON.stringify([...known, invoice]));
  }
}
