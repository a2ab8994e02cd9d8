import { computed, signal } from '@angular/core';
import type { ListStatus } from './card-list-component';

/** The first rows of a list, as far as they have been asked for. */
export interface Listing<Row> {
  readonly rows: readonly Row[];
  /** where the next page begins */
  readonly offset: number;
  /** how many there are; infinite while nobody knows */
  readonly total: number;
}

const nothing: Listing<never> = { rows: [], offset: 0, total: 0 };

/** Rows that come page by page, for an `app-card-list`. Only the answer to the latest question counts. */
export abstract class PagedList<Row extends { readonly id: number }> {
  private latest: symbol | undefined;
  /** what the answer to the latest question is added to */
  private base: Listing<Row> = nothing;

  protected readonly listing = signal<Listing<Row>>(nothing);
  readonly status = signal<ListStatus>('loading');
  readonly rows = computed(() => this.listing().rows);
  readonly hasMore = computed(() => this.listing().offset < this.listing().total);

  /** The listing with the page that comes after it, as chosen at the moment of the call. */
  protected abstract withNextPage(shown: Listing<Row>): Promise<Listing<Row>>;

  /** Shows what is chosen now, from its first row on. */
  async show(): Promise<void> {
    this.listing.set(nothing);
    await this.load(nothing);
  }

  /** The rows stay until the new ones are there. */
  async refresh(): Promise<void> {
    await this.load(nothing);
  }

  async loadMore(): Promise<void> {
    if (this.status() !== 'loading' && this.hasMore()) await this.load(this.listing());
  }

  /** Asks again for what could not be loaded. */
  async retry(): Promise<void> {
    await this.load(this.base);
  }

  /** What is known without a question. */
  protected put(listing: Listing<Row>): void {
    this.latest = undefined;
    this.listing.set(listing);
    this.status.set('loaded');
  }

  /** Tells whether the answer is listed now. */
  protected async load(shown: Listing<Row>): Promise<boolean> {
    const load = (this.latest = Symbol());
    this.base = shown;
    this.status.set('loading');
    try {
      const listing = await this.withNextPage(shown);
      if (load !== this.latest) return false;
      this.put(listing);
      return true;
    } catch (error) {
      if (load !== this.latest) return false;
      console.warn('A list can’t be loaded.', error);
      this.status.set('failed');
      return false;
    }
  }
}

/** Rows that have moved down since the page before come again. */
export function withPage<Row extends { readonly id: number }>(
  { rows, offset }: Listing<Row>,
  page: Omit<Listing<Row>, 'offset'>,
): Listing<Row> {
  const known = new Set(rows.map(({ id }) => id));
  const added = page.rows.filter(({ id }) => !known.has(id));
  // A page without rows is the last one, whatever the total says.
  const total = page.rows.length > 0 ? page.total : offset;
  return { rows: [...rows, ...added], total, offset: offset + page.rows.length };
}
