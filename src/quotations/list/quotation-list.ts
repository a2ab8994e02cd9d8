import { computed, inject, Injectable, signal } from '@angular/core';
import type { ListStatus } from '../../components/page/card-list-component';
import { answerOf } from '../../core/http/answer-of';
import { chipsOf, type QuotationFilter, queryOf } from '../filter/quotation-filter';
import type { Quotation } from '../quotation';
import { QUOTATIONS_PER_PAGE, QuotationService } from '../quotation-service';

/** The rows of a list, as far as they have been asked for. */
interface Listing {
  readonly rows: readonly Quotation[];
  /** where the next page begins */
  readonly offset: number;
  readonly hasMore: boolean;
}

const nothing: Listing = { rows: [], offset: 0, hasMore: false };

/** The rows of one quotation list page, which provides it. Only the answer to the latest question counts. */
@Injectable()
export class QuotationList {
  private readonly quotations = inject(QuotationService);

  private readonly listing = signal(nothing);
  private latest: symbol | undefined;
  /** what the answer to the latest question is added to */
  private base = nothing;

  readonly filter = signal<QuotationFilter>({});
  readonly searched = signal('');
  readonly chips = computed(() => chipsOf(this.filter()));
  readonly isNarrowed = computed(() => this.chips().length > 0 || this.searched() !== '');

  readonly status = signal<ListStatus>('loading');
  readonly rows = computed(() => this.listing().rows);
  readonly hasMore = computed(() => this.listing().hasMore);

  /** Shows what is searched now, from its first row on. */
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

  private async load(shown: Listing): Promise<void> {
    const load = (this.latest = Symbol());
    this.base = shown;
    this.status.set('loading');
    try {
      const page = await answerOf(
        this.quotations.getQuotationData(shown.offset, this.searched(), queryOf(this.filter())),
      );
      if (load !== this.latest) return;
      this.listing.set(withPage(shown, page));
      this.status.set('loaded');
    } catch (error) {
      if (load !== this.latest) return;
      console.warn('The quotations can’t be listed.', error);
      this.status.set('failed');
    }
  }
}

/** Quotations made meanwhile have moved the others down, so some come again. */
function withPage({ rows, offset }: Listing, page: readonly Quotation[]): Listing {
  const known = new Set(rows.map(({ id }) => id));
  return {
    rows: [...rows, ...page.filter(({ id }) => !known.has(id))],
    offset: offset + page.length,
    hasMore: page.length === QUOTATIONS_PER_PAGE,
  };
}
