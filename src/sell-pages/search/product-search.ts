import { computed, DestroyRef, inject, Injectable, signal } from '@angular/core';
import { takeUntilDestroyed, toObservable } from '@angular/core/rxjs-interop';
import { endWith, type Observable, of, skip, Subject, switchMap, takeUntil, timer } from 'rxjs';
import { MessageService } from '../../core/messages/message-service';
import { UsageEvents } from '../../core/session/usage-events';
import { updateInPlace } from '../../offline/catalogue/update-in-place';
import { Analytics } from '../../platform/clouds/analytics';
import { Device } from '../../platform/device/device';
import type { ProductVariant } from '../../products/variant-types';
import { PendingProducts } from '../../sale/cart/adding/pending-products';
import { SaleCartService } from '../../sale/cart/sale-cart-service';
import { AddProductService } from '../add-product-service';
import { CodeLookUpService, type CodedProduct } from './code-look-up-service';
import { findExact } from './find-exact';
import { readSearchText, type SearchQuery } from './search-query';
import { type FoundProducts, TextLookUpService } from './text-look-up-service';

const TYPING_PAUSE_MS = 500;

type Answer = FoundProducts | 'failed' | 'replaced';

/**
 * The product search of a sell page. Each sell page has its own instance. If the text in the search field is the
 * complete code of a product, the search adds this product to the cart and clears the field for the next code.
 */
@Injectable()
export class ProductSearch {
  private readonly texts = inject(TextLookUpService);
  private readonly codes = inject(CodeLookUpService);
  private readonly pendingProducts = inject(PendingProducts);
  private readonly adding = inject(AddProductService);
  private readonly messages = inject(MessageService);
  private readonly usage = inject(UsageEvents);
  private readonly analytics = inject(Analytics);
  private readonly device = inject(Device);

  readonly isOpen = signal(false);
  readonly text = signal('');
  readonly hasText = computed(() => this.text().trim() !== '');
  readonly status = signal<'searching' | 'found' | 'failed'>('searching');
  /** The products that the last search found. They stay visible while the next search is running. */
  readonly results = signal<readonly ProductVariant[]>([]);
  readonly hasMore = signal(false);

  /** Emits to cancel the current search, for example when the text changes. */
  private cancelled = new Subject<void>();
  private isSubmitted = false;
  /** The query whose results are shown, and the number of pages of results that have been loaded. */
  private shown: { readonly query: SearchQuery; readonly pages: number } | undefined;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.cancelled.next());
    // Close the search when a sale ends. Otherwise, its results would hide the next customer's cart.
    toObservable(inject(SaleCartService).saleId)
      .pipe(skip(1), takeUntilDestroyed())
      .subscribe(() => this.close());
  }

  /**
   * Searches for `text` as soon as the user has stopped typing for a moment. Call this whenever the text in the search
   * field changes.
   */
  type(text: string): void {
    this.cancelled.next();
    this.cancelled = new Subject();
    this.text.set(text);
    this.isSubmitted = false;
    if (this.hasText()) this.startSearch(timer(TYPING_PAUSE_MS));
    else this.show('nothing');
  }

  /**
   * Starts a new search if the user types or scans again after a search has been submitted with Enter. Call this for
   * every input event, even if the text stays the same: when a product is scanned twice, the second scan doesn't change
   * the text, but must still add the product.
   */
  onInput(): void {
    if (this.isSubmitted) this.type(this.text());
  }

  search(): void {
    this.cancelled.next();
    this.startSearch(of(undefined));
  }

  /**
   * Searches without a delay, because the user has pressed Enter. If the text is the code of a product, the search adds
   * this product to the cart.
   *
   * Scanners send an Enter after each code, and may send the next code before the search for the first one has
   * finished. So a search adds its product to the cart even if another search has started in the meantime.
   */
  submit(text: string): void {
    // Use the latest text of the search field for the search. On a busy device, `this.text()` may not contain the last
    // characters yet.
    if (text !== this.text()) this.type(text);
    if (this.isSubmitted || !this.hasText()) return;
    this.isSubmitted = true;
    this.cancelled.next();
    this.startSearch(of(undefined), true);
  }

  async loadMore(): Promise<void> {
    const { shown } = this;
    if (!shown) return;
    try {
      const found = await this.texts.findMore(shown.query, shown.pages);
      if (this.shown !== shown) return;
      this.complete(found);
      this.shown = { query: shown.query, pages: shown.pages + 1 };
    } catch (error) {
      console.warn('More search results could not be loaded.', error);
      await this.messages.failure();
    }
  }

  close(): void {
    this.isOpen.set(false);
    this.type('');
  }

  /**
   * Removes the search results, so that the cashier sees the scanned product in the cart. Doesn't cancel a running
   * search, because its text may be the code of another product that has to be added, too.
   */
  clearForScan(): void {
    this.cancelled = new Subject();
    this.type('');
  }

  /**
   * Starts a search. If the cashier taps "Pay" in the meantime, the payment waits for the result, because the text may
   * be the code of a product that the customer wants to buy.
   */
  private startSearch(pause: Observable<unknown>, isEntered = false): void {
    const { cancelled } = this;
    const text = this.text().trim();
    // Look up a scanned code before searching for the text, so that the product is in the cart as soon as possible. A
    // scanner types the code and then Enter, so any text that ends with Enter may be a scanned code.
    const code = isEntered ? this.codes.find(readSearchText(text)[0].text) : undefined;
    const answer = this.find(text, pause);
    if (this.results().length === 0) this.status.set('searching');
    void this.pendingProducts.start(text, async (cart) => {
      const coded = (await code) ?? exactIn(await answer);
      if (coded) {
        if (this.cancelled === cancelled) this.type('');
        this.usage.addedBySearchOrScan(coded.variant, 'add_by_scan');
        return this.adding.add(coded.variant, coded.quantity, cart);
      }
      const found = await answer;
      if (isEntered && (typeof found === 'string' || found.products.length === 0))
        this.pendingProducts.reportMissed({ name: text });
      if (found === 'replaced' || this.cancelled !== cancelled) return isEntered ? false : undefined;
      this.show(found);
      return false;
    });
  }

  /**
   * Searches for the text in the back end, and also on the device if the back end is slow. Returns the results that
   * arrive first. If these come from the device, the page updates them when the back end's results arrive, unless
   * another search has started.
   */
  private find(text: string, pause: Observable<unknown>): Promise<Answer> {
    const answers = pause.pipe(
      switchMap(() => {
        if (!this.device.isDesktop) this.analytics.logEvent('search', { value: text });
        return this.texts.find(text);
      }),
      endWith('failed' as const),
      takeUntil(this.cancelled),
      endWith('replaced' as const),
    );
    return new Promise((resolve) => {
      answers.subscribe((answer) => {
        if (typeof answer === 'object' && answer.query === this.shown?.query) this.complete(answer);
        resolve(answer);
      });
    });
  }

  private show(found: FoundProducts | 'failed' | 'nothing'): void {
    const isList = typeof found === 'object';
    this.shown = isList ? { query: found.query, pages: 1 } : undefined;
    this.results.set(isList ? found.products : []);
    this.hasMore.set(isList && found.hasMore);
    this.status.set(isList ? 'found' : found === 'failed' ? 'failed' : 'searching');
    // After a failed search, Enter starts the same search again.
    if (found === 'failed') this.isSubmitted = false;
  }

  private complete({ products, hasMore }: FoundProducts): void {
    this.results.update((results) => updateInPlace(results, products));
    this.hasMore.set(hasMore);
  }
}

function exactIn(found: Answer): CodedProduct | undefined {
  const variant = typeof found === 'object' ? findExact(found.products, found.query.text) : undefined;
  return variant && { variant, quantity: 1 };
}
