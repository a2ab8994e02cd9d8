import { DestroyRef, inject, Service } from '@angular/core';
import { Store } from '@ngxs/store';
import { filter, fromEvent, map, tap } from 'rxjs';
import { answerOf } from '../../core/http/answer-of';
import { SignedInUser } from '../../core/session/signed-in-user';
import { parseJson } from '../../core/storage/parse-json';
import { LocalKey } from '../../core/storage/storage-keys';
import { StorageService } from '../../core/storage/storage-service';
import { LocalDatabase } from '../../offline/database/local-database';
import { SharedState } from '../../state/shared-state';
import type { SaleCart } from './sale-cart';
import { type CartDetails, linesToText } from './stored-cart';

/** The stored texts of a cart. The name of each field is also its key in the local storage. */
type CartTexts = Readonly<
  Record<'selectedCustomer' | 'salesmanDetails' | 'cartData' | 'cartDetails', string | null>
>;

/** The user, the register and the shift that a cart belongs to. Unknown values are missing. */
interface CartOwner {
  readonly userId?: number;
  readonly registerId?: number;
  readonly shiftId?: number;
}

/** The owner of a stored cart and the time of its last change. The time shows which of two stored carts is newer. */
interface CartStamp extends CartOwner {
  /**
   * The time of the last change in milliseconds. It increases with every change, even if the device's clock is set
   * back.
   */
  readonly changedAt: number;
}

interface CartCopy {
  readonly texts: CartTexts;
  readonly stamp: CartStamp;
}

/**
 * If one of these keys changes in the local storage, another tab has changed the cart. The key of the lines isn't
 * needed, because `cartDetails` is written after them at every change. The key is `null` if the whole storage was
 * cleared.
 */
const watchedKeys = new Set<string | null>([
  LocalKey.selectedCustomer,
  LocalKey.salesmanDetails,
  LocalKey.cartDetails,
  null,
]);

const CART_KEY = 'cart';
/**
 * The delay before a change of the cart is written to the database. The change appears on the screen first, and changes
 * that follow each other quickly are written together.
 */
const WRITE_DELAY_MS = 50;
/** The longest time that the start of the app or a payment waits for the database. */
const DATABASE_LIMIT_MS = 2_000;

/**
 * Stores the cart on the device in two places. The local storage shares it with the other tabs, but the browser writes
 * it to disk up to a minute late. The merchant's database still has every change after a crash.
 */
@Service()
export class CartStorage {
  private readonly storage = inject(StorageService);
  private readonly sharedState = inject(Store);
  private readonly user = inject(SignedInUser);

  /** The latest cart that isn't in the merchant's database yet, by the storage key of the merchant. */
  private readonly unwritten = new Map<string, CartCopy>();
  private latestWrite: Promise<void> = Promise.resolve();

  /** Whether the local storage had room for the whole cart at its last change. */
  isWhole = true;

  /** Emits when another tab has changed the cart. The other tab also writes the change to the database. */
  readonly changedInOtherTab = fromEvent<StorageEvent>(window, 'storage').pipe(
    filter(({ key }) => watchedKeys.has(key)),
    tap(() => this.unwritten.clear()),
    map(() => undefined),
  );

  constructor() {
    // Cancel the writes that haven't started yet. They would bring back an old cart if the app has been started again
    // in the meantime.
    inject(DestroyRef).onDestroy(() => this.unwritten.clear());
  }

  save({ lines, customer, salesman, ...details }: SaleCart, saleId: string): void {
    const isEmpty = lines.length === 0;
    const texts: CartTexts = {
      selectedCustomer: customer && JSON.stringify(customer),
      salesmanDetails: salesman && JSON.stringify(salesman),
      cartData: isEmpty ? null : linesToText(lines),
      cartDetails: isEmpty ? null : JSON.stringify({ saleId, ...details } satisfies CartDetails),
    };
    const copy = { texts, stamp: this.nextStamp() };
    this.share(copy);
    this.write(copy);
  }

  /** Returns the cart from the local storage, which all tabs share. */
  read(): CartTexts {
    return {
      selectedCustomer: this.storage.getItem(LocalKey.selectedCustomer),
      salesmanDetails: this.storage.getItem(LocalKey.salesmanDetails),
      cartData: this.storage.getItem(LocalKey.cartData),
      cartDetails: this.storage.getItem(LocalKey.cartDetails),
    };
  }

  /**
   * After a crash, returns the newer cart of the database if the local storage has lost its latest changes. Returns
   * `undefined` for the cart of another user: that user may have been signed out before this service could empty the
   * cart.
   */
  async recover(): Promise<CartTexts | undefined> {
    const user = await this.user.load();
    try {
      const written = await answerOf(this.readDatabase(), DATABASE_LIMIT_MS);
      if (!written || written.stamp.changedAt <= (this.stamp?.changedAt ?? 0)) return undefined;
      if (user && user.id !== (written.stamp.userId ?? user.id)) return undefined;
      this.share(written);
      return written.texts;
    } catch (error) {
      console.error('The cart could not be read from the database. Recent changes may be missing.', error);
      return undefined;
    }
  }

  /**
   * Whether the cart belongs to the current user, register and shift. This can change while the app is open, for
   * example when another device closes the register.
   */
  isOwn(): boolean {
    return this.isSameNow('userId', 'registerId', 'shiftId');
  }

  /** Whether the cart is from an earlier shift of the current user on the current register. */
  isFromEarlierShift(): boolean {
    return this.isSameNow('userId', 'registerId') && !this.isSameNow('shiftId');
  }

  /** Waits until the database has the current cart, but not longer than the time limit. */
  async whenWritten(): Promise<void> {
    await answerOf(this.latestWrite, DATABASE_LIMIT_MS).catch((error: unknown) =>
      console.warn('The latest cart changes are not in the database. A crash would lose them.', error),
    );
  }

  private get stamp(): CartStamp | null {
    return parseJson<CartStamp>(this.storage.getItem(LocalKey.cartStamp));
  }

  private isSameNow(...parts: readonly (keyof CartOwner)[]): boolean {
    const { stamp } = this;
    const now = this.currentOwner();
    return parts.every((part) => stamp?.[part] === undefined || stamp[part] === now[part]);
  }

  /**
   * Returns the owner for a cart that is stored now. While no register is open on the device, the last open register
   * still counts, because the cashier may open it again.
   */
  private currentOwner(): CartOwner {
    const { stamp } = this;
    const registerId = parseJson<number>(this.storage.getItem(LocalKey.registerId)) ?? stamp?.registerId;
    const register = this.sharedState.selectSnapshot(SharedState.getRegisterDetails);
    return {
      userId: this.user.current()?.id ?? stamp?.userId,
      registerId,
      shiftId: (register.id === registerId ? register.shiftId : undefined) ?? stamp?.shiftId,
    };
  }

  private nextStamp(): CartStamp {
    return { ...this.currentOwner(), changedAt: Math.max(Date.now(), (this.stamp?.changedAt ?? 0) + 1) };
  }

  private share({ texts, stamp }: CartCopy): void {
    const stored = Object.entries(texts).map(([key, text]) => this.store(key, text));
    this.isWhole = !stored.includes(false);
    // If the storage was full, some of its parts are still old. Keep the old time stamp then, so that the cart in the
    // database counts as newer.
    if (this.isWhole) this.store(LocalKey.cartStamp, JSON.stringify(stamp));
  }

  private store(key: string, text: string | null): boolean {
    if (text !== null) return this.storage.setItem(key, text);
    this.storage.removeItem(key);
    return true;
  }

  /**
   * Writes the cart to the database. Only one write runs at a time; changes during a write are combined in the next
   * one.
   */
  private write(copy: CartCopy): void {
    const merchant = this.storage.getItem(LocalKey.userSchema);
    if (merchant === null) return;
    const isScheduled = this.unwritten.has(merchant);
    this.unwritten.set(merchant, copy);
    if (isScheduled) return;
    // Open the database now, not when the write starts: after a sign-out has emptied the cart, the app forgets the
    // merchant and can't find the merchant's database any more.
    const database = LocalDatabase.getDB();
    this.latestWrite = this.latestWrite.then(() => this.writeLatest(merchant, database));
  }

  private async writeLatest(merchant: string, database: Promise<LocalDatabase>): Promise<void> {
    await new Promise((resolve) => setTimeout(resolve, WRITE_DELAY_MS));
    const value = this.unwritten.get(merchant);
    this.unwritten.delete(merchant);
    if (!value) return;
    try {
      await (await database).config.put({ key: CART_KEY, value });
    } catch (error) {
      console.error('The latest cart changes are not in the database. A crash would lose them.', error);
    }
  }

  private async readDatabase(): Promise<CartCopy | undefined> {
    const { config } = await LocalDatabase.getDB();
    return (await config.get(CART_KEY))?.value as CartCopy | undefined;
  }
}
