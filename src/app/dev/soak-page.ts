/*
 * Makes sales through the app's own cart, payment and database services for a script that reaches
 * it as `window.soak`. `sell` fills the cart, notes the sale in a ledger in `localStorage` and
 * then pays by simulated phone or in cash. A sale counts as done once the cart has moved on from
 * the noted sale ID, so the note must be written before the payment starts. Because the ledger
 * outlives a reload, an interrupted `sell` can be repeated with the same quantities.
 */
import { Component, computed, effect, inject } from '@angular/core';
import { PaymentMethodType } from '../../core/app-constants';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import { PaymentUnderWay } from '../../core/session/payment-under-way';
import { LocalDatabase } from '../../offline/database/local-database';
import { buildSaleRequest } from '../../payment/request/build-sale-request';
import { SaleFactsService } from '../../payment/request/sale-facts-service';
import { SalePaymentService } from '../../payment/sale-payment-service';
import { Simulator } from '../../platform/simulator';
import { ReceiptPrinter } from '../../receipts/receipt-printer';
import type { RegisterPaymentMethod } from '../../registers/register-types';
import { type CartSnapshot, SaleCartService } from '../../sale/cart/sale-cart-service';
import { AddProductService } from '../../sell-pages/add-product-service';
import { CodeLookUpService } from '../../sell-pages/search/code-look-up-service';
import { SellScreen } from '../../sell-pages/sell-screen';
import type { Soak, SoakLedger } from './soak';

const LEDGER = 'soak';

/** A page without content. Tests and benchmarks call its methods to make many sales. */
@Component({ selector: 'app-dev-soak', template: '', providers: [SellScreen] })
export class SoakPage implements Soak {
  private readonly cart = inject(SaleCartService);
  private readonly codes = inject(CodeLookUpService);
  private readonly adding = inject(AddProductService);
  private readonly facts = inject(SaleFactsService);
  private readonly payments = inject(SalePaymentService);
  private readonly connection = inject(OnlineOfflineService);
  private readonly simulator = inject(Simulator);

  /**
   * Holds the ID of the first open sale whose card is being charged, or `undefined`. The effect
   * below depends on this ID alone, so other changes to the open payments don't restart its timer.
   */
  private readonly charging = computed(
    () => [...this.payments.open()].find(([, { activity }]) => activity === 'charging')?.[0],
  );

  constructor() {
    inject(SellScreen).enter();
    // Give up on a card terminal that doesn't answer, as a cashier would, but after only one second, to save time.
    effect((onCleanup) => {
      const saleId = this.charging();
      if (saleId === undefined) return;
      const patience = setTimeout(() => this.payments.stopWaitingForTerminal(saleId), 1_000);
      // If the sale stops charging within the second, `charging` changes and this cancels the
      // timer.
      onCleanup(() => clearTimeout(patience));
    });
    // Pretend that another payment is always in progress, so that the app stays on the page of the soak test.
    // Otherwise, it would open the payment page whenever a card terminal doesn't answer.
    inject(PaymentUnderWay).begin();
    this.simulator.connectTerminal();
    inject(ReceiptPrinter).print = ({ invoiceNumber }) =>
      this.note({ printed: [...this.ledger.printed, String(invoiceNumber)] });
    window.soak = this;
  }

  /**
   * Parsed from `localStorage` at each read, so changing the returned object has no effect on what
   * is stored; changes go through `note`.
   */
  get ledger(): SoakLedger {
    return JSON.parse(localStorage.getItem(LEDGER) ?? '{"charged":{},"printed":[]}') as SoakLedger;
  }

  async sell(quantities: Readonly<Record<string, number>>): Promise<boolean> {
    await this.payments.recover();
    const key = JSON.stringify(quantities);
    // Suppose `{"2009":3}` was noted with sale ID A. While the cart is still on A, the IDs are
    // equal and the sale is open; when the cart has gone on to B, it is sold. Without a note, the
    // cart's ID is compared with itself, which gives `false`.
    const isSold = () => (this.ledger.charged[key]?.saleId ?? this.cart.saleId()) !== this.cart.saleId();
    if (isSold() || this.cart.isLocked()) return isSold();

    try {
      await this.fillAndPay(quantities);
    } catch (error) {
      console.warn('A sale of the soak test failed. The test will try it again.', error);
    }
    // Checked again even after an error, because the sale may have been completed before it.
    return isSold();
  }

  private async fillAndPay(quantities: Readonly<Record<string, number>>): Promise<void> {
    // If an earlier attempt to sell these products has failed, `charged` still contains its sale ID. Delete this ID.
    // Otherwise, `sell` would mistake the failed attempt for a completed sale.
    const key = JSON.stringify(quantities);
    const others = Object.entries(this.ledger.charged).filter(([known]) => known !== key);
    this.note({ charged: Object.fromEntries(others) });
    if (!this.cart.isEmpty()) this.cart.clear();
    for (const [sku, quantity] of Object.entries(quantities)) {
      const coded = await this.codes.find(sku);
      // Leaves before this attempt is noted, so `sell` resolves to `false` and can be called
      // again.
      if (!coded || !(await this.adding.add(coded.variant, quantity))) return;
    }
    const sale = await this.cart.snapshot();
    const asked = { saleId: sale.saleId, total: sale.totals.total };
    this.note({ charged: { ...this.ledger.charged, [JSON.stringify(quantities)]: asked } });
    if (this.connection.isOnline && Math.random() < 0.5) await this.payByPhone(sale);
    // Cash follows only if the cart is unlocked and still on this sale. If the ID has changed, the
    // phone payment has completed the sale, and cash would pay for it twice.
    if (!this.cart.isLocked() && this.cart.saleId() === sale.saleId)
      await this.pay(sale, { id: 1, name: 'Cash', type: PaymentMethodType.CASH });
  }

  async stopWaiting(): Promise<void> {
    if (this.cart.isLocked()) await this.payments.stopWaitingForAnswer(this.cart.saleId());
  }

  unansweredSale(): string | undefined {
    const saleId = this.cart.saleId();
    const isAsked = this.payments.cashierTasks().has(saleId);
    return isAsked ? this.payments.open().get(saleId)?.record.answer?.number : undefined;
  }

  answer(isApproved: boolean): Promise<void> {
    return this.payments.answer(this.cart.saleId(), isApproved);
  }

  async open(): Promise<number> {
    const { sell, sales, config } = await LocalDatabase.getDB();
    const records = config.where('key').startsWith('payment/').count();
    const counts = await Promise.all([sell.count(), sales.count(), records]);
    // With one record in `sell`, none in `sales` and two payment records, the result is 3 online
    // and 4 offline.
    return counts.reduce((sum, count) => sum + count, this.connection.isOnline ? 0 : 1);
  }

  private note(entries: Partial<SoakLedger>): void {
    // The merge is shallow: a new `charged` or `printed` replaces the stored one whole, so callers
    // include the old entries that must stay.
    localStorage.setItem(LEDGER, JSON.stringify({ ...this.ledger, ...entries }));
  }

  /** Pays by card, with the phone as the card terminal. On average, half of the cards are approved. */
  private async payByPhone(sale: CartSnapshot): Promise<void> {
    // The index runs from 0 to 3. The value `neverAnswer` leaves it to the timer in the
    // constructor to end the wait.
    const cards = (['approve', 'approve', 'decline', 'neverAnswer'] as const)[Math.floor(Math.random() * 4)];
    this.simulator.set({ cards });
    await this.pay(sale, { id: 5, name: 'Velmo Pay', type: PaymentMethodType.SOFTPOS });
  }

  private async pay(sale: CartSnapshot, method: RegisterPaymentMethod): Promise<void> {
    const { total } = sale.totals;
    const request = buildSaleRequest(sale, {
      ...(await this.facts.get()),
      customer: null,
      dateOfSupply: null,
      payments: [{ PaymentMethod: method, amount: total }],
      change: 0,
      missing: 0,
    });
    const isByPhone = method.type === PaymentMethodType.SOFTPOS;
    // The share is a whole number of hundredths. Rounding is needed because 19.99 * 100 gives
    // 1998.9999999999998, which becomes 1999.
    const card = isByPhone
      ? ({ terminal: 'softpos', share: Math.round(total * 100) } as const)
      : { share: 0 };
    await this.payments.pay(request, card);
  }
}
