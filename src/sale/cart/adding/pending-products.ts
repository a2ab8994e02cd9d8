import { computed, effect, inject, linkedSignal, Service, type Signal, signal } from '@angular/core';
import { OverlayService } from '../../../components/overlays/overlay-service';
import { SessionEvents } from '../../../core/session/session-events';
import { ScanUnderWay } from '../../../scanning/scan-under-way';
import { playScanBeep } from '../../play-scan-beep';
import { CartMessageService } from '../cart-message-service';
import { QuotationUnderWay } from '../quotation-under-way';
import { type ItemOrigin, SaleCartService } from '../sale-cart-service';
import type { SellItem } from './sell-item';

/**
 * A product that is being added to the cart. While the product is still being looked up, `name` is the text that the
 * cashier typed or scanned.
 */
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

/** A product that the cashier scanned or tapped, but that couldn't be added to the cart. */
export interface MissedProduct extends NamedProduct {
  /** Why the product couldn't be added, in a few translated words. */
  readonly reason?: string;
  /**
   * `true` if no product has the scanned or typed code. The sell page then shows a button with this code. A tap on the
   * button starts a search for the code.
   */
  readonly isUnknown?: boolean;
}

interface MissedEntry {
  readonly product: MissedProduct;
  /**
   * `true` if the cashier can't have seen the notice "not added to the cart" yet, for example because a dialog covered
   * it. In that case, the notice stays on the sell page when the next cart begins.
   */
  readonly wasHidden: boolean;
}

interface PendingProduct {
  readonly product: NamedProduct;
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
   * Whether the cashier can see the list of products that couldn't be added. The list is hidden behind dialogs, during
   * a payment, and while a quotation is loading.
   */
  private readonly isReadable = computed(
    () => this.overlays.inFront() === 'nothing' && !this.cart.isLocked() && !this.quotation.isUnderWay(),
  );
  /**
   * The products that couldn't be added to the cart. An entry that the cashier hasn't been able to see yet is kept when
   * the next cart begins. All other entries are removed then.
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
   * Calls `add` to add the product to `cart`, which is the current cart by default. The app doesn't start a payment
   * until `add` has finished. Returns `false` if the product couldn't be added.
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
      // If the product is now in the cart, remove it from the list of products that couldn't be added. But if another
      // scan of the same product has failed in the meantime, keep the entry of that scan.
      if (isAdded) this.forget(product, missedBefore);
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
   * in the list of products that couldn't be added.
   */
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
   * Shows a product in the list of products that couldn't be added. Also beeps, because the cashier may be looking at
   * the products on the counter and not at the screen.
   */
  reportMissed(missed: MissedProduct): false {
    playScanBeep();
    this.forget(missed);
    const entry = { product: missed, wasHidden: !this.isReadable() };
    this.missedEntries.update((others) => [entry, ...others]);
    return false;
  }

  /**
   * Removes a product from the list of products that couldn't be added. This is done, for example, once the product is
   * in the cart after all. Only the entries in `among` are removed; by default, all entries for the product.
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
