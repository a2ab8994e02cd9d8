import { computed, inject, Injectable, signal } from '@angular/core';
import { map, type Observable } from 'rxjs';
import { InvoiceHttpService, type InvoiceQuery } from '../invoice-http-service';
import { CommonService } from '../../core/common-service';
import { answerOf } from '../../core/http/answer-of';
import { parseJson } from '../../core/storage/parse-json';
import { LocalKey } from '../../core/storage/storage-keys';
import { StorageService } from '../../core/storage/storage-service';
import { chipsOf, type InvoiceFilter, noFilter, queryOf } from '../filter/invoice-filter';
import { fromLegacyRow, fromRow, type ListedInvoice } from '../listed-invoice';

export type Segment = 'sales' | 'returns' | 'all';

/** What the back ends call them. */
const sellTypes: Readonly<Record<Segment, { readonly older: string; readonly newer: string }>> = {
  sales: { older: 'SELL', newer: 'POSSale' },
  returns: { older: 'RETURN', newer: 'POSReturn' },
  all: { older: 'all', newer: '' },
};

/** The first rows of a list, as far as they have been asked for. */
interface Listing {
  readonly rows: readonly ListedInvoice[];
  /** how many there are */
  readonly total: number;
  /** where the next page begins */
  readonly offset: number;
}

const nothing: Listing = { rows: [], total: 0, offset: 0 };
const PAGE_ROWS = 10;

/** The rows of one invoice list page, which provides it. Only the answer to the latest question counts. */
@Injectable()
export class InvoiceList {
  private readonly invoices = inject(InvoiceHttpService);
  private readonly storage = inject(StorageService);
  private readonly isNewer = inject(CommonService).checkIsPosReborn() === true;

  private readonly listing = signal(nothing);
  /** Lists that can be shown again without a question: whole segments only. */
  private readonly kept = new Map<Segment, Listing>();
  private latest: symbol | undefined;

  readonly segment = signal<Segment>('sales');
  readonly filter = signal<InvoiceFilter>(noFilter);
  /** a number that was typed or scanned */
  readonly searched = signal('');
  readonly chips = computed(() => chipsOf(this.filter()));
  private readonly isNarrowed = computed(() => this.chips().length > 0 || this.searched() !== '');

  readonly status = signal<'loading' | 'loaded' | 'failed'>('loading');
  readonly rows = computed(() => this.listing().rows);
  readonly hasMore = computed(() => this.listing().offset < this.listing().total);

  /** Shows what is chosen now, from its first row on. */
  async show(): Promise<void> {
    const kept = this.isNarrowed() ? undefined : this.kept.get(this.segment());
    this.listing.set(kept ?? nothing);
    if (!kept) return this.load(nothing);
    this.latest = undefined;
    this.status.set('loaded');
  }

  /** Sales were returned or paid off: every list may be another. */
  async showAnew(): Promise<void> {
    this.kept.clear();
    await this.show();
  }

  /** The rows stay until the new ones are there. */
  async refresh(): Promise<void> {
    this.kept.clear();
    await this.load(nothing);
  }

  async loadMore(): Promise<void> {
    if (this.status() !== 'loading' && this.hasMore()) await this.load(this.listing());
  }

  /** Without a network: the sales that were listed last. */
  showDeviceCopy(): void {
    const copy = parseJson<{ invoicelist?: ListedInvoice[] }>(
      this.storage.getItem(LocalKey.invoiceDetails),
    )?.invoicelist;
    // Only rows that this list can show.
    const rows = copy?.filter(({ paymentMethods }) => Array.isArray(paymentMethods)) ?? [];
    this.latest = undefined;
    this.listing.set({ rows, total: rows.length, offset: rows.length });
    this.status.set('loaded');
  }

  /** Asks again for what could not be loaded. */
  async retry(): Promise<void> {
    await this.load(this.listing());
  }

  private async load(shown: Listing): Promise<void> {
    const load = (this.latest = Symbol());
    const segment = this.segment();
    const isWhole = !this.isNarrowed();
    const query = this.query();
    this.status.set('loading');
    try {
      const listing = await this.withNextPage(shown, query);
      if (load !== this.latest) return;
      this.listing.set(listing);
      this.status.set('loaded');
      if (isWhole) this.keep(segment, listing);
    } catch (error) {
      if (load !== this.latest) return;
      console.warn('The invoices can’t be listed.', error);
      this.status.set('failed');
    }
  }

  private async withNextPage(shown: Listing, query: InvoiceQuery): Promise<Listing> {
    const page = await answerOf(this.ask({ ...query, offset: shown.offset }));
    const newer = shown.offset > 0 ? page.total - shown.total : 0;
    if (newer <= 0) return withPage(shown, page);
    // Sales made meanwhile stand at the top, and have moved all others down.
    return this.withNextPage({ ...shown, total: page.total, offset: shown.offset + newer }, query);
  }

  private query(): InvoiceQuery {
    const query = queryOf(this.filter());
    return {
      ...query,
      invoiceNumber: this.searched() || query.invoiceNumber,
      sellType: sellTypes[this.segment()][this.isNewer ? 'newer' : 'older'],
      limit: PAGE_ROWS,
    };
  }

  private ask(query: InvoiceQuery): Observable<Omit<Listing, 'offset'>> {
    return this.isNewer
      ? this.invoices
          .getQueryInvoicesListVostane(query)
          .pipe(map(({ data, meta }) => ({ rows: data.map(fromRow), total: meta.total })))
      : this.invoices
          .getQueryInvoicesList(query)
          .pipe(map(({ result, total }) => ({ rows: result.map(fromLegacyRow), total })));
  }

  private keep(segment: Segment, listing: Listing): void {
    this.kept.set(segment, listing);
    if (segment !== 'sales' || listing.offset > PAGE_ROWS) return;
    const copy = { noData: listing.rows.length === 0, invoicelist: listing.rows };
    this.storage.setItem(LocalKey.invoiceDetails, JSON.stringify(copy));
  }
}

function withPage({ rows, offset }: Listing, page: Omit<Listing, 'offset'>): Listing {
  const known = new Set(rows.map(({ id }) => id));
  const added = page.rows.filter(({ id }) => !known.has(id));
  // A page without rows is the last one, whatever the total says.
  const total = page.rows.length > 0 ? page.total : offset;
  return { rows: [...rows, ...added], total, offset: offset + page.rows.length };
}
