/*
 * Supplies `PagedList` with pages of quotations. Each request reads the current filter and search
 * text, so callers set these signals before they load the list again.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import { type Listing, PagedList, appendPage } from '../../components/page/paged-list';
import { answerOf } from '../../core/http/answer-of';
import { chipsOf, type QuotationFilter, queryOf } from '../filter/quotation-filter';
import type { Quotation } from '../quotation';
import { QUOTATIONS_PER_PAGE, QuotationService } from '../quotation-service';

/**
 * Loads the quotations that match the filter and the search text. More quotations are loaded when the user scrolls
 * down.
 */
@Injectable()
export class QuotationList extends PagedList<Quotation> {
  private readonly quotations = inject(QuotationService);

  readonly filter = signal<QuotationFilter>({});
  readonly searched = signal('');
  readonly chips = computed(() => chipsOf(this.filter()));
  readonly isNarrowed = computed(() => this.chips().length > 0 || this.searched() !== '');

  protected async withNextPage(shown: Listing<Quotation>): Promise<Listing<Quotation>> {
    const rows = await answerOf(
      this.quotations.getQuotationData(shown.offset, this.searched(), queryOf(this.filter())),
    );
    // A page that isn't full is the last one: 7 rows at offset 20 give a total of 27. After a full
    // page the total is still unknown, hence `Infinity`. With exactly 20 quotations, the third
    // request returns no rows and sets the total to 20.
    const isLast = rows.length < QUOTATIONS_PER_PAGE;
    return appendPage(shown, { rows, total: isLast ? shown.offset + rows.length : Infinity });
  }
}
