import { computed, effect, inject, Service, signal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Store } from '@ngxs/store';
import { skip } from 'rxjs';
import type { SellType } from '../../core/app-constants';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import { SessionEvents } from '../../core/session/session-events';
import { parseJson } from '../../core/storage/parse-json';
import { UnderWay } from '../../core/timing/under-way';
import type { Customer } from '../../offline/customers/customer';
import { TaskQueue } from '../../platform/task-queue';
import { SharedState } from '../../state/shared-state';
import type { AssignedSalesman } from '../salesman/salesman';
import type { SellItem } from './adding/sell-item';
import type { CartLine } from './cart-line';
import { CartMessageService } from './cart-message-service';
import { CartStorage } from './cart-storage';
import { type CartChange, changeCart, type LineEdit } from './change-cart';
import { CartRulesService } from './checks/cart-rules-service';
import { isCausedByPromotion, type Refusal } from './checks/refusal';
import { checkItem } from './checks/sale-checks';
import { OfferService } from './promotions/offer-service';
import {
  nextCart,
  type CartRules,
  emptyCart,
  type GeneralDiscount,
  enteredCartDiscount,
  type QuotedContents,
  rulesOf,
  type SaleCart,
} from './sale-cart';
import { type CartDetails, readStoredCart } from './stored-cart';

/** A copy of the cart at one moment, with the settings that were used to calculate its totals. */
export interface CartSnapshot extends SaleCart {
  /**
   * The ID of the sale, which stays the same until the cart is emptied. The back end stores only one sale with this ID,
   * even if the app sends the sale several times.
   */
  readonly saleId: string;
  readonly rules: CartRules;
}

const paymentUnderWay: Refusal = { reason: 'paymentUnderWay' };

/**
 * Where an item comes from. If the cashier has just created the product, a message confirms that it was created and
 * added to the cart.
 */
export type ItemOrigin = 'catalogue' | 'justCreated';

/**
 * Holds the cart of the current sale. Changes are applied one after the other, in the order in which they were
 * requested. If the cart refuses a change, the cashier gets a message.
 */
@Service()
export class SaleCartService {
  private readonly storage = inject(CartStorage);
  private readonly rules = inject(CartRulesService);
  private readonly messages = inject(CartMessageService);
  private readonly offers = inject(OfferService);
  private readonly connection = inject(OnlineOfflineService);

  private readonly cart = signal(emptyCart());
  private readonly id = signal<string>(crypto.randomUUID());
  private readonly lockedId = signal<string | undefined>(undefined);
  private readonly changes = new TaskQueue();
  /** Whether a change is being applied or is waiting in the queue. */
  private readonly changing = new UnderWay();
  /**
   * The number of the current cart. It increases with every new cart, so that a change that was requested for an
   * earlier cart can be ignored.
   */
  private cartNumber = 0;

  /** The lines of the cart, the newest one first. */
  readonly lines = computed(() => this.cart().lines);
  readonly priceMode = computed(() => this.cart().priceMode);
  readonly generalDiscount = computed(() => this.cart().generalDiscount);
  /**
   * The discount that the cashier entered for the whole cart, even if this discount doesn't apply at the moment. It
   * only applies while it saves the customer more than the discounts on single lines.
   */
  readonly enteredDiscount = computed(() => enteredCartDiscount(this.cart()));
  readonly isDiscountIdle = computed(() => this.cart().idleDiscount !== undefined);
  readonly customer = computed(() => this.cart().customer);
  readonly salesman = computed(() => this.cart().salesman);
  /** @deprecated This app doesn't use this signal. Kept for other apps that use the same `SaleCartService`. */
  readonly promotionGroups = computed(() => this.cart().promotionGroups);
  readonly totals = computed(() => this.cart().totals);
  readonly isEmpty = computed(() => this.lines().length === 0);
  readonly isChanging = this.changing.isUnderWay;
  readonly saleId = this.id.asReadonly();
  /**
   * Settles when the cart from the last run of the app has been restored. After a crash, the local storage may lack the
   * latest changes. They are then restored from the database.
   */
  readonly recovered: Promise<void>;
  /**
   * Whether the cart can't be changed, because a payment is in progress or because the app doesn't know yet whether the
   * last payment succeeded.
   */
  readonly isLocked = computed(() => this.lockedId() === this.id() || this.cart().isBeingPaid === true);
  /**
   * Whether the sale is blocked by a problem that the cashier can't solve: a promotion that leads to a price below
   * cost, or a refusal by the back end. Every user may then delete lines, even without the usual permission, so that
   * the customer can still buy the other products.
   */
  readonly isUnsellable = computed(
    () =>
      this.cart().isRefused === true ||
      this.totals().refusedLines.some(({ refusal }) => isCausedByPromotion(refusal)),
  );

  constructor() {
    this.restore();
    this.recovered = this.recover();
    this.waitFor(this.recovered);
    inject(SessionEvents).signedOut.subscribe(() => this.startEmptyCart());
    inject(Store)
      .select(SharedState.getRegisterDetails)
      .pipe(skip(1))
      .subscribe(() => void this.emptyAfterShiftEnd());
    effect(() => {
      this.rules.settings();
      if (this.isLocked() || untracked(this.isEmpty)) return;
      untracked(() => void this.recalculate());
    });
    // If another tab has changed the cart, load it again. Otherwise, the customer could be charged again in this tab
    // for a cart that was already paid for in the other tab.
    this.storage.changedInOtherTab.pipe(takeUntilDestroyed()).subscribe(() => {
      this.cartNumber++;
      this.restore();
    });
  }

  /**
   * Adds an item to the cart and returns whether this succeeded. If the cart refuses the item, calls `refused` with the
   * reason. By default, `refused` shows a message to the cashier.
   */
  async add(item: SellItem, origin: ItemOrigin = 'catalogue', refused = this.tell): Promise<boolean> {
    // Start looking up the promotion now. Earlier changes may still be running, and the lookup doesn't have to wait for
    // them.
    const promoted = this.offers.withActivePromotion(item.variant);
    const isAdded = await this.change(async (rules) => {
      const variant = await promoted;
      return checkItem(item, rules, !this.connection.isOnline) ?? { type: 'add', item: { ...item, variant } };
    }, refused);
    if (isAdded && origin === 'justCreated') void this.messages.tellCreated(item.name);
    return isAdded;
  }

  /** Changes a line. Does nothing if the line isn't in the cart any more. */
  update(line: LineEdit): Promise<boolean> {
    return this.change(() => ({ type: 'edit', line }));
  }

  remove({ cartToken }: Pick<CartLine, 'cartToken'>): Promise<boolean> {
    return this.change(() => ({ type: 'delete', cartToken }));
  }

  setPriceMode(priceMode: SellType): Promise<boolean> {
    return this.change(() => ({ type: 'priceMode', priceMode }));
  }

  /** Replaces the discount on the whole cart. The previous discount is removed even if the new one isn't allowed. */
  setGeneralDiscount(discount: GeneralDiscount): Promise<boolean> {
    return this.change(() => ({ type: 'generalDiscount', discount }));
  }

  /**
   * Sets the customer whom the cashier selected. This customer stays selected when the cart is emptied, unlike a
   * customer who was taken from a quotation.
   */
  setCustomer(customer: Customer | null): void {
    this.keep({ ...this.cart(), customer, isCustomerQuoted: false });
  }

  setSalesman(salesman: AssignedSalesman | null): void {
    this.keep({ ...this.cart(), salesman });
  }

  /**
   * Removes all products from the cart, but keeps the price mode (retail or wholesale). Also keeps the customer if the
   * cashier selected one, but not a customer who came from a quotation. Returns `false` if the cart is locked.
   */
  clear(): boolean {
    if (this.isLocked()) {
      void this.messages.tellRefusal({ reason: 'paymentUnderWay' });
      return false;
    }
    this.startCart(nextCart(this.cart()));
    return true;
  }

  /**
   * Replaces the content of the cart with a quotation. If the quotation switches the cart from retail to wholesale
   * prices, the next cart has retail prices again.
   */
  loadQuotation(contents: QuotedContents): Promise<boolean> {
    return this.change(() => ({ type: 'loadQuotation', contents }));
  }

  /** Starts a cart for another register or user. Unlike `clear`, this also removes the customer and the salesman. */
  startEmptyCart(): void {
    this.startCart(emptyCart());
  }

  /** Empties the cart if it belongs to another register, an earlier shift or another user. */
  emptyIfForeign(): void {
    if (!this.storage.isOwn()) this.startEmptyCart();
  }

  /** Calculates the total again, because it may no longer fit the products or the shop's settings. */
  async recalculate(): Promise<void> {
    // If a payment prevents this, don't show a message, because the cashier hasn't tried to change anything.
    const tell = (refusal: Refusal) => refusal === paymentUnderWay || this.tell(refusal);
    await this.change(() => ({ type: 'rules' }), tell);
  }

  /** Waits until all requested changes have been applied, and then returns the cart. */
  snapshot(): Promise<CartSnapshot> {
    return this.enqueue(async () => {
      const rules = await this.rules.get();
      const cart = this.cart();
      return { ...cart, saleId: this.id(), rules: rulesOf(cart, rules) };
    });
  }

  /**
   * Returns `true` if the current cart has this sale ID, both in memory and in the copy on the device. Check this
   * before charging the customer: after a crash, the app can only recognise a paid cart if the ID was stored on the
   * device.
   */
  holds(saleId: string): boolean {
    const stored = parseJson<CartDetails>(this.storage.read().cartDetails);
    return this.id() === saleId && stored?.saleId === saleId;
  }

  /**
   * Makes all further changes to the cart wait until `known` settles. The app calls this after a restart, while it is
   * still restoring the cart or finding out whether the cart has been paid for.
   */
  waitFor(known: Promise<unknown>): void {
    this.enqueue(() => known).catch(() => undefined);
  }

  lock(saleId: string): void {
    this.lockedId.set(saleId);
  }

  /**
   * Locks the cart in all tabs during a payment. Otherwise, the cashier could add a product in another tab, and the
   * product would be lost when the cart is emptied after the payment.
   */
  lockEverywhere(saleId: string): void {
    this.lock(saleId);
    if (this.id() === saleId && !this.cart().isBeingPaid) this.keep({ ...this.cart(), isBeingPaid: true });
  }

  unlock(saleId: string): void {
    if (this.lockedId() === saleId) this.lockedId.set(undefined);
    if (this.id() === saleId && this.cart().isBeingPaid)
      this.keep({ ...this.cart(), isBeingPaid: undefined });
  }

  /**
   * Remembers that the back end has refused this sale. Every user may then delete lines, even without the usual
   * permission, so that the cashier can remove the refused product and sell the rest. Does nothing if the price was too
   * low (`isAboutPrice`) and the cart has a discount, because the cashier can remove the discount instead.
   */
  markAsRefused(saleId: string, { isAboutPrice = false }: { readonly isAboutPrice?: boolean }): void {
    const isDiscounted = this.lines().some(({ discountPercentage }) => discountPercentage > 0);
    if (this.id() !== saleId || this.isEmpty() || (isAboutPrice && isDiscounted)) return;
    this.keep({ ...this.cart(), isRefused: true });
  }

  /**
   * Empties the cart after its sale is completed, and deselects the customer. Does nothing if the current cart belongs
   * to another sale.
   */
  removeSold(saleId: string): void {
    if (this.id() === saleId) this.startCart({ ...nextCart(this.cart()), customer: null });
  }

  private readonly tell = (refusal: Refusal): void => void this.messages.tellRefusal(refusal);

  /**
   * Applies a change after all earlier changes, and returns whether the cart has changed. If the change is refused,
   * calls `refused` with the reason. If the change is applied but also removes a discount, the cashier gets a message
   * about this.
   */
  private change(
    next: (rules: CartRules) => CartChange | Refusal | Promise<CartChange | Refusal>,
    refused: (refusal: Refusal) => void = this.tell,
  ): Promise<boolean> {
    const { cartNumber } = this;
    return this.enqueue(async () => {
      const rules = await this.rules.get();
      const change = this.isLocked() ? paymentUnderWay : await next(rules);
      if (cartNumber !== this.cartNumber) return false;

      const before = this.cart();
      const { cart, refusal } =
        'reason' in change ? { cart: before, refusal: change } : changeCart(before, change, rules);
      if (cart !== before) this.keep(cart);
      if (refusal) (cart === before ? refused : this.tell)(refusal);
      return cart !== before;
    });
  }

  private enqueue<Result>(work: () => Promise<Result>): Promise<Result> {
    const end = this.changing.begin();
    return this.changes.add(() => work().finally(end));
  }

  private keep(cart: SaleCart): void {
    this.cart.set(cart);
    this.storage.save(cart, this.id());
  }

  /**
   * Replaces the current cart with a new one that has its own sale ID. Changes that were requested for the previous
   * cart are ignored from now on.
   */
  private startCart(cart: SaleCart): void {
    this.cartNumber++;
    this.id.set(crypto.randomUUID());
    this.keep(cart);
  }

  /**
   * Empties the cart if another device has closed the register and opened it again. The cart then belongs to an earlier
   * shift.
   */
  private async emptyAfterShiftEnd(): Promise<void> {
    await this.recovered;
    if (this.isLocked() || this.storage.isOwn()) return;
    if (!this.isEmpty()) void this.messages.tellNewShift();
    this.startEmptyCart();
  }

  private async recover(): Promise<void> {
    const texts = await this.storage.recover();
    if (texts) this.restore(texts);
    if (this.storage.isOwn()) return;
    // The restored cart belongs to an earlier shift, another register or another user, so empty the cart. Tell the
    // cashier if the cart contained products.
    const isNewShift = this.storage.isFromEarlierShift();
    if (!this.isEmpty()) void (isNewShift ? this.messages.tellNewShift() : this.messages.tellUnreadable());
    this.startEmptyCart();
  }

  private restore(texts = this.storage.read()): void {
    const stored = readStoredCart(texts.cartData, texts.cartDetails);
    if (!stored) {
      this.startEmptyCart();
      void this.messages.tellUnreadable();
      return;
    }
    const customer = parseJson<Customer>(texts.selectedCustomer);
    const salesman = parseJson<AssignedSalesman>(texts.salesmanDetails);
    this.cart.set({ ...stored.cart, customer, salesman });
    this.id.set(stored.saleId ?? crypto.randomUUID());
  }
}
