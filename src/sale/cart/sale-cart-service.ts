import { computed, effect, inject, Service, signal, untracked } from '@angular/core';
import { filter, fromEvent } from 'rxjs';
import { promotionService } from '../../calc/pos-promotions/promotion-service';
import { randomUuid } from '../../calc/pos-core/random-uuid';
import { FeatureFlagKey, type SellType } from '../../core/app-constants';
import { FeatureFlagService } from '../../core/flags/feature-flag-service';
import { parseJson } from '../../core/storage/parse-json';
import { SessionEvents } from '../../core/session/session-events';
import { LocalKey } from '../../core/storage/storage-keys';
import { StorageService } from '../../core/storage/storage-service';
import type { ProductVariant } from '../../offline/catalogue/variants/variant-types';
import { OnlineOfflineService } from '../../offline/online-offline-service';
import { PromotionStoreV2Service } from '../../offline/promotions/promotion-store-v2-service';
import type { CartLine } from './cart-line';
import { CartMessageService } from './cart-message-service';
import { CartRulesService } from './checks/cart-rules-service';
import { getAllCategoryIdsOfVariant } from '../../offline/catalogue/category-ids';
import { type CartChange, changeCart } from './change-cart';
import type { Refusal } from './checks/refusal';
import {
  cartAfter,
  type CartContents,
  type CartRules,
  emptyCart,
  type GeneralDiscount,
  type SaleCart,
} from './sale-cart';
import { checkItem } from './checks/sale-checks';
import type { SellItem } from './adding/sell-item';
import { type CartDetails, linesToText, readStoredCart } from './stored-cart';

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
  private readonly storage = inject(StorageService);
  private readonly rules = inject(CartRulesService);
  private readonly messages = inject(CartMessageService);
  private readonly promotions = inject(PromotionStoreV2Service);
  private readonly connection = inject(OnlineOfflineService);

  private readonly cart = signal(emptyCart());
  private readonly changesUnderWay = signal(0);
  private readonly id = signal(randomUuid());
  private readonly lockedId = signal<string | undefined>(undefined);
  /** settles with the latest change */
  private latestChange: Promise<unknown> = Promise.resolve();
  /** Counts the carts: a change that was asked for on an earlier one is dropped. */
  private generation = 0;
  private hasNewerPromotions = true;

  /** the newest first */
  readonly lines = computed(() => this.cart().lines);
  readonly priceMode = computed(() => this.cart().priceMode);
  readonly generalDiscount = computed(() => this.cart().generalDiscount);
  readonly promotionGroups = computed(() => this.cart().promotionGroups);
  readonly totals = computed(() => this.cart().totals);
  readonly isEmpty = computed(() => this.lines().length === 0);
  readonly isChanging = computed(() => this.changesUnderWay() > 0);
  readonly saleId = this.id.asReadonly();
  /** Nothing changes it while nobody knows whether it is sold. */
  readonly isLocked = computed(() => this.lockedId() === this.id());

  constructor() {
    this.restore();
    inject(SessionEvents).signedOut.subscribe(() => this.beginAnew());
    inject(FeatureFlagService)
      .isEnabled(FeatureFlagKey.PromotionRevamp)
      .subscribe((isEnabled) => (this.hasNewerPromotions = isEnabled));
    effect(() => {
      this.rules.settings();
      if (this.isLocked() || untracked(this.isEmpty)) return;
      untracked(() => void this.change(() => ({ type: 'rules' }), false));
    });
    // All tabs have one cart: what one of them sold, the others can't sell again.
    fromEvent<StorageEvent>(window, 'storage')
      .pipe(filter(({ key }) => key === LocalKey.cartDetails || key === null))
      .subscribe(() => {
        this.generation++;
        this.restore();
      });
  }

  /** Whether the item is in the cart now. */
  async add(item: SellItem, origin: ItemOrigin = 'catalogue'): Promise<boolean> {
    // Looked up at once, while earlier changes may still be under way.
    const promoted = this.withActivePromotion(item.variant);
    const isAdded = await this.change(async (rules) => {
      const variant = await promoted;
      // The price that was typed for a new product holds in both price lists.
      const wholeSalePrice = origin === 'justCreated' ? item.retailPrice : item.wholeSalePrice;
      return (
        checkItem(item, rules, !this.connection.isOnline) ?? {
          type: 'add',
          item: { ...item, variant, wholeSalePrice },
        }
      );
    });
    if (isAdded && origin === 'justCreated') void this.messages.tellCreated(item.name);
    return isAdded;
  }

  /** Takes over a line that was edited. */
  update(line: CartLine): Promise<boolean> {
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

  /** For the next customer, at the same price list. False while the cart is locked. */
  clear(): boolean {
    if (this.isLocked()) {
      void this.messages.tellRefusal({ reason: 'paymentUnderWay' });
      return false;
    }
    this.begin(cartAfter(this.cart()));
    return true;
  }

  /** Everything at once, at prices that hold until this cart is gone. */
  fill(contents: CartContents): Promise<boolean> {
    return this.change(() => ({ type: 'fill', contents }));
  }

  /** For another register or user. */
  beginAnew(): void {
    this.begin(emptyCart());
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
    const stored = parseJson<CartDetails>(this.storage.getItem(LocalKey.cartDetails));
    return this.id() === saleId && stored?.saleId === saleId;
  }

  lock(saleId: string): void {
    this.lockedId.set(saleId);
  }

  unlock(saleId: string): void {
    if (this.lockedId() === saleId) this.lockedId.set(undefined);
  }

  /** Takes a sold cart away; another one stays. */
  removeSold(saleId: string): boolean {
    if (this.id() !== saleId) return false;
    this.begin(cartAfter(this.cart()));
    return true;
  }

  /** Whether the cart changed. Who asked for nothing isn't told that it has to wait for a payment. */
  private change(
    next: (rules: CartRules) => CartChange | Refusal | Promise<CartChange | Refusal>,
    isAsked = true,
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
      const refused = refusal ?? newRefusal(before, cart);
      if (refused && (isAsked || refused !== paymentUnderWay)) void this.messages.tellRefusal(refused);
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
    const { lines, ...details } = cart;
    if (lines.length === 0) {
      this.storage.removeItem(LocalKey.cartData);
      this.storage.removeItem(LocalKey.cartDetails);
      return;
    }
    this.storage.setItem(LocalKey.cartData, linesToText(lines));
    this.storage.setItem(
      LocalKey.cartDetails,
      JSON.stringify({ saleId: this.id(), ...details } satisfies CartDetails),
    );
  }

  private begin(cart: SaleCart): void {
    this.generation++;
    this.id.set(randomUuid());
    this.keep(cart);
  }

  private restore(): void {
    const stored = readStoredCart(
      this.storage.getItem(LocalKey.cartData),
      this.storage.getItem(LocalKey.cartDetails),
    );
    if (!stored) {
      this.beginAnew();
      void this.messages.tellUnreadable();
      return;
    }
    this.cart.set(stored.cart);
    this.id.set(stored.saleId ?? randomUuid());
  }

  /** A product is sold without its promotion rather than not at all. */
  private async withActivePromotion(variant: ProductVariant): Promise<ProductVariant> {
    if (!this.hasNewerPromotions) return variant;
    try {
      const { categories } = await this.rules.get();
      const categoryIds = getAllCategoryIdsOfVariant(variant.Product?.categoryId, categories);
      const active = await this.promotions.findActive([variant.id], categoryIds);
      return promotionService.mapPromotionToVariant(categoryIds, { ...variant }, active);
    } catch (error) {
      console.error(`The promotions of ${variant.sku} can’t be looked up.`, error);
      return variant;
    }
  }
}

/** The first line whose price isn’t allowed any more. */
function newRefusal(before: SaleCart, after: SaleCart): Refusal | undefined {
  const known = new Set(before.totals.refusedLines.map(({ cartToken }) => cartToken));
  return after.totals.refusedLines.find(({ cartToken }) => !known.has(cartToken))?.refusal;
}
