import { computed, signal } from '@angular/core';
import type { ListStatus } from './card-list-component';

/** The part of a long list that the app has loaded so far. */
export interface Listing<Row> {
  readonly rows: readonly Row[];
  /** The position in the back end's list at which the next page starts. */
  readonly offset: number;
  /** The number of rows in the whole list, or `Infinity` if it isn't known. */
  readonly total: number;
}

const nothing: Listing<never> = { rows: [], offset: 0, total: 0 };

/**
 * A list that is loaded page by page and shown in an `app-card-list`. If several requests are running, only the
 * response to the latest one is used.
 */
export abstract class PagedList<Row extends { readonly id: number }> {
  private latest: symbol | undefined;
  /**
   * The rows to which the latest request adds the next page. If that request fails, `retry` uses `base.offset` to
   * request the same page again.
   */
  private base: Listing<Row> = nothing;

  protected readonly listing = signal<Listing<Row>>(nothing);
  readonly status = signal<ListStatus>('loading');
  readonly rows = computed(() => this.listing().rows);
  readonly hasMore = computed(() => this.listing().offset < this.listing().total);

  /** Loads the page that follows the rows in `shown`, using the current filters. Returns all rows, old and new. */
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

  /** Loads the page of the list that couldn't be loaded before. Call this when the user taps "Retry". */
  async retry(): Promise<void> {
    await this.load(this.base);
  }

  /** Shows the given rows. If a request is still running, its response is ignored. */
  protected showListing(listing: Listing<Row>): void {
    this.latest = undefined;
    this.listing.set(listing);
    this.status.set('loaded');
  }

  /**
   * Loads the page that comes after the given rows. Returns `false` if loading has failed, or if another request was
   * started in the meantime.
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
      console.warn('The rows of a list could not be loaded.', error);
      this.status.set('failed');
      return false;
    }
  }
}

/**
 * Adds a page to the rows that are already loaded. If new rows were added at the top of the back end's list since the
 * previous request, the page repeats some of the loaded rows. These repeated rows are left out.
 */
export function appendPage<Row extends { readonly id: number }>(
  { rows, offset }: Listing<Row>,
  page: Omit<Listing<Row>, 'offset'>,
): Listing<Row> {
  const known = new Set(rows.map(({ id }) => id));
  const added = page.rows.filter(({ id }) => !known.has(id));
  // If the page is empty, set `total` to the number of rows loaded so far, so that the list stops asking for more. The
  // back end's own total can be too high.
  const total = page.rows.length > 0 ? page.total : offset;
  return { rows: [...rows, ...added], total, offset: offset + page.rows.length };
}
