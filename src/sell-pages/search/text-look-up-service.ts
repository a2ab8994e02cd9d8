import { inject, Service } from '@angular/core';
import { Store } from '@ngxs/store';
import { map, type Observable, of, switchMap } from 'rxjs';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import { answerOf } from '../../core/http/answer-of';
import { LookUpService } from '../../offline/catalogue/look-up-service';
import { VariantCacheService } from '../../offline/catalogue/variants/variant-cache-service';
import type { ProductVariant } from '../../products/variant-types';
import { DashboardService } from '../../sale/look-ups/dashboard-service';
import { PriceSettingMarker } from '../../sale/look-ups/price-setting-marker';
import { SellService } from '../../sale/sell-service';
import { SharedState } from '../../state/shared-state';
import { usableFromDevice } from '../product-need';
import { isMeant, readSearchText, type SearchQuery } from './search-query';

const PAGE_LENGTH = 15;

/** One page of search results. `hasMore` says whether the back end may have another page. */
export interface FoundProducts {
  readonly query: SearchQuery;
  readonly products: readonly ProductVariant[];
  readonly hasMore: boolean;
}

/** Finds products whose name, SKU or barcode contains the typed text. */
@Service()
export class TextLookUpService {
  private readonly store = inject(Store);
  private readonly sell = inject(SellService);
  private readonly products = inject(DashboardService);
  private readonly variants = inject(VariantCacheService);
  private readonly connection = inject(OnlineOfflineService);
  private readonly lookUp = inject(LookUpService);
  private readonly priceMarker = inject(PriceSettingMarker);

  /**
   * Finds products for a typed text. A text such as "Cola 330" can be one name, or a name and a code, so this method
   * tries each meaning until one finds products. If the back end is slow, emits the results from the device first, and
   * then those from the back end. Completes without a value if the search has failed in both places.
   */
  find(text: string): Observable<FoundProducts> {
    const { stockLocationId: location } = this.sell.sellingPoint;
    const meanings = readSearchText(text).map((query) =>
      this.lookUp.ask(this.askBackEnd(location, query, 0), () => this.askDevice(location, query)),
    );
    return meanings.reduce((likelier, next) =>
      likelier.pipe(
        switchMap((found, index) => (index === 0 && found.products.length === 0 ? next : of(found))),
      ),
    );
  }

  /**
   * Loads another page of results from the back end. A search in the data on the device has only one page, because it
   * returns all results at once.
   */
  findMore(query: SearchQuery, page: number): Promise<FoundProducts> {
    return answerOf(this.askBackEnd(this.sell.sellingPoint.stockLocationId, query, page));
  }

  private askBackEnd(location: number, query: SearchQuery, page: number): Observable<FoundProducts> {
    const search = { location, query: query.text, limit: PAGE_LENGTH, offset: PAGE_LENGTH * page };
    const answer = this.products.getAllSearchProducts(search).pipe(
      map((found) => ({
        query,
        products: found.filter((variant) => isMeant(query, variant)),
        hasMore: found.length === PAGE_LENGTH,
      })),
    );
    return this.priceMarker.withPriceSetting(answer, ({ products }) => products);
  }

  private async askDevice(location: number, query: SearchQuery): Promise<FoundProducts | undefined> {
    const prices = this.store.selectSnapshot(SharedState.getUserPriceConfig);
    const taxes = this.store.selectSnapshot(SharedState.getTaxes);
    const found = await this.variants.searchVariants(location, query.text, [], prices, taxes);
    const products = usableFromDevice(
      found?.filter((variant) => isMeant(query, variant)),
      this.connection.isOnline,
    );
    return products && { query, products, hasMore: false };
  }
}
