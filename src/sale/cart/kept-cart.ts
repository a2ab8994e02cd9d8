import { DestroyRef, inject, Service } from '@angular/core';
import { filter, fromEvent, map, tap } from 'rxjs';
import { answerOf } from '../../core/http/answer-of';
import { SignedInUser } from '../../core/session/signed-in-user';
import { parseJson } from '../../core/storage/parse-json';
import { LocalKey } from '../../core/storage/storage-keys';
import { StorageService } from '../../core/storage/storage-service';
import { LocalDatabase } from '../../offline/database/local-database';
import type { SaleCart } from './sale-cart';
import { type CartDetails, linesToText } from './stored-cart';

/** The cart as the device keeps it, by the keys of the local store. */
type CartTexts = Readonly<
  Record<'selectedCustomer' | 'salesmanDetails' | 'cartData' | 'cartDetails', string | null>
>;

/** Whose cart it is, and which of two copies is the newer one. */
interface CartStamp {
  readonly userId?: number;
  readonly registerId?: number;
  /** The time of the change; where the clock was set back, just more than that of the change before. */
  readonly changedAt: number;
}

interface CartCopy {
  readonly texts: CartTexts;
  readonly stamp: CartStamp;
}

/** Other tabs hear of the cart by these, which are stored after its lines, or by null, for all keys. */
const toldKeys = new Set<string | null>([
  LocalKey.selectedCustomer,
  LocalKey.salesmanDetails,
  LocalKey.cartDetails,
  null,
]);

const PLACE = 'cart';
/** By then a change is on the screen, and those that follow fast are written together with it. */
const DRAWING_MS = 50;
/** A database without an answer holds up neither a start nor a customer for longer. */
const DATABASE_LIMIT_MS = 2_000;

/**
 * Keeps the cart on the device, twice: the local store shares it with the other tabs, but reaches the disk up to a
 * minute late; the merchant's database has all of it after a crash, too.
 */
@Service()
export class KeptCart {
  private readonly storage = inject(StorageService);
  private readonly user = inject(SignedInUser);

  /** What the databases don't have yet, by their merchant. */
  private readonly unwritten = new Map<string, CartCopy>();
  private latestWrite: Promise<void> = Promise.resolve();

  /** Another tab has changed the cart, and brings it into the database itself. */
  readonly changedElsewhere = fromEvent<StorageEvent>(window, 'storage').pipe(
    filter(({ key }) => toldKeys.has(key)),
    tap(() => this.unwritten.clear()),
    map(() => undefined),
  );

  constructor() {
    // A write that waits for its turn would bring this cart back into an app that has been started since.
    inject(DestroyRef).onDestroy(() => this.unwritten.clear());
  }

  keep({ lines, customer, salesman, ...details }: SaleCart, saleId: string): void {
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

  /** What all tabs have. */
  read(): CartTexts {
    return {
      selectedCustomer: this.storage.getItem(LocalKey.selectedCustomer),
      salesmanDetails: this.storage.getItem(LocalKey.salesmanDetails),
      cartData: this.storage.getItem(LocalKey.cartData),
      cartDetails: this.storage.getItem(LocalKey.cartDetails),
    };
  }

  /** After a crash: the cart that the local store has lost, and gets back. */
  async recover(): Promise<CartTexts | undefined> {
    await this.user.find();
    try {
      const written = await answerOf(this.readDatabase(), DATABASE_LIMIT_MS);
      if (!written || written.stamp.changedAt <= (this.stamp?.changedAt ?? 0)) return undefined;
      this.share(written);
      return written.texts;
    } catch (error) {
      console.error('After a crash the cart may lack what was changed last.', error);
      return undefined;
    }
  }

  /** A cart belongs to its user and register, also after that was closed elsewhere. */
  isOwn(): boolean {
    const now = this.nextStamp();
    const { userId = now.userId, registerId = now.registerId } = this.stamp ?? now;
    return userId === now.userId && registerId === now.registerId;
  }

  /** Settles once the database has the cart as it is now, or takes too long. */
  async whenWritten(): Promise<void> {
    await answerOf(this.latestWrite, DATABASE_LIMIT_MS).catch((error: unknown) =>
      console.warn('A crash would lose what was changed last in the cart.', error),
    );
  }

  private get stamp(): CartStamp | null {
    return parseJson<CartStamp>(this.storage.getItem(LocalKey.cartStamp));
  }

  /** Where the device has no register at the moment, that of the last change may still be opened again. */
  private nextStamp(): CartStamp {
    const { stamp } = this;
    return {
      userId: this.user.current()?.id ?? stamp?.userId,
      registerId: parseJson<number>(this.storage.getItem(LocalKey.registerId)) ?? stamp?.registerId,
      changedAt: Math.max(Date.now(), (stamp?.changedAt ?? 0) + 1),
    };
  }

  private share({ texts, stamp }: CartCopy): void {
    const stored = Object.entries(texts).map(([key, text]) => this.store(key, text));
    // For want of room some of it may be older.
    if (!stored.includes(false)) this.store(LocalKey.cartStamp, JSON.stringify(stamp));
  }

  private store(key: string, text: string | null): boolean {
    if (text !== null) return this.storage.setItem(key, text);
    this.storage.removeItem(key);
    return true;
  }

  /** One write at a time: whatever changes meanwhile is in the next one. */
  private write(copy: CartCopy): void {
    const merchant = this.storage.getItem(LocalKey.userSchema);
    if (merchant === null) return;
    const isScheduled = this.unwritten.has(merchant);
    this.unwritten.set(merchant, copy);
    if (isScheduled) return;
    // Not later: a sign-out empties the cart, and then forgets the merchant.
    const database = LocalDatabase.getDB();
    this.latestWrite = this.latestWrite.then(() => this.writeLatest(merchant, database));
  }

  private async writeLatest(merchant: string, database: Promise<LocalDatabase>): Promise<void> {
    await new Promise((resolve) => setTimeout(resolve, DRAWING_MS));
    const value = this.unwritten.get(merchant);
    this.unwritten.delete(merchant);
    if (!value) return;
    try {
      await (await database).config.put({ key: PLACE, value });
    } catch (error) {
      console.error('A crash would lose what was changed last in the cart.', error);
    }
  }

  private async readDatabase(): Promise<CartCopy | undefined> {
    const { config } = await LocalDatabase.getDB();
    return (await config.get(PLACE))?.value as CartCopy | undefined;
  }
}
