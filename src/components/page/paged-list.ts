import { computed, signal } from '@angular/core';
import type { ListStatus } from './card-list-component';

/** The part of a list that has been loaded so far, from the first row on. */
export interface Listing<Row> {
  readonly rows: readonly Row[];
  /** The position in the back end's list at which the next page starts. */
  readonly offset: number;
  /** The number of rows in the whole list, or `Infinity` if it isn't known. */
  readonly total: number;
}

const nothing: Listing<never> = { rows: [], offset: 0, total: 0 };

/**
 * A list that is loaded page by page, to be shown in an `app-card-list`. Only the answer to the latest request counts.
 */
export abstract class PagedList<Row extends { readonly id: number }> {
  private latest: symbol | undefined;
  /** The rows to which the answer to the latest request is added. */
  private base: Listing<Row> = nothing;

  protected readonly listing = signal<Listing<Row>>(nothing);
  readonly status = signal<ListStatus>('loading');
  readonly rows = computed(() => this.listing().rows);
  readonly hasMore = computed(() => this.listing().offset < this.listing().total);

  /**
   * Loads the next page and returns the given rows together with the new ones. Uses the filters that are set at the
   * moment of the call.
   */
  protected abstract withNextPage(shown: Listing<Row>): Promise<Listing<Row>>;

  /** Clears the list and loads its first page, for example after a filter was changed. */
  async show(): Promise<void> {
    this.listing.set(nothing);
    await this.load(nothing);
  }

  /** Loads the first page again. The old rows stay visible until the new ones have arrived. */
  async refresh(): Promise<void> {
    await this.load(nothing);
  }

  async loadMore(): Promise<void> {
    if (this.status() !== 'loading' && this.hasMore()) await this.load(this.listing());
  }

  /** Repeats the request that has failed. */
  async retry(): Promise<void> {
    await this.load(this.base);
  }

  /** Shows the given rows, and ignores the answer to a request that is still running. */
  protected showListing(listing: Listing<Row>): void {
    this.latest = undefined;
    this.listing.set(listing);
    this.status.set('loaded');
  }

  /**
   * Loads the page after the given rows. Returns `false` if loading has failed or a later request has replaced this
   * one.
   */
  protected async load(shown: Listing<Row>): Promise<boolean> {
    const load = (this.latest = Symbol());
    this.base = shown;
    this.status.set('loading');
    try {
      const listing = await this.withNextPage(shown);
      if (load !== this.latest) return false;
      this.showListing(listing);
      return true;
    } catch (error) {
      if (load !== this.latest) return false;
      console.warn('A list can’t be loaded.', error);
      this.status.set('failed');
      return false;
    }
  }
}

/**
 * Adds a page to the rows that are already loaded. If entries were added in the back end in the meantime, the page
 * repeats some rows, which are left out here.
 */
export function appendPage<Row extends { readonly id: number }>(
  { rows, offset }: Listing<Row>,
  page: Omit<Listing<Row>, 'offset'>,
): Listing<Row> {
  const known = new Set(rows.map(({ id }) => id));
  const added = page.rows.filter(({ id }) => !known.has(id));
  // An empty page is the last one, even if `total` says that there are more rows.
  const total = page.rows.length > 0 ? page.total : offset;
  return { rows: [...rows, ...added], total, offset: offset + page.rows.length };
}
