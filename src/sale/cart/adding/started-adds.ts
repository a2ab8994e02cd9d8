import { computed, inject, Service, signal } from '@angular/core';
import { SessionEvents } from '../../../core/session/session-events';
import { playScanBeep } from '../../play-scan-beep';
import { SaleCartService } from '../sale-cart-service';

/** A product, or what was typed or scanned for one. */
interface Goods {
  readonly name: string;
}

/** Whether all of it is in the cart; undefined when it wasn't meant for it after all. */
type Outcome = boolean | undefined;

interface StartedAdd {
  readonly goods: Goods;
  readonly saleId: string;
  readonly ended: Promise<Outcome>;
}

/**
 * What is on its way into the cart: taps, scans, and text in the search field that has no answer yet. Whoever
 * takes the cart away waits for it.
 */
@Service()
export class StartedAdds {
  private readonly cart = inject(SaleCartService);

  private readonly underWay = signal<readonly StartedAdd[]>([]);
  private readonly forThisCart = computed(() =>
    this.underWay().filter(({ saleId }) => saleId === this.cart.saleId()),
  );
  private readonly awaited = signal(false);
  private readonly missedNames = signal<readonly string[]>([]);

  /** Something is in the cart, or on its way into it. */
  readonly hasGoods = computed(() => !this.cart.isEmpty() || this.forThisCart().length > 0);
  /** Somebody waits for them. */
  readonly areAwaited = this.awaited.asReadonly();
  /** What couldn't be found or added, until the cashier has read it; the latest first. */
  readonly missed = this.missedNames.asReadonly();

  constructor() {
    inject(SessionEvents).signedOut.subscribe(() => this.forgetMissed());
  }

  /** Begins with the tap or scan, and is for the cart of that moment: `add` gets its id. */
  start<Result extends Outcome>(
    goods: Goods,
    add: (saleId: string) => Promise<Result>,
    saleId = this.cart.saleId(),
  ): Promise<Result | false> {
    const ended = add(saleId).catch((error: unknown) => {
      console.error(`${goods.name} can’t be added.`, error);
      return this.miss(goods.name);
    });
    const started = { goods, saleId, ended };
    this.underWay.update((others) => [...others, started]);
    void ended.then((isAdded) => {
      this.underWay.update((all) => all.filter((one) => one !== started));
      if (isAdded) this.missedNames.update((names) => names.filter((name) => name !== goods.name));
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

  /** Tells a cashier who looks at the goods what isn't in the cart. */
  miss(name: string): false {
    playScanBeep();
    this.missedNames.update((names) => [name, ...names.filter((other) => other !== name)]);
    return false;
  }

  forgetMissed(): void {
    this.missedNames.set([]);
  }
}
