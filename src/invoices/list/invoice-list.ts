import { computed, inject, Injectable, signal } from '@angular/core';
import { map, type Observable } from 'rxjs';
import { type Listing, PagedList, appendPage } from '../../components/page/paged-list';
import { answerOf } from '../../core/http/answer-of';
import { ApiFamily } from '../../core/session/api-family';
import { parseJson } from '../../core/storage/parse-json';
import { LocalKey } from '../../core/storage/storage-keys';
import { StorageService } from '../../core/storage/storage-service';
import { toWesternDigits } from '../../core/text/to-western-digits';
import { chipsOf, type InvoiceFilter, noFilter, queryOf } from '../filter/invoice-filter';
import { InvoiceHttpService, type InvoiceQuery } from '../invoice-http-service';
import { fromOlderRow, fromRow, type ListedInvoice } from '../listed-invoice';

export type Segment = 'sales' | 'returns' | 'all';

/**
 * The values that tell the back end whether to list sales, returns or all invoices. The older and the newer API use
 * different values.
 */
const sellTypes: Readonly<Record<Segment, { readonly older: string; readonly newer: string }>> = {
  sales: { older: 'SELL', newer: 'POSSale' },
  returns: { older: 'RETURN', newer: 'POSReturn' },
  all: { older: 'all', newer: '' },
};

const PAGE_ROWS = 10;

/**
 * Loads the invoices for the invoice list page and keeps them while the page is open. Each instance of the page has its
 * own `InvoiceList`.
 */
@Injectable()
export class InvoiceList extends PagedList<ListedInvoice> {
  private readonly invoices = inject(InvoiceHttpService);
  private readonly storage = inject(StorageService);
  private readonly isNewer = inject(ApiFamily).isNewer;

  /**
   * Keeps the three lists that the cashier can switch between ("sales", "returns" and "all"), so that switching back
   * needs no new request. Search results and filtered lists aren't kept.
   */
  private readonly kept = new Map<Segment, Listing<ListedInvoice>>();

  readonly segment = signal<Segment>('sales');
  readonly filter = signal<InvoiceFilter>(noFilter);
  /** The full or partial invoice number that the cashier has typed or scanned. */
  readonly searched = signal('');
  readonly chips = computed(() => chipsOf(this.filter()));
  private readonly isNarrowed = computed(() => this.chips().length > 0 || this.searched() !== '');

  override async show(): Promise<void> {
    const kept = this.isNarrowed() ? undefined : this.kept.get(this.segment());
    if (kept) this.showListing(kept);
    else await super.show();
  }

  /**
   * Loads the current list from the back end instead of showing the stored one. Call this method after a return,
   * because the stored lists don't contain the new return.
   */
  async reloadAll(): Promise<void> {
    this.kept.clear();
    await this.show();
  }

  override async refresh(): Promise<void> {
    this.kept.clear();
    await super.refresh();
  }

  /** Shows the sales that are stored on this device. Call this method when there is no network. */
  showDeviceCopy(): void {
    const copy = parseJson<{ invoicelist?: ListedInvoice[] }>(
      this.storage.getItem(LocalKey.invoiceDetails),
    )?.invoicelist;
    // Skip invoices that another version of the app has stored in a different format, because the list can't show them.
    const rows = copy?.filter(({ paymentMethods }) => Array.isArray(paymentMethods)) ?? [];
    this.showListing({ rows, total: rows.length, offset: rows.length });
  }

  protected override async load(shown: Listing<ListedInvoice>): Promise<boolean> {
    const segment = this.segment();
    const isWhole = !this.isNarrowed();
    const isListed = await super.load(shown);
    if (isListed && isWhole) this.keep(segment, this.listing());
    return isListed;
  }

  protected async withNextPage(
    shown: Listing<ListedInvoice>,
    query = this.query(),
  ): Promise<Listing<ListedInvoice>> {
    const page = await answerOf(this.ask({ ...query, offset: shown.offset }));
    const newer = shown.offset > 0 ? page.total - shown.total : 0;
    if (newer <= 0) return appendPage(shown, page);
    // New invoices have been created since the previous page was loaded. The new invoices are at the top of the list
    // and have moved the older invoices down. Load the page again with a higher offset, so that no invoice is listed
    // twice.
    return this.withNextPage({ ...shown, total: page.total, offset: shown.offset + newer }, query);
  }

  private query(): InvoiceQuery {
    const query = queryOf(this.filter());
    return {
      ...query,
      invoiceNumber: toWesternDigits(this.searched()) || query.invoiceNumber,
      sellType: sellTypes[this.segment()][this.isNewer ? 'newer' : 'older'],
      limit: PAGE_ROWS,
    };
  }

  private ask(query: InvoiceQuery): Observable<Omit<Listing<ListedInvoice>, 'offset'>> {
    return this.isNewer
      ? this.invoices
          .getQueryInvoicesListVostane(query)
          .pipe(map(({ data, meta }) => ({ rows: data.map(fromRow), total: meta.total })))
      : this.invoices
          .getQueryInvoicesList(query)
          .pipe(map(({ result, total }) => ({ rows: result.map(fromOlderRow), total })));
  }

  private keep(segment: Segment, listing: Listing<ListedInvoice>): void {
    this.kept.set(segment, listing);
    if (segment !== 'sales' || listing.offset > PAGE_ROWS) return;
    const copy = { noData: listing.rows.length === 0, invoicelist: listing.rows };
    this.storage.setItem(LocalKey.invoiceDetails, JSON.stringify(copy));
  }
}
