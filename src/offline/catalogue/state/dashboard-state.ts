/*
 * Keeps the results of product searches, the opened product and the list of users for the
 * selectors to read. A search goes to the back end or to the device, depending on the connection
 * at that moment, while opening a product reads its variants from the device. The handlers for
 * these two return their observable, so the store can wait for them and end an older one when a
 * newer action comes. Loading users runs on its own after its dispatch has completed. Signing out
 * stops all three before they can write to the state.
 */
import { inject, Injectable } from '@angular/core';
import { Action, Selector, State, type StateContext } from '@ngxs/store';
import { catchError, defer, from, map, type Observable, of, takeUntil, tap, timeout } from 'rxjs';
import { ANSWER_LIMIT_MS } from '../../../core/http/answer-of';
import { SessionEvents } from '../../../core/session/session-events';
import { SettingService } from '../../../core/settings/setting-service';
import { ResetSharedState } from '../../../state/shared-state-actions';
import { SellService } from '../../../sale/sell-service';
import { DashboardService, type VariantSearch } from './dashboard-service';
import {
  GetAllProductByIds,
  GetAllSearchProduct,
  setAllStoreUsers,
  SetSearch,
  UpdateAllStoreUsers,
} from './dashboard-state-actions';
import { OnlineOfflineService } from '../../online-offline-service';
import { ProductVariantStoreService } from '../variants/product-variant-store-service';
import type { Salesman } from '../salesman';
import { VariantCacheService } from '../variants/variant-cache-service';
import { mapVariantsToProducts } from '../variants/variant-functions';
import type { CatalogProduct, ProductVariant } from '../variants/variant-types';

/** What the sell screens have looked up. */
export interface DashboardStateModel {
  /** the last search's result; undefined when nobody could say */
  readonly products: readonly ProductVariant[] | undefined;
  /** the product opened last */
  readonly product: CatalogProduct | null;
  /** whether the register's layout offers a search box */
  readonly hasSearch: boolean;
  readonly salesMans: readonly Salesman[];
}

/**
 * Both the starting state and the state after a reset. An empty `products` list means that nothing
 * was found or searched, which differs from the `undefined` of a failed search.
 */
const defaults: DashboardStateModel = { products: [], product: null, hasSearch: false, salesMans: [] };

@State<DashboardStateModel>({ name: 'DashboardStateModel', defaults })
@Injectable()
export class DashboardState {
  private readonly dashboard = inject(DashboardService);
  private readonly connection = inject(OnlineOfflineService);
  private readonly variantCache = inject(VariantCacheService);
  private readonly variantStore = inject(ProductVariantStoreService);
  private readonly sell = inject(SellService);
  private readonly settings = inject(SettingService);
  /**
   * Each look-up below listens to `signedOut`, because a late answer would otherwise put the
   * previous user's data into the state.
   */
  private readonly session = inject(SessionEvents);

  @Selector() static avialableAllProducts(state: DashboardStateModel) {
    return state.products;
  }
  @Selector() static getAllAvailableProductsById(state: DashboardStateModel) {
    return state.product;
  }
  @Selector() static getSearchPermission(state: DashboardStateModel) {
    return state.hasSearch;
  }
  @Selector() static getAllStoreUsers(state: DashboardStateModel) {
    return state.salesMans;
  }

  /** A newer search ends the one before it, whose dispatch then completes without a value. */
  @Action(GetAllSearchProduct, { cancelUncompleted: true })
  getAllSearchProduct(
    context: StateContext<DashboardStateModel>,
    { search, priceConfiguration, taxes }: GetAllSearchProduct,
  ) {
    // The connection is checked once, when the search starts. If the network is lost during a
    // request, the search ends as `undefined` and doesn't move on to the device.
    const found: Observable<DashboardStateModel['products']> = this.connection.isOnline
      ? this.searchBackEnd(search)
      : from(this.variantCache.searchVariants(search.location, search.query, [], priceConfiguration, taxes));
    // `takeUntil` stands before the write, so nothing is stored after signing out. Errors from the
    // device search aren't caught here and reach the caller of the dispatch.
    return found.pipe(
      takeUntil(this.session.signedOut),
      tap((products) => context.patchState({ products })),
    );
  }

  /**
   * Opening another product drops the one still loading, so a slow look-up can't replace the
   * product opened last.
   */
  @Action(GetAllProductByIds, { cancelUncompleted: true })
  getAllProductByIds(
    context: StateContext<DashboardStateModel>,
    { productIds, isPriceInclusive }: GetAllProductByIds,
  ) {
    // The variants and the taxes are fetched side by side, and both are needed. If either fails,
    // the dispatch fails and the product opened before stays in the state. `defer` starts the work
    // only when the store subscribes.
    return defer(() =>
      Promise.all([this.variantStore.findByIds(productIds), this.sell.setTaxData(!this.connection.isOnline)]),
    ).pipe(
      takeUntil(this.session.signedOut),
      tap(([variants, taxes]) => {
        // If the device has none of the products, the list is empty and `product` becomes null, so
        // the product opened before doesn't remain.
        const [product = null] = mapVariantsToProducts(productIds, variants, isPriceInclusive, taxes);
        context.patchState({ product });
      }),
    );
  }

  @Action(SetSearch)
  setSearch(context: StateContext<DashboardStateModel>, { hasSearch }: SetSearch) {
    context.patchState({ hasSearch });
  }

  /**
   * Nothing is returned, so the dispatch completes before the users arrive, and a caller can't
   * read them right after it. Two loads may overlap, in which case the answer that arrives last is
   * kept.
   */
  @Action(setAllStoreUsers)
  setAllStoreUsers(context: StateContext<DashboardStateModel>) {
    this.settings
      .getAllStoreUsers()
      .pipe(takeUntil(this.session.signedOut))
      .subscribe({
        next: (salesMans) => context.patchState({ salesMans }),
        // The users known before can still be chosen, which is what a till without a network needs.
        error: () => undefined,
      });
  }

  @Action(UpdateAllStoreUsers)
  updateAllStoreUsers(context: StateContext<DashboardStateModel>, { salesMans }: UpdateAllStoreUsers) {
    // Replaces the whole list. Users missing from the action are no longer known.
    context.patchState({ salesMans });
  }

  @Action(ResetSharedState)
  reset(context: StateContext<DashboardStateModel>) {
    // `setState` replaces every field, whereas `patchState` would keep those not named. It doesn't
    // stop running look-ups, so `signedOut` has to come first when the user changes.
    context.setState(defaults);
  }

  /** A whole barcode or SKU finds its variant alone. */
  private searchBackEnd(search: VariantSearch): Observable<DashboardStateModel['products']> {
    // The time limit stands before `catchError`, so a request that takes too long gives
    // `undefined` just like one that fails. The dispatch then still completes normally, and the
    // old result is overwritten.
    return this.dashboard.getAllSearchProducts(search).pipe(
      timeout(ANSWER_LIMIT_MS),
      map((found) => {
        // The comparison is exact, including upper and lower case, and the first match in the back
        // end's order wins, whether by barcode or by SKU. For "628", a list of three in which one
        // has that barcode shrinks to that one. Without a match the list is kept as it came, even
        // if it is empty.
        const exact = found.find(({ barCode, sku }) => barCode === search.query || sku === search.query);
        return exact ? [exact] : found;
      }),
      catchError(() => of(undefined)),
    );
  }
}
