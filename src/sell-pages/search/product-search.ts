import { computed, inject, Injectable, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Store } from '@ngxs/store';
import { firstValueFrom, map, skip } from 'rxjs';
import { CommonService } from '../../core/common-service';
import { SharedState } from '../../state/shared-state';
import { DashboardState } from '../../offline/catalogue/state/dashboard-state';
import { GetAllSearchProduct } from '../../offline/catalogue/state/dashboard-state-actions';
import type { ProductVariant } from '../../offline/catalogue/variants/variant-types';
import { OnlineOfflineService } from '../../offline/online-offline-service';
import { SellService } from '../../sale/sell-service';
import { AddProductService } from '../add-product-service';
import { CodeLookUpService, type CodedProduct } from './code-look-up-service';
import { findExact } from './find-exact';
import { isMeant, readSearchText, type SearchQuery } from './search-query';

const PAGE_LENGTH = 15;
const TYPING_PAUSE_MS = 500;

type Answer = readonly ProductVariant[] | 'failed' | 'overtaken';

/**
 * The search of one sell screen, which provides it. A whole code goes into the cart by itself and leaves
 * the field empty for the next one.
 */
@Injectable()
export class ProductSearch {
  private readonly store = inject(Store);
  private readonly sell = inject(SellService);
  private readonly codes = inject(CodeLookUpService);
  private readonly adding = inject(AddProductService);
  private readonly connection = inject(OnlineOfflineService);
  private readonly common = inject(CommonService);

  readonly isOpen = signal(false);
  readonly text = signal('');
  readonly hasText = computed(() => this.text().trim() !== '');
  readonly status = signal<'searching' | 'found' | 'failed'>('searching');
  /** While a newer text is searched, these still stand. */
  readonly results = signal<readonly ProductVariant[]>([]);
  readonly hasMore = signal(false);

  private typingPause: ReturnType<typeof setTimeout> | undefined;
  /** The query that an answer is awaited for. */
  private asked: SearchQuery | undefined;
  /** The query whose results are shown, and how many pages of them. */
  private shown: { readonly query: SearchQuery; readonly pages: number } | undefined;
  private isSubmitted = false;

  constructor() {
    this.connection.connectionChanged
      .pipe(skip(1), takeUntilDestroyed())
      .subscribe(() => this.repeatFailed());
  }

  /** Searches when the typing pauses. */
  type(text: string): void {
    this.text.set(text);
    this.isSubmitted = false;
    this.asked = undefined;
    clearTimeout(this.typingPause);
    if (this.hasText()) this.typingPause = setTimeout(() => void this.search(), TYPING_PAUSE_MS);
    else this.show(undefined, []);
  }

  async search(): Promise<void> {
    const query = this.begin();
    const found = await this.fetchPage(query, 0);
    if (this.asked !== query || found === 'overtaken') return;
    const exact = found.length === 1 && found !== 'failed' ? findExact(found, query.code) : undefined;
    if (exact && isMeant(query, exact)) this.take({ variant: exact, quantity: 1 });
    else this.show(query, found);
  }

  /**
   * Searches at once, by Enter. A scanner that types ends its codes with it and waits for nobody: what
   * it has read is sold even if another code has followed.
   */
  async submit(): Promise<void> {
    if ((this.isSubmitted && this.status() !== 'failed') || !this.hasText()) return;
    this.isSubmitted = true;
    clearTimeout(this.typingPause);
    const query = this.begin();
    const page = this.fetchPage(query, 0);
    const coded = await this.lookUp(query);
    if (coded) {
      this.take(coded, this.asked === query);
      return;
    }
    const found = await page;
    if (this.asked === query && found !== 'overtaken') this.show(query, found);
  }

  async loadMore(): Promise<void> {
    const { shown } = this;
    if (!shown || this.asked) return;
    const found = await this.fetchPage(shown.query, shown.pages);
    if (this.shown !== shown || found === 'overtaken') return;
    if (found === 'failed') {
      await this.common.failureMessage();
      return;
    }
    const known = new Set(this.results().map(({ id }) => id));
    this.results.update((results) => [...results, ...found.filter(({ id }) => !known.has(id))]);
    this.hasMore.set(found.length === PAGE_LENGTH);
    this.shown = { query: shown.query, pages: shown.pages + 1 };
  }

  close(): void {
    this.isOpen.set(false);
    this.type('');
  }

  /** What failed because the network had just gone may be on the device. */
  private repeatFailed(): void {
    if (this.status() === 'failed') void (this.isSubmitted ? this.submit() : this.search());
  }

  private begin(): SearchQuery {
    const query = readSearchText(this.text().trim());
    this.asked = query;
    if (this.status() === 'failed') this.status.set('searching');
    return query;
  }

  private take({ variant, quantity }: CodedProduct, isInField = true): void {
    if (isInField) this.type('');
    this.common.sendAddEventBySearchOrScan(variant, 'add_by_scan');
    void this.adding.add(variant, quantity);
  }

  private show(query: SearchQuery | undefined, found: readonly ProductVariant[] | 'failed'): void {
    const results = found === 'failed' ? [] : found;
    this.asked = undefined;
    this.shown = query && { query, pages: 1 };
    this.results.set(results);
    this.hasMore.set(this.connection.isOnline && results.length === PAGE_LENGTH);
    this.status.set(found === 'failed' ? 'failed' : query ? 'found' : 'searching');
  }

  /** An answer that doesn't come leaves it to the search to say so. */
  private async lookUp(query: SearchQuery): Promise<CodedProduct | undefined> {
    try {
      const coded = await this.codes.find(query.code);
      return coded && isMeant(query, coded.variant) ? coded : undefined;
    } catch (error) {
      console.warn(`${query.code} can’t be looked up.`, error);
      return undefined;
    }
  }

  /** On the device the first page holds everything. */
  private fetchPage({ code }: SearchQuery, page: number): Promise<Answer> {
    const search = {
      query: code,
      limit: PAGE_LENGTH,
      offset: PAGE_LENGTH * page,
      location: this.sell.sellingPoint.stockLocationId,
    };
    const prices = this.store.selectSnapshot(SharedState.getUserPriceConfig);
    const taxes = this.store.selectSnapshot(SharedState.getTaxes);
    const answer = this.store
      .dispatch(new GetAllSearchProduct(search, prices, taxes))
      .pipe(map((): Answer => this.store.selectSnapshot(DashboardState.avialableAllProducts) ?? 'failed'));
    return firstValueFrom(answer, { defaultValue: 'overtaken' });
  }
}
