import { HttpErrorResponse } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import { BehaviorSubject, type Observable } from 'rxjs';
import { ApiConfigKey, VariantType } from '../../../core/app-constants';
import { SessionEvents } from '../../../core/session/session-events';
import type { PriceConfiguration, Tax } from '../../../core/settings/tax-service';
import { environment } from '../../../environments/environment';
import { MerchantCategories } from '../../../products/merchant-categories';
import { applyPriceConfiguration, collectChildVariantIds } from '../../../products/variant-functions';
import type { ProductVariant } from '../../../products/variant-types';
import { BackgroundSync } from '../../background-sync';
import { LocalDatabase, type StoredAnswer } from '../../database/local-database';
import { readSyncCursor } from '../../database/read-sync-cursor';
import type { SyncCursor } from '../../database/server-answers';
import type { MerchantRun } from '../../merchant-run';
import { PromotionStoreV2Service } from '../../promotions/promotion-store-v2-service';
import { OfflineUploadService } from '../../sales/offline-upload-service';
import { CategoryStoreService } from '../category-store-service';
import type { DatedAnswer } from '../dated-answer';
import { OfflineProductService } from '../offline-product-service';
import { ProductVariantStoreService } from './product-variant-store-service';

/**
 * While a sync downloads the next page of products, at most this many earlier pages may wait in memory to be stored.
 */
const PAGES_AHEAD = 2;

/** Keeps a copy of the back end's products and promotions on the device, and finds products in this copy. */
@Service()
export class VariantCacheService {
  private readonly backEnd = inject(OfflineProductService);
  private readonly variants = inject(ProductVariantStoreService);
  private readonly promotions = inject(PromotionStoreV2Service);
  private readonly categories = inject(CategoryStoreService);
  private readonly merchantCategories = inject(MerchantCategories);
  private readonly uploads = inject(OfflineUploadService);

  private readonly productSync = syncOf('products', (run) => this.syncProducts(run));
  private readonly promotionSync = syncOf('promotions', (run) => this.syncPromotions(run));
  private readonly categorySync = syncOf('categories', (run) => this.syncCategories(run));
  /** The ID of the location that the cashier has chosen. Only the promotions of this location are loaded. */
  private locationId: number | undefined;
  /**
   * Emits the ID of the location whose promotions are stored on this device. Emits `undefined` until the promotions are
   * loaded.
   */
  readonly storedPromotionLocation = new BehaviorSubject<number | undefined>(undefined);
  /** The price settings of the last search. `searchVariants` uses them if it is called without price settings. */
  private lastPrices: { readonly database: LocalDatabase; readonly prices: PriceConfiguration } | undefined;

  constructor() {
    inject(SessionEvents).signedOut.subscribe(() => {
      this.lastPrices = undefined;
      this.storedPromotionLocation.next(undefined);
    });
  }

  get isLoadingProducts(): boolean {
    return this.productSync.isRunning;
  }

  /**
   * Syncs the products immediately, and again every hour. The first sync loads all products. Later ones load only the
   * products that have changed.
   */
  loadProductVariants(): void {
    void this.productSync.start();
  }

  /**
   * Syncs the promotions of this location, immediately and then every hour. Also loads the merchant's categories, but
   * only once for each sign-in. If a category changes later, the device gets the change only after the next sign-in.
   */
  async loadOfflineData(locationId: number): Promise<void> {
    this.locationId = locationId;
    await Promise.all([this.promotionSync.start(), this.categorySync.start()]);
  }

  /**
   * Finds the variants with these SKUs. If `skus` is empty, finds the variants that match `query`. Returns them in the
   * format of the back end's responses and with the prices of this location. Returns `undefined` if the search fails.
   */
  async searchVariants(
    locationId: number,
    query: string,
    skus: readonly string[],
    priceConfiguration?: PriceConfiguration,
    taxes?: readonly Tax[],
  ): Promise<ProductVariant[] | undefined> {
    try {
      const database = await LocalDatabase.getDB();
      if (priceConfiguration) this.lastPrices = { database, prices: priceConfiguration };
      const prices = this.lastPrices?.database === database ? this.lastPrices.prices : {};
      const { config, offlineProductVariants } = database;
      // Read everything in a single transaction. While a sync is storing products, each new transaction has to wait, so
      // several transactions would make the search slow.
      const [found, children] = await database.transaction('r', config, offlineProductVariants, async () => {
        const variants = await (skus.length > 0
          ? this.variants.findBySkus(skus)
          : this.variants.search(query));
        return [variants, await this.getChildVariants(variants)] as const;
      });
      for (const variant of found) applyPriceConfiguration(variant, children, prices, locationId, taxes);
      return database.isCurrent ? found : undefined;
    } catch (error) {
      console.error('The search for products on this device failed.', error);
      return undefined;
    }
  }

  /**
   * Finds the variant whose SKU or barcode was scanned. Weighing scales print labels whose barcodes contain an item
   * code. For such a label, `codes` contains both the whole barcode and the item code. Returns a list with the variant,
   * or an empty list if there is none. Returns `undefined` if the search fails.
   */
  async findByCode(
    locationId: number,
    codes: readonly string[],
    prices: PriceConfiguration,
    taxes: readonly Tax[],
  ): Promise<ProductVariant[] | undefined> {
    try {
      for (const code of new Set(codes)) {
        const variant = await this.variants.findBySkuOrBarcode(code);
        if (!variant) continue;
        // A pack and its single unit can have the same SKU, so this search may find both. Return only the scanned one.
        const found = await this.searchVariants(locationId, '', [variant.sku], prices, taxes);
        return found?.filter(({ id }) => id === variant.id);
      }
      return [];
    } catch (error) {
      console.error('The search for a scanned code on this device failed.', error);
      return undefined;
    }
  }

  /**
   * Returns the parts and extras of the given variants, such as the items in a gift basket or the extra cheese on a
   * burger. If a part or extra is a pack of several units, also returns the parts and extras of the pack.
   */
  async getChildVariants(variants: readonly ProductVariant[]): Promise<ProductVariant[]> {
    const ids = new Set(collectChildVariantIds(variants));
    const children = await this.variants.findByVariantIds([...ids]);
    const packs = children.filter(({ type }) => type === VariantType.Package);
    const deeperIds = new Set(collectChildVariantIds(packs).filter((id) => !ids.has(id)));
    return [...children, ...(await this.variants.findByVariantIds([...deeperIds]))];
  }

  private async syncProducts(run: MerchantRun): Promise<void> {
    const isStockFinal = await this.uploads.waitForUpload(run);
    await this.fetchProducts(run, isStockFinal);
    // If `isStockFinal` is `false`, it isn't certain which offline sales the back end has received, so the loaded stock
    // may be wrong. The error makes the sync run again after a short pause.
    if (!isStockFinal)
      throw new Error('The loaded stock may lack offline sales, so it will be loaded again.');
  }

  private async fetchProducts(run: MerchantRun, isStockFinal: boolean): Promise<void> {
    const { updatedAt, startedAt, nextToken } =
      (await readSyncCursor(run.database, ApiConfigKey.ProductApiConfig)) ?? {};
    if (updatedAt) {
      // The stock that is loaded now may be too low, because the back end and the device may both have subtracted the
      // same offline sale. In that case, `isStockFinal` is `false`, and the old sync time `updatedAt` is kept, so that
      // the next sync loads the same products again.
      const since = isStockFinal ? undefined : updatedAt;
      await storePages(run, { name: 'productChanges', since }, (token) =>
        this.backEnd.getOfflineProductVariantsChangeSet(updatedAt, token),
      );
      return;
    }

    const load = (from?: SyncCursor) =>
      storePages(run, { name: 'products' }, (token) => this.backEnd.getOfflineProductVariants(token), from);
    if (!startedAt) {
      await load();
      return;
    }
    try {
      await load({ startedAt, nextToken });
    } catch (error) {
      // Status 400 means that the back end doesn't accept the stored page token any more. In this case, start again
      // with the first page.
      if (!(error instanceof HttpErrorResponse) || error.status !== 400) throw error;
      await load({ startedAt });
    }
  }

  /**
   * Syncs the promotions of the chosen location. If the cashier switches to another location in the meantime, starts
   * again for that location, because the device stores the promotions of only one location.
   */
  private async syncPromotions(run: MerchantRun): Promise<void> {
    let locationId: number | undefined;
    while (locationId !== this.locationId) {
      locationId = this.locationId;
      if (locationId !== undefined) await this.syncPromotionsOf(locationId, run);
    }
  }

  private async syncPromotionsOf(locationId: number, run: MerchantRun): Promise<void> {
    let cursor = await readSyncCursor(run.database, ApiConfigKey.PromotionV2ApiConfig);
    if (cursor && cursor.locationId !== locationId) {
      await this.promotions.deleteAll(run.database);
      cursor = null;
    }
    const since = cursor?.updatedAt ?? undefined;
    if (since) this.storedPromotionLocation.next(locationId);
    const { askedAt, bytes } = await run.request(
      this.backEnd.getOfflinePromotionChangeSetV2(locationId, since),
    );
    if (locationId !== this.locationId) return;
    const startedAt = askedAt ?? run.signedInAt;
    const { stored } = run.database.storeAnswer(bytes, { name: 'promotions', locationId, startedAt, since });
    await Promise.all([stored, since && this.promotions.deleteStale(run.database, startedAt)]);
    this.storedPromotionLocation.next(locationId);
  }

  private async syncCategories(run: MerchantRun): Promise<void> {
    const categories = await run.request(this.merchantCategories.get());
    await this.categories.putMerchantCategories(run.database, categories);
  }
}

function syncOf(name: string, pass: (run: MerchantRun) => Promise<void>): BackgroundSync {
  return new BackgroundSync(name, environment.offline_intervals.product, pass);
}

/**
 * Downloads products page by page and stores them. While a page is being stored, the next pages are already being
 * downloaded, but only a few of them are kept in memory. If a download fails, the pages that have already arrived are
 * still stored, so that an interrupted first sync can later continue with the next page.
 */
async function storePages(
  run: MerchantRun,
  kind: { readonly name: 'products' } | { readonly name: 'productChanges'; readonly since?: string },
  request: (nextToken?: string) => Observable<DatedAnswer>,
  { startedAt, nextToken }: SyncCursor = {},
): Promise<void> {
  const storing: Promise<void>[] = [];
  let page: StoredAnswer | undefined;
  try {
    do {
      const { askedAt, bytes } = await run.request(request(nextToken));
      // Products may change while the pages are being loaded. The next sync asks for all changes since `startedAt`, so
      // `startedAt` has to be the time of the request for the first page.
      startedAt ??= askedAt ?? run.signedInAt;
      page = run.database.storeAnswer(bytes, { ...kind, startedAt }, page);
      storing.push(page.stored);
      [nextToken] = await Promise.all([page.nextToken, run.throwIfOver()]);
      if (storing.length > PAGES_AHEAD) await storing.shift();
    } while (nextToken);
    await Promise.all(storing);
  } finally {
    await Promise.allSettled(storing);
  }
}
