import { DestroyRef, inject, Service } from '@angular/core';
import { Store } from '@ngxs/store';
import { filter, fromEvent, map, tap } from 'rxjs';
import { answerOf } from '../../core/http/answer-of';
import { isDefined } from '../../core/is-defined';
import { SignedInUser } from '../../core/session/signed-in-user';
import { parseJson } from '../../core/storage/parse-json';
import { LocalKey } from '../../core/storage/storage-keys';
import { StorageService } from '../../core/storage/storage-service';
import { LocalDatabase } from '../../offline/database/local-database';
import { SharedState } from '../../state/shared-state';
import type { SaleCart } from './sale-cart';
import { type CartDetails, linesToText } from './stored-cart';

/** The parts of a cart as JSON strings. The name of each field is also its key in the local storage. */
type CartTexts = Readonly<
  Record<'selectedCustomer' | 'salesmanDetails' | 'cartData' | 'cartDetails', string | null>
>;

/** The user, the register and the shift that a cart belongs to. A field is left out if its value isn't known. */
interface CartOwner {
  readonly userId?: number;
  readonly registerId?: number;
  readonly shiftId?: number;
}

/**
 * Says to whom a stored cart belongs and when it was last changed. The device stores the cart twice: in the local
 * storage and in the database. The time shows which copy is newer.
 */
interface CartStamp extends CartOwner {
  /**
   * The time of the last change, in milliseconds since 1970. Every change increases this value, even if the device's
   * clock was set back.
   */
  readonly changedAt: number;
}

interface CartCopy {
  readonly texts: CartTexts;
  readonly stamp: CartStamp;
}

/**
 * If one of these keys changes in the local storage, another browser tab has changed the cart, and this tab has to load
 * the cart again. `null` means that the whole local storage was cleared.
 */
const watchedKeys = new Set<string | null>([LocalKey.cartDetails, LocalKey.cartStamp, null]);

const CART_KEY = 'cart';
/**
 * How long the app waits after a change of the cart before it writes the cart to the database. This lets the screen
 * update first. If the cart changes again in this time, both changes are written together.
 */
const WRITE_DELAY_MS = 50;
/**
 * The time limit for reading the cart from the database, and for writing it. If reading takes longer, the app restores
 * the cart from the local storage. Each payment waits until the cart has been written, but not longer than this limit.
 */
const DATABASE_LIMIT_MS = 2_000;

/**
 * Stores the cart on the device in two places: in the local storage, which all tabs share, and in an IndexedDB
 * database. The browser may take up to a minute to write the local storage to disk, so a crash can lose the latest
 * changes there. The database still has them.
 */
@Service()
export class CartStorage {
  private readonly storage = inject(StorageService);
  private readonly sharedState = inject(Store);
  private readonly user = inject(SignedInUser);

  /**
   * The carts that haven't been written to the database yet. The key is the value of `LocalKey.userSchema`, which
   * identifies the merchant.
   */
  private readonly unwritten = new Map<string, CartCopy>();
  private latestWrite: Promise<void> = Promise.resolve();

  /** `false` if the local storage was too full for the whole cart when the cart was last saved. */
  isWhole = true;

  /**
   * Emits when another tab has changed the cart. That tab also writes the changed cart to the database. So this tab
   * cancels its own database writes that haven't started yet, because they contain an older cart.
   */
  readonly changedInOtherTab = fromEvent<StorageEvent>(window, 'storage').pipe(
    filter(({ key }) => watchedKeys.has(key)),
    tap(() => this.unwritten.clear()),
    map(() => undefined),
  );

  constructor() {
    // Cancel the database writes that haven't started yet. Tests start the app again without reloading the browser
    // page, and a late write by the old app could then overwrite a newer cart.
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
   * Restores the latest cart from the database after a crash, because the local storage may lack the last changes.
   * Copies the cart to the local storage and returns it, or returns `undefined` if the database has no newer cart.
   * Ignores a cart of another user. The database can still contain one if the app was closed right after that user
   * signed out.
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
   * Whether the stored cart belongs to the current user, register and shift. This can change while the app is open, for
   * example when another device closes the register.
   */
  isOwn(): boolean {
    return this.isSameNow('userId', 'registerId', 'shiftId');
  }

  /**
   * Whether the cart belongs to the current user and register, but the register has been closed and opened again since
   * the cart was stored.
   */
  isFromEarlierShift(): boolean {
    return this.isSameNow('userId', 'registerId') && !this.isSameNow('shiftId');
  }

  /**
   * Waits until the latest changes of the cart are in the database, so that a crash during the payment can't lose them.
   * Stops waiting after `DATABASE_LIMIT_MS`.
   */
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
   * Returns the current user, register and shift. If no register is open on this device, returns the register of the
   * stored cart, because the cashier may open this register again and continue the sale.
   */
  private currentOwner(): CartOwner {
    const { stamp } = this;
    const registerId = parseJson<number>(this.storage.getItem(LocalKey.registerId)) ?? stamp?.registerId;
    const register = this.sharedState.selectSnapshot(SharedState.getRegisterDetails);
    // If another tab has closed the register and opened it again, this tab may still know only the earlier shift, but
    // the stored cart has the ID of the new shift. Later shifts have higher IDs, so use the higher ID.
    const shiftIds = [
      register.id === registerId ? register.shiftId : undefined,
      stamp?.registerId === registerId ? stamp?.shiftId : undefined,
    ].filter(isDefined);
    return {
      userId: this.user.current()?.id ?? stamp?.userId,
      registerId,
      shiftId: shiftIds.length > 0 ? Math.max(...shiftIds) : undefined,
    };
  }

  private nextStamp(): CartStamp {
    return { ...this.currentOwner(), changedAt: Math.max(Date.now(), (this.stamp?.changedAt ?? 0) + 1) };
  }

  private share({ texts, stamp }: CartCopy): void {
    const stored = Object.entries(texts).map(([key, text]) => this.store(key, text));
    this.isWhole = !stored.includes(false);
    // Keep the old time stamp if the local storage had no room for the whole cart. At its next start, the app then sees
    // that the copy of the cart in the database is newer, and restores that copy.
    if (this.isWhole) this.store(LocalKey.cartStamp, JSON.stringify(stamp));
  }

  private store(key: string, text: string | null): boolean {
    if (text !== null) return this.storage.setItem(key, text);
    this.storage.removeItem(key);
    return true;
  }

  /**
   * Writes the cart to the database. Only one write runs at a time. If the cart changes several times during a write,
   * only its latest state is written afterwards.
   */
  private write(copy: CartCopy): void {
    const merchant = this.storage.getItem(LocalKey.userSchema);
    if (merchant === null) return;
    const isScheduled = this.unwritten.has(merchant);
    this.unwritten.set(merchant, copy);
    if (isScheduled) return;
    // Open the database now, not when the write starts. When the user signs out, the app empties the cart, which causes
    // a write, and then deletes the name of the merchant's database. By the time the write starts, the database could
    // no longer be opened.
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
