import { computed, effect, inject, linkedSignal, Service, type Signal, signal } from '@angular/core';
import { OverlayService } from '../../../components/overlays/overlay-service';
import { PrecisionMath, sumOf } from '../../../core/money/precision-math';
import { PaymentUnderWay } from '../../../core/session/payment-under-way';
import { SessionEvents } from '../../../core/session/session-events';
import { ScanUnderWay } from '../../../scanning/scan-under-way';
import { playScanBeep } from '../../play-scan-beep';
import { CartMessageService } from '../cart-message-service';
import { QuotationUnderWay } from '../quotation-under-way';
import { type ItemOrigin, SaleCartService } from '../sale-cart-service';
import type { SellItem } from './sell-item';

/**
 * How long the cashier needs to notice a product in the list of products that couldn't be added. If the sale ends
 * earlier, the product stays in the list.
 */
const READING_MS = 3_000;

interface NamedProduct {
  readonly name: string;
}

/**
 * Whether the product was added to the cart. `undefined` if the cashier typed a search text and changed it before the
 * app had found a product. This case isn't reported as a failure.
 */
type Outcome = boolean | undefined;

/**
 * The sale ID of the cart that a product is added to. For products from a handheld scanner, this is a promise, because
 * the cashier may scan during a payment, when the app doesn't know yet which cart will be open afterwards. The promise
 * resolves to `undefined` if the product can't be added to any cart.
 */
export type TargetCart = string | Promise<string | undefined>;

/**
 * A scan or tap whose product couldn't be added to the cart. Usually the product is a single piece, but in a dialog, the
 * cashier can choose several pieces at once.
 */
interface MissedPiece extends NamedProduct {
  /**
   * The number of this report. Later reports have higher numbers, so the app knows whether the piece was reported before
   * or after another scan began.
   */
  readonly report: number;
  /** The SKU with which the app finds the product again. If there is none, the scanned or typed text. */
  readonly code: string;
  /** The number of pieces, or the weight of a weighed product. */
  readonly quantity: number;
  /** Why the product couldn't be added, in a few translated words. */
  readonly reason?: string;
  /** When the cashier could first see the piece in the list. `undefined` if a dialog has covered the list so far. */
  readonly shownAt?: number;
}

/** All missed pieces of a product. */
export interface MissedProduct extends NamedProduct {
  readonly reason?: string;
  readonly quantity: number;
  readonly pieces: readonly MissedPiece[];
}

/** What a caller of `reportMissed` knows about a product. The name may be the scanned or typed text. */
interface MissedReport extends NamedProduct {
  readonly sku?: string;
  readonly quantity?: number;
  readonly reason?: string;
}

interface PendingProduct {
  /** The product, or the scanned or typed text while the product is still being looked up. */
  readonly product: NamedProduct | string;
  /**
   * The sale ID of the cart that the product will be added to. A product that is scanned during a payment is added to
   * the cart that is open after the payment. Until then, the ID is `undefined`.
   */
  readonly saleId: Signal<string | undefined>;
  readonly ended: Promise<Outcome>;
}

/**
 * Tracks every product that the cashier taps, scans or types, until the product is in the cart. Before the app starts a
 * payment or creates a quotation, it waits until all of these products have been added. Products that couldn't be added
 * are listed on the sell page, so that the cashier notices them.
 */
@Service()
export class PendingProducts {
  private readonly cart = inject(SaleCartService);
  private readonly messages = inject(CartMessageService);
  private readonly scan = inject(ScanUnderWay);
  private readonly overlays = inject(OverlayService);
  private readonly quotation = inject(QuotationUnderWay);
  private readonly payment = inject(PaymentUnderWay);

  private readonly underWay = signal<readonly PendingProduct[]>([]);
  private readonly forThisCart = computed(() =>
    this.underWay().filter(({ saleId }) => (saleId() ?? this.cart.saleId()) === this.cart.saleId()),
  );
  /** Whether the cart contains products. A product that is still being added to the cart counts, too. */
  readonly hasProducts = computed(() => !this.cart.isEmpty() || this.forThisCart().length > 0);
  private readonly awaited = signal(false);
  /**
   * Whether the app is waiting until all products have been added to the cart. The app does this when the cashier taps
   * "Pay", for example, so that the customer pays for all products.
   */
  readonly areAwaited = this.awaited.asReadonly();

  /**
   * Whether the cashier can see the list of products that couldn't be added. The list is on the sell page and on the
   * payment page. The cashier can't see the list behind other dialogs, or while a quotation is loading.
   */
  private readonly isReadable = computed(
    () =>
      this.payment.isUnderWay() || (this.overlays.inFront() === 'nothing' && !this.quotation.isUnderWay()),
  );
  /**
   * The pieces that couldn't be added to the cart, the latest first. When the next cart begins, the list keeps only the
   * products that the cashier hasn't had time to notice, with all of their pieces.
   */
  private readonly missedPieces = linkedSignal<string, readonly MissedPiece[]>({
    source: this.cart.saleId,
    computation: (_, before) => {
      const all = before?.value ?? [];
      const unread = new Set(all.filter((piece) => !isRead(piece)).map(({ name }) => name));
      return all.filter(({ name }) => unread.has(name));
    },
  });
  private lastReport = 0;
  /** The products that couldn't be found or added, the latest first. */
  readonly missedProducts = computed((): readonly MissedProduct[] =>
    [...Map.groupBy(this.missedPieces(), ({ name }) => name)].map(([name, pieces]) => ({
      name,
      reason: pieces[0]?.reason,
      quantity: sumOf(pieces.map(({ quantity }) => quantity)),
      pieces,
    })),
  );

  constructor() {
    inject(SessionEvents).signedOut.subscribe(() => this.forgetMissed());
    effect(() => {
      if (this.isReadable()) this.missedPieces.update((all) => all.map(markAsShown));
    });
  }

  /**
   * Calls `add` to add the product to `cart`, which is the current cart by default. If the product still has to be
   * looked up, `product` is the scanned or typed text. The app doesn't start a payment until `add` has finished. Returns
   * `false` if the product couldn't be added.
   */
  start<Result extends Outcome>(
    product: NamedProduct | string,
    add: (cart: TargetCart, lastReport: number) => Promise<Result>,
    cart: TargetCart = this.cart.saleId(),
  ): Promise<Result | false> {
    const { lastReport } = this;
    const ended = add(cart, lastReport).catch((error: unknown) => {
      const missed = typeof product === 'string' ? { name: product } : product;
      console.error(`The product "${missed.name}" could not be added to the cart.`, error);
      return this.reportMissed(missed);
    });
    const saleId = signal(typeof cart === 'string' ? cart : undefined);
    if (typeof cart !== 'string') void cart.then((known) => saleId.set(known));
    const started = { product, saleId, ended };
    this.underWay.update((others) => [...others, started]);
    void ended.then((isAdded) => {
      this.underWay.update((all) => all.filter((one) => one !== started));
      // If an earlier scan of this code has found no product, the code itself is in the list of missed products. Remove
      // the code, because its product is in the cart now.
      if (isAdded && typeof product === 'string') this.takeFromMissed(product, 1, lastReport);
    });
    return ended;
  }

  isUnderWay(product: NamedProduct): boolean {
    return this.underWay().some((one) => one.product === product);
  }

  /**
   * Waits until all products that the cashier has tapped, scanned or typed are in the cart. Some of them may first need
   * the cashier's answer in a dialog. Returns `false` if a product couldn't be added, so that no payment starts for an
   * incomplete cart. Also returns `false` if another caller is already waiting.
   */
  async whenAllAdded(): Promise<boolean> {
    if (this.awaited()) return false;
    this.awaited.set(true);
    try {
      await this.scan.whenOver();
      let isComplete = true;
      for (let rest = this.forThisCart(); rest.length > 0; rest = this.forThisCart()) {
        const outcomes = await Promise.all(rest.map(({ ended }) => ended));
        isComplete &&= !outcomes.includes(false);
      }
      return isComplete;
    } finally {
      this.awaited.set(false);
    }
  }

  /**
   * Adds an item to the cart and returns whether this succeeded. If the cart refuses the item, shows it with the reason
   * in the list of products that couldn't be added. If the cart accepts the item, takes as many pieces of the same
   * product off this list, because cashiers scan a refused piece again. Pieces that were reported after `lastReport`
   * stay in the list. They are other pieces, which the cashier scanned while this item was being added.
   */
  async put(item: SellItem, origin?: ItemOrigin, lastReport = this.lastReport): Promise<boolean> {
    const { quantity, variant } = item;
    let reason: string | undefined;
    const isAdded = await this.cart.add(item, origin, (refusal) => {
      reason = this.messages.reasonOf(refusal);
    });
    if (!isAdded) return this.reportMissed({ name: variant.name, sku: variant.sku, quantity, reason });
    this.takeFromMissed(variant.name, quantity, lastReport);
    return true;
  }

  /**
   * Shows a product in the list of products that couldn't be added. Also beeps, because the cashier may be looking at
   * the products on the counter and not at the screen.
   */
  reportMissed({ name, sku = name, quantity = 1, reason }: MissedReport): false {
    playScanBeep();
    this.lastReport++;
    const piece = { name, code: sku, quantity, reason, report: this.lastReport };
    this.missedPieces.update((others) => [this.isReadable() ? markAsShown(piece) : piece, ...others]);
    return false;
  }

  /** Takes up to `quantity` pieces with this name off the list of products that couldn't be added. */
  takeFromMissed(name: string, quantity: number, lastReport = this.lastReport): void {
    let rest = quantity;
    this.missedPieces.update((all) =>
      all.flatMap((piece) => {
        if (piece.name !== name || piece.report > lastReport || rest <= 0) return [piece];
        const taken = Math.min(piece.quantity, rest);
        rest = PrecisionMath.subtract(rest, taken);
        const left = PrecisionMath.subtract(piece.quantity, taken);
        return left > 0 ? [{ ...piece, quantity: left }] : [];
      }),
    );
  }

  forgetMissed(): void {
    this.missedPieces.set([]);
  }
}

function markAsShown(piece: MissedPiece): MissedPiece {
  return { shownAt: performance.now(), ...piece };
}

function isRead({ shownAt = Infinity }: MissedPiece): boolean {
  return performance.now() - shownAt >= READING_MS;
}
