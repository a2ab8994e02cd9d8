import { computed, effect, inject, Service, signal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { SellType } from '../../core/app-constants';
import { parseJson } from '../../core/storage/parse-json';
import { SessionEvents } from '../../core/session/session-events';
import type { Customer } from '../../offline/customers/customer';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import type { CartLine } from './cart-line';
import type { AssignedSalesman } from '../salesman/salesman';
import { CartMessageService } from './cart-message-service';
import { CartRulesService } from './checks/cart-rules-service';
import { type CartChange, changeCart, type LineEdit } from './change-cart';
import { KeptCart } from './kept-cart';
import { isByOffer, type Refusal } from './checks/refusal';
import { OfferService } from './promotions/offer-service';
import {
  cartAfter,
  type CartRules,
  emptyCart,
  type GeneralDiscount,
  givenDiscount,
  type QuotedContents,
  type SaleCart,
} from './sale-cart';
import { checkItem } from './checks/sale-checks';
import type { SellItem } from './adding/sell-item';
import { type CartDetails, readStoredCart } from './stored-cart';

/** A cart as it was at one moment, for the page that charges it. */
export interface CartSnapshot extends SaleCart {
  /** Stays the same until the cart is cleared: however often the sale is sent, it is one sale. */
  readonly saleId: string;
  readonly rules: CartRules;
}

const paymentUnderWay: Refusal = { reason: 'paymentUnderWay' };

/** Where an item comes from. */
export type ItemOrigin = 'catalogue' | 'justCreated';

/**
 * The cart of the sale that is being put together; nobody else keeps one. Every change tells the cashier
 * what it refuses, and takes effect after those that were asked for before it.
 */
@Service()
export class SaleCartService {
  private readonly kept = inject(KeptCart);
  private readonly rules = inject(CartRulesService);
  private readonly messages = inject(CartMessageService);
  private readonly offers = inject(OfferService);
  private readonly connection = inject(OnlineOfflineService);

  private readonly cart = signal(emptyCart());
  private readonly changesUnderWay = signal(0);
  private readonly id = signal<string>(crypto.randomUUID());
  private readonly lockedId = signal<string | undefined>(undefined);
  /** settles with the latest change */
  private latestChange: Promise<unknown> = Promise.resolve();
  /** Counts the carts: a change that was asked for on an earlier one is dropped. */
  private generation = 0;

  /** the newest first */
  readonly lines = computed(() => this.cart().lines);
  readonly priceMode = computed(() => this.cart().priceMode);
  readonly generalDiscount = computed(() => this.cart().generalDiscount);
  /** The one that was given, which may not count at the moment. */
  readonly givenDiscount = computed(() => givenDiscount(this.cart()));
  readonly isDiscountIdle = computed(() => this.cart().idleDiscount !== undefined);
  readonly customer = computed(() => this.cart().customer);
  readonly salesman = computed(() => this.cart().salesman);
  readonly promotionGroups = computed(() => this.cart().promotionGroups);
  readonly totals = computed(() => this.cart().totals);
  readonly isEmpty = computed(() => this.lines().length === 0);
  readonly isChanging = computed(() => this.changesUnderWay() > 0);
  readonly saleId = this.id.asReadonly();
  /** Settles once the cart is as it was left, also by a crash. */
  readonly recovered: Promise<void>;
  /** Nothing changes it while nobody knows whether it is sold. */
  readonly isLocked = computed(() => this.lockedId() === this.id() || this.cart().isBeingPaid === true);
  /** It can’t be sold as it is, by no price that a cashier gave: anybody may take lines out. */
  readonly isStuck = computed(
    () =>
      this.cart().isRefused === true || this.totals().refusedLines.some(({ refusal }) => isByOffer(refusal)),
  );

  constructor() {
    this.restore();
    this.recovered = this.recover();
    this.waitFor(this.recovered);
    inject(SessionEvents).signedOut.subscribe(() => this.beginAnew());
    effect(() => {
      this.rules.settings();
      if (this.isLocked() || untracked(this.isEmpty)) return;
      // Who asked for nothing isn't told that it has to wait for a payment.
      const tell = (refusal: Refusal) => refusal === paymentUnderWay || this.tell(refusal);
      untracked(() => void this.change(() => ({ type: 'rules' }), tell));
    });
    // What one tab has sold, the others can't sell again.
    this.kept.changedElsewhere.pipe(takeUntilDestroyed()).subscribe(() => {
      this.generation++;
      this.restore();
    });
  }

  /** Whether the item is in the cart now. `refused` hears why not, in place of the cashier. */
  async add(item: SellItem, origin: ItemOrigin = 'catalogue', refused = this.tell): Promise<boolean> {
    // Looked up at once, while earlier changes may still be under way.
    const promoted = this.offers.withActivePromotion(item.variant);
    const isAdded = await this.change(async (rules) => {
      const variant = await promoted;
      return checkItem(item, rules, !this.connection.isOnline) ?? { type: 'add', item: { ...item, variant } };
    }, refused);
    if (isAdded && origin === 'justCreated') void this.messages.tellCreated(item.name);
    return isAdded;
  }

  /** A line that has gone meanwhile stays away. */
  update(line: LineEdit): Promise<boolean> {
    return this.change(() => ({ type: 'edit', line }));
  }

  remove({ cartToken }: Pick<CartLine, 'cartToken'>): Promise<boolean> {
    return this.change(() => ({ type: 'delete', cartToken }));
  }

  setPriceMode(priceMode: SellType): Promise<boolean> {
    return this.change(() => ({ type: 'priceMode', priceMode }));
  }

  /** A discount that can’t be given leaves none. */
  setGeneralDiscount(discount: GeneralDiscount): Promise<boolean> {
    return this.change(() => ({ type: 'generalDiscount', discount }));
  }

  /** Who was picked by hand. */
  setCustomer(customer: Customer | null): void {
    this.keep({ ...this.cart(), customer, isCustomerQuoted: false });
  }

  setSalesman(salesman: AssignedSalesman | null): void {
    this.keep({ ...this.cart(), salesman });
  }

  /** At the same price list, for a customer who was picked already. False while the cart is locked. */
  clear(): boolean {
    if (this.isLocked()) {
      void this.messages.tellRefusal({ reason: 'paymentUnderWay' });
      return false;
    }
    this.begin(cartAfter(this.cart()));
    return true;
  }

  /** Everything at once, at prices that hold until this cart is gone. */
  fill(contents: QuotedContents): Promise<boolean> {
    return this.change(() => ({ type: 'fill', contents }));
  }

  /** For another register or user. */
  beginAnew(): void {
    this.begin(emptyCart());
  }

  /** What lies in the cart on another register, or was left there by somebody else, isn't for sale on this one. */
  keepOwn(): void {
    if (!this.kept.isOwn()) this.beginAnew();
  }

  /** The cart with everything that was tapped until now. */
  snapshot(): Promise<CartSnapshot> {
    return this.inTurn(async () => {
      const rules = await this.rules.get();
      return { ...this.cart(), saleId: this.id(), rules };
    });
  }

  /** Whether this sale is still in the cart, and its id in the store, where it is found after a crash. */
  holds(saleId: string): boolean {
    const stored = parseJson<CartDetails>(this.kept.read().cartDetails);
    return this.id() === saleId && stored?.saleId === saleId;
  }

  /** Changes that are asked for from now on wait for that, and aren't refused for a lock that ends with it. */
  waitFor(known: Promise<unknown>): void {
    this.inTurn(() => known).catch(() => undefined);
  }

  lock(saleId: string): void {
    this.lockedId.set(saleId);
  }

  /** In the other tabs, too: what is added there would go with the cart once it is sold. */
  lockEverywhere(saleId: string): void {
    this.lock(saleId);
    if (this.id() === saleId && !this.cart().isBeingPaid) this.keep({ ...this.cart(), isBeingPaid: true });
  }

  unlock(saleId: string): void {
    if (this.lockedId() === saleId) this.lockedId.set(undefined);
    if (this.id() === saleId && this.cart().isBeingPaid)
      this.keep({ ...this.cart(), isBeingPaid: undefined });
  }

  /** The back end doesn’t take this sale. Whoever gave a price that is too low can take it back. */
  noteRefusal(saleId: string, { isAboutPrice = false }: { readonly isAboutPrice?: boolean }): void {
    const isDiscounted = this.lines().some(({ discountPercentage }) => discountPercentage > 0);
    if (this.id() !== saleId || this.isEmpty() || (isAboutPrice && isDiscounted)) return;
    this.keep({ ...this.cart(), isRefused: true });
  }

  /** Takes a sold cart away, and its customer with it; another cart stays. */
  removeSold(saleId: string): void {
    if (this.id() === saleId) this.begin({ ...cartAfter(this.cart()), customer: null });
  }

  private readonly tell = (refusal: Refusal): void => void this.messages.tellRefusal(refusal);

  /** Whether the cart changed. What it had to give up for that, the cashier is always told. */
  private change(
    next: (rules: CartRules) => CartChange | Refusal | Promise<CartChange | Refusal>,
    refused: (refusal: Refusal) => void = this.tell,
  ): Promise<boolean> {
    const { generation } = this;
    return this.inTurn(async () => {
      const rules = await this.rules.get();
      const change = this.isLocked() ? paymentUnderWay : await next(rules);
      if (generation !== this.generation) return false;

      const before = this.cart();
      const { cart, refusal } =
        'reason' in change ? { cart: before, refusal: change } : changeCart(before, change, rules);
      if (cart !== before) this.keep(cart);
      if (refusal) (cart === before ? refused : this.tell)(refusal);
      return cart !== before;
    });
  }

  private inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
    this.changesUnderWay.update((count) => count + 1);
    const turn = this.latestChange
      .then(work)
      .finally(() => this.changesUnderWay.update((count) => count - 1));
    this.latestChange = turn.catch(() => undefined);
    return turn;
  }

  private keep(cart: SaleCart): void {
    this.cart.set(cart);
    this.kept.keep(cart, this.id());
  }

  /** Every cart ends here: sold, cleared, or left behind by its user or register. */
  private begin(cart: SaleCart): void {
    this.generation++;
    this.id.set(crypto.randomUUID());
    this.keep(cart);
  }

  private async recover(): Promise<void> {
    const texts = await this.kept.recover();
    if (texts) this.restore(texts);
    if (this.kept.isOwn()) return;
    // The crash has also taken the till back to the register before.
    if (!this.isEmpty()) void this.messages.tellUnreadable();
    this.beginAnew();
  }

  private restore(texts = this.kept.read()): void {
    const stored = readStoredCart(texts.cartData, texts.cartDetails);
    if (!stored) {
      this.beginAnew();
      void this.messages.tellUnreadable();
      return;
    }
    const customer = parseJson<Customer>(texts.selectedCustomer);
    const salesman = parseJson<AssignedSalesman>(texts.salesmanDetails);
    this.cart.set({ ...stored.cart, customer, salesman });
    this.id.set(stored.saleId ?? crypto.randomUUID());
  }
}
