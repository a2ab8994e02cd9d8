import { computed, effect, inject, linkedSignal, Service, type Signal, signal } from '@angular/core';
import { OverlayService } from '../../../components/overlays/overlay-service';
import { SessionEvents } from '../../../core/session/session-events';
import { ScanUnderWay } from '../../../scanning/scan-under-way';
import { playScanBeep } from '../../play-scan-beep';
import { CartMessageService } from '../cart-message-service';
import { QuotationUnderWay } from '../quotation-under-way';
import { type ItemOrigin, SaleCartService } from '../sale-cart-service';
import type { SellItem } from './sell-item';

/** A product, or the text that the cashier typed or scanned to find a product. */
interface NamedProduct {
  readonly name: string;
}

/** Whether the product was added to the cart. `undefined` if the typed text turned out not to be meant for the cart. */
type Outcome = boolean | undefined;

/**
 * The sale ID of the cart that a product goes into. During a payment, or while a quotation is loading, the next cart
 * isn't known yet, so a scan passes a promise. The promise resolves to `undefined` if the product can't go into any
 * cart.
 */
export type TargetCart = string | Promise<string | undefined>;

/** A product that the cashier scanned or tapped, but that couldn't be added to the cart. */
export interface MissedProduct extends NamedProduct {
  /** The reason in a few words, already translated. */
  readonly reason?: string;
  /** Whether no product has the scanned or typed code. The cashier can tap the code to search for it. */
  readonly isUnknown?: boolean;
}

interface MissedEntry {
  readonly product: MissedProduct;
  /**
   * Whether a dialog, a payment or a loading quotation has hidden this entry from the cashier so far. The product may
   * be meant for the next cart, so the entry isn't removed when that cart begins.
   */
  readonly wasHidden: boolean;
}

interface PendingProduct {
  readonly product: NamedProduct;
  /** The sale ID of the cart that the product is meant for. `undefined` until this is known. */
  readonly saleId: Signal<string | undefined>;
  readonly ended: Promise<Outcome>;
}

/**
 * Tracks the products that are on their way into the cart: taps, scans, and typed text that is still being looked up. A
 * payment or a quotation waits for them before it takes over the cart. Products that can't be added are listed on the
 * sell page, so that the cashier notices them.
 */
@Service()
export class PendingProducts {
  private readonly cart = inject(SaleCartService);
  private readonly messages = inject(CartMessageService);
  private readonly scan = inject(ScanUnderWay);
  private readonly overlays = inject(OverlayService);
  private readonly quotation = inject(QuotationUnderWay);

  private readonly underWay = signal<readonly PendingProduct[]>([]);
  private readonly forThisCart = computed(() =>
    this.underWay().filter(({ saleId }) => (saleId() ?? this.cart.saleId()) === this.cart.saleId()),
  );
  /** Whether the cart contains products or is about to get some. */
  readonly hasProducts = computed(() => !this.cart.isEmpty() || this.forThisCart().length > 0);
  private readonly awaited = signal(false);
  /** Whether a payment, the summary of the cart or a quotation is waiting for products on their way into the cart. */
  readonly areAwaited = this.awaited.asReadonly();

  /**
   * Whether the cashier sees the list of missed products right now. A dialog, a payment or a loading quotation hides
   * the list.
   */
  private readonly isReadable = computed(
    () => this.overlays.inFront() === 'nothing' && !this.cart.isLocked() && !this.quotation.isUnderWay(),
  );
  /**
   * The products that couldn't be added. When the next cart begins, the list keeps only the entries that the cashier
   * hasn't been able to see yet.
   */
  private readonly missedEntries = linkedSignal<string, readonly MissedEntry[]>({
    source: this.cart.saleId,
    computation: (_, before) => (before?.value ?? []).filter(({ wasHidden }) => wasHidden).map(markAsSeen),
  });
  /** The products that couldn't be found or added, the latest first. */
  readonly missedProducts: Signal<readonly MissedProduct[]> = computed(() =>
    this.missedEntries().map(({ product }) => product),
  );

  constructor() {
    inject(SessionEvents).signedOut.subscribe(() => this.forgetMissed());
    effect(() => {
      if (this.isReadable()) this.missedEntries.update((all) => all.map(markAsSeen));
    });
  }

  /**
   * Runs `add` and tracks the product until it is in the cart. By default, the product is meant for the cart that is
   * open at the time of the tap or scan. Returns `false` if the product couldn't be added.
   */
  start<Result extends Outcome>(
    product: NamedProduct,
    add: (cart: TargetCart) => Promise<Result>,
    cart: TargetCart = this.cart.saleId(),
  ): Promise<Result | false> {
    const missedBefore = this.missedProducts();
    const ended = add(cart).catch((error: unknown) => {
      console.error(`The product "${product.name}" could not be added to the cart.`, error);
      return this.reportMissed({ name: product.name });
    });
    const saleId = signal(typeof cart === 'string' ? cart : undefined);
    if (typeof cart !== 'string') void cart.then((known) => saleId.set(known));
    const started = { product, saleId, ended };
    this.underWay.update((others) => [...others, started]);
    void ended.then((isAdded) => {
      this.underWay.update((all) => all.filter((one) => one !== started));
      // Remove only earlier entries: another scan of the same product may have been refused in the meantime.
      if (isAdded) this.forget(product, missedBefore);
    });
    return ended;
  }

  isUnderWay(product: NamedProduct): boolean {
    return this.underWay().some((one) => one.product === product);
  }

  /**
   * Waits until all products on their way into this cart are added, even if the cashier first has to finish a dialog.
   * Returns `false` if a product couldn't be added, because the cashier then has to check the cart. Also returns
   * `false` if another caller is already waiting.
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

  /** Adds an item to the cart. If the cart refuses it, lists it as missed with the reason and returns `false`. */
  async put(item: SellItem, origin?: ItemOrigin): Promise<boolean> {
    const { name } = item.variant;
    const missedBefore = this.missedProducts();
    let reason: string | undefined;
    const isAdded = await this.cart.add(item, origin, (refusal) => {
      reason = this.messages.reasonOf(refusal);
    });
    if (!isAdded) return this.reportMissed({ name, reason });
    this.forget({ name }, missedBefore);
    return true;
  }

  /**
   * Adds a product to the list of missed products and beeps, because the cashier may be looking at the products and not
   * at the screen.
   */
  reportMissed(missed: MissedProduct): false {
    playScanBeep();
    this.forget(missed);
    const entry = { product: missed, wasHidden: !this.isReadable() };
    this.missedEntries.update((others) => [entry, ...others]);
    return false;
  }

  /**
   * Removes a product from the list of missed products, because it's in the cart by now or is being looked up again.
   * Only removes the entries in `among`, so that the caller can keep later entries.
   */
  forget({ name }: NamedProduct, among = this.missedProducts()): void {
    this.missedEntries.update((all) =>
      all.filter(({ product }) => product.name !== name || !among.includes(product)),
    );
  }

  forgetMissed(): void {
    this.missedEntries.set([]);
  }
}

function markAsSeen(entry: MissedEntry): MissedEntry {
  return entry.wasHidden ? { ...entry, wasHidden: false } : entry;
}
