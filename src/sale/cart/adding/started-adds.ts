import { computed, effect, inject, linkedSignal, Service, type Signal, signal } from '@angular/core';
import { OverlayService } from '../../../components/overlays/overlay-service';
import { SessionEvents } from '../../../core/session/session-events';
import { ScanUnderWay } from '../../../scanning/scan-under-way';
import { playScanBeep } from '../../play-scan-beep';
import { CartMessageService } from '../cart-message-service';
import { QuotationUnderWay } from '../quotation-under-way';
import { type ItemOrigin, SaleCartService } from '../sale-cart-service';
import type { SellItem } from './sell-item';

/** A product, or what was typed or scanned for one. */
interface Goods {
  readonly name: string;
}

/** Whether all of it is in the cart; undefined when it wasn't meant for it after all. */
type Outcome = boolean | undefined;

/**
 * The cart that something is meant for: its id, or a promise of it while the last customer's payment or a quotation is
 * in the way. Undefined when it goes into no cart after all.
 */
export type MeantCart = string | Promise<string | undefined>;

/** What isn't in the cart, though somebody scanned or tapped it. */
export interface MissedGoods extends Goods {
  /** a few words, translated */
  readonly reason?: string;
  /** Nobody knows the code: it can be searched, or made a product. */
  readonly isUnknown?: boolean;
}

interface NamedGoods {
  readonly goods: MissedGoods;
  /** Nobody could read it yet, under a dialog, a payment or a quotation that loads: its goods may be for the next cart. */
  readonly isUnread: boolean;
}

interface StartedAdd {
  readonly goods: Goods;
  /** undefined as long as nobody knows */
  readonly saleId: Signal<string | undefined>;
  readonly ended: Promise<Outcome>;
}

/**
 * What is on its way into the cart: taps, scans, and text in the search field that has no answer yet. Whoever
 * takes the cart away waits for it. What doesn't get there is named until the cashier has read it.
 */
@Service()
export class StartedAdds {
  private readonly cart = inject(SaleCartService);
  private readonly messages = inject(CartMessageService);
  private readonly scan = inject(ScanUnderWay);
  private readonly overlays = inject(OverlayService);
  private readonly quotation = inject(QuotationUnderWay);

  private readonly underWay = signal<readonly StartedAdd[]>([]);
  private readonly forThisCart = computed(() =>
    this.underWay().filter(({ saleId }) => (saleId() ?? this.cart.saleId()) === this.cart.saleId()),
  );
  /** Something is in the cart, or on its way into it. */
  readonly hasGoods = computed(() => !this.cart.isEmpty() || this.forThisCart().length > 0);
  private readonly awaited = signal(false);
  /** Somebody waits for them. */
  readonly areAwaited = this.awaited.asReadonly();

  /** What is named now, the cashier reads at once. */
  private readonly isReadable = computed(
    () => this.overlays.inFront() === 'nothing' && !this.cart.isLocked() && this.quotation.isOver(),
  );
  /** They go with their cart, but for those that nobody could read before. */
  private readonly missedGoods = linkedSignal<string, readonly NamedGoods[]>({
    source: this.cart.saleId,
    computation: (_, before) => (before?.value ?? []).filter(({ isUnread }) => isUnread).map(asRead),
  });
  /** What couldn't be found or added; the latest first. */
  readonly missed: Signal<readonly MissedGoods[]> = computed(() =>
    this.missedGoods().map(({ goods }) => goods),
  );

  constructor() {
    inject(SessionEvents).signedOut.subscribe(() => this.forgetMissed());
    effect(() => {
      if (this.isReadable()) this.missedGoods.update((all) => all.map(asRead));
    });
  }

  /** Begins with the tap or scan, and is for the cart of that moment unless another one is meant. */
  start<Result extends Outcome>(
    goods: Goods,
    add: (cart: MeantCart) => Promise<Result>,
    cart: MeantCart = this.cart.saleId(),
  ): Promise<Result | false> {
    const missedBefore = this.missed();
    const ended = add(cart).catch((error: unknown) => {
      console.error(`${goods.name} can’t be added.`, error);
      return this.miss({ name: goods.name });
    });
    const saleId = signal(typeof cart === 'string' ? cart : undefined);
    if (typeof cart !== 'string') void cart.then((known) => saleId.set(known));
    const started = { goods, saleId, ended };
    this.underWay.update((others) => [...others, started]);
    void ended.then((isAdded) => {
      this.underWay.update((all) => all.filter((one) => one !== started));
      // Another one may have been refused meanwhile.
      if (isAdded) this.forget(goods, missedBefore);
    });
    return ended;
  }

  isUnderWay(goods: Goods): boolean {
    return this.underWay().some((one) => one.goods === goods);
  }

  /** Settles when all of them have ended, dialogs included. False when the cashier has to look at the cart again. */
  async allIn(): Promise<boolean> {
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

  /** Whether the item is in the cart now. What the cart refuses is named. */
  async put(item: SellItem, origin?: ItemOrigin): Promise<boolean> {
    const { name } = item.variant;
    const missedBefore = this.missed();
    let reason: string | undefined;
    const isAdded = await this.cart.add(item, origin, (refusal) => {
      reason = this.messages.reasonOf(refusal);
    });
    if (!isAdded) return this.miss({ name, reason });
    this.forget({ name }, missedBefore);
    return true;
  }

  /** Tells a cashier who looks at the goods what isn't in the cart. */
  miss(missed: MissedGoods): false {
    playScanBeep();
    this.forget(missed);
    const named = { goods: missed, isUnread: !this.isReadable() };
    this.missedGoods.update((others) => [named, ...others]);
    return false;
  }

  /** Names them no longer: they are in the cart now, or looked for. `among` leaves out what was missed later. */
  forget({ name }: Goods, among = this.missed()): void {
    this.missedGoods.update((all) =>
      all.filter(({ goods }) => goods.name !== name || !among.includes(goods)),
    );
  }

  forgetMissed(): void {
    this.missedGoods.set([]);
  }
}

function asRead(named: NamedGoods): NamedGoods {
  return named.isUnread ? { ...named, isUnread: false } : named;
}
