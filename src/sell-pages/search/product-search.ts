import { computed, DestroyRef, inject, Injectable, signal } from '@angular/core';
import { endWith, type Observable, of, Subject, switchMap, takeUntil, timer } from 'rxjs';
import { CommonService } from '../../core/common-service';
import { renewAll } from '../../offline/catalogue/renew-all';
import type { ProductVariant } from '../../products/variant-types';
import { Analytics } from '../../platform/clouds/analytics';
import { Device } from '../../platform/device/device';
import { StartedAdds } from '../../sale/cart/adding/started-adds';
import { AddProductService } from '../add-product-service';
import { CodeLookUpService, type CodedProduct } from './code-look-up-service';
import { findExact } from './find-exact';
import { readSearchText, type SearchQuery } from './search-query';
import { type FoundProducts, TextLookUpService } from './text-look-up-service';

const TYPING_PAUSE_MS = 500;

type Answer = FoundProducts | 'failed' | 'overtaken';

/**
 * The search of one sell screen, which provides it. A whole code goes into the cart by itself and leaves
 * the field empty for the next one.
 */
@Injectable()
export class ProductSearch {
  private readonly texts = inject(TextLookUpService);
  private readonly codes = inject(CodeLookUpService);
  private readonly started = inject(StartedAdds);
  private readonly adding = inject(AddProductService);
  private readonly common = inject(CommonService);
  private readonly analytics = inject(Analytics);
  private readonly device = inject(Device);

  readonly isOpen = signal(false);
  readonly text = signal('');
  readonly hasText = computed(() => this.text().trim() !== '');
  readonly status = signal<'searching' | 'found' | 'failed'>('searching');
  /** While a newer text is searched, these still stand. */
  readonly results = signal<readonly ProductVariant[]>([]);
  readonly hasMore = signal(false);

  /** Ends with the text that is in the field. */
  private typed = new Subject<void>();
  private isSubmitted = false;
  /** The query whose results are shown, and how many pages of them. */
  private shown: { readonly query: SearchQuery; readonly pages: number } | undefined;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.typed.next());
  }

  /** Searches when the typing pauses. */
  type(text: string): void {
    this.typed.next();
    this.typed = new Subject();
    this.text.set(text);
    this.isSubmitted = false;
    if (this.hasText()) this.begin(timer(TYPING_PAUSE_MS));
    else this.show('nothing');
  }

  /** A scanner that fills the field writes the same code for the next piece: no other text, but typed anew. */
  hearInput(): void {
    if (this.isSubmitted) this.type(this.text());
  }

  search(): void {
    this.typed.next();
    this.begin(of(undefined));
  }

  /**
   * Searches at once, by Enter. A scanner that types ends its codes with it and waits for nobody: what
   * it has read is sold even if another code has followed.
   */
  submit(text: string): void {
    // The field may hold more than was heard of while the page stood still.
    if (text !== this.text()) this.type(text);
    if (this.isSubmitted || !this.hasText()) return;
    this.isSubmitted = true;
    this.typed.next();
    this.begin(of(undefined), true);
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
      console.warn('The next products can’t be searched.', error);
      await this.common.failureMessage();
    }
  }

  close(): void {
    this.isOpen.set(false);
    this.type('');
  }

  /** Until there is an answer, the text may be something for the cart. */
  private begin(pause: Observable<unknown>, isEntered = false): void {
    const { typed } = this;
    const text = this.text().trim();
    // Asked first: whoever scans waits for the code alone.
    const code = isEntered ? this.codes.find(readSearchText(text)[0].text) : undefined;
    const answer = this.find(text, pause);
    if (this.results().length === 0) this.status.set('searching');
    void this.started.start({ name: text }, async (cart) => {
      const coded = (await code) ?? exactIn(await answer);
      if (coded) {
        if (this.typed === typed) this.type('');
        this.common.sendAddEventBySearchOrScan(coded.variant, 'add_by_scan');
        return this.adding.add(coded.variant, coded.quantity, cart);
      }
      const found = await answer;
      if (isEntered && (typeof found === 'string' || found.products.length === 0))
        this.started.miss({ name: text, isUnknown: true });
      if (found === 'overtaken') return isEntered ? false : undefined;
      this.show(found);
      return false;
    });
  }

  /** The first answer. What comes after it completes the list, should it be shown. */
  private find(text: string, pause: Observable<unknown>): Promise<Answer> {
    const answers = pause.pipe(
      switchMap(() => {
        if (!this.device.isDesktop) this.analytics.logEvent('search', { value: text });
        return this.texts.find(text);
      }),
      endWith('failed' as const),
      takeUntil(this.typed),
      endWith('overtaken' as const),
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
    // Enter tries it again.
    if (found === 'failed') this.isSubmitted = false;
  }

  private complete({ products, hasMore }: FoundProducts): void {
    this.results.update((results) => renewAll(results, products));
    this.hasMore.set(hasMore);
  }
}

function exactIn(found: Answer): CodedProduct | undefined {
  const variant = typeof found === 'object' ? findExact(found.products, found.query.text) : undefined;
  return variant && { variant, quantity: 1 };
}
