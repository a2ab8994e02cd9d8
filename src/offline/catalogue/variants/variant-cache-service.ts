import { HttpErrorResponse } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import { BehaviorSubject, type Observable } from 'rxjs';
import { ApiConfigKey, VariantType } from '../../../core/app-constants';
import { SessionEvents } from '../../../core/session/session-events';
import type { PriceConfiguration, Tax } from '../../../core/settings/tax-service';
import { environment } from '../../../environments/environment';
import { BackgroundSync } from '../../background-sync';
import { CategoryStoreService } from '../category-store-service';
import type { DatedAnswer } from '../dated-answer';
import { LocalDatabase, type StoredAnswer } from '../../database/local-database';
import { readSyncCursor } from '../../database/read-sync-cursor';
import type { MerchantRun } from '../../merchant-run';
import { OfflineProductService } from '../offline-product-service';
import { ProductVariantStoreService } from './product-variant-store-service';
import { OfflineUploadService } from '../../sales/offline-upload-service';
import { PromotionStoreV2Service } from '../../promotions/promotion-store-v2-service';
import type { SyncCursor } from '../../database/server-answers';
import { MerchantCategories } from '../../../products/merchant-categories';
import { applyPriceConfiguration, collectChildVariantIds } from '../../../products/variant-functions';
import type { ProductVariant } from '../../../products/variant-types';

/** How many pages may wait for their turn to be stored. */
const PAGES_AHEAD = 2;

/** Keeps products and promotions on the device as the back end has them, and finds variants there. */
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
  /** The location that the promotions are wanted for. */
  private locationId: number | undefined;
  /** The location whose promotions can be looked up on this device. */
  readonly promotionsAt = new BehaviorSubject<number | undefined>(undefined);
  /** The merchant's, for look-ups that bring none. */
  private remembered: { readonly database: LocalDatabase; readonly prices: PriceConfiguration } | undefined;

  constructor() {
    inject(SessionEvents).signedOut.subscribe(() => {
      this.remembered = undefined;
      this.promotionsAt.next(undefined);
    });
  }

  get isLoadingProducts(): boolean {
    return this.productSync.isUnderWay;
  }

  /** Fetches all products, or what has changed since the last time; from then on every hour. */
  loadProductVariants(): void {
    void this.productSync.start();
  }

  /** The same for the promotions of the location that sells now, and the categories that some of them name. */
  async loadOfflineData(locationId: number): Promise<void> {
    this.locationId = locationId;
    await Promise.all([this.promotionSync.start(), this.categorySync.start()]);
  }

  /** Variants by SKU or, without SKUs, by text, as the back end would answer them for the location. */
  async searchVariants(
    locationId: number,
    query: string,
    skus: readonly string[],
    priceConfiguration?: PriceConfiguration,
    taxes?: readonly Tax[],
  ): Promise<ProductVariant[] | undefined> {
    try {
      const database = await LocalDatabase.getDB();
      if (priceConfiguration) this.remembered = { database, prices: priceConfiguration };
      const prices = this.remembered?.database === database ? this.remembered.prices : {};
      const { config, offlineProductVariants } = database;
      // In one transaction: during the first load each further one would have to wait again.
      const [found, children] = await database.transaction('r', config, offlineProductVariants, async () => {
        const variants = await (skus.length > 0
          ? this.variants.findBySkus(skus)
          : this.variants.search(query));
        return [variants, await this.getChildVariants(variants)] as const;
      });
      for (const variant of found) applyPriceConfiguration(variant, children, prices, locationId, taxes);
      return database.isCurrent ? found : undefined;
    } catch (error) {
      console.error('The products on this device can’t be searched.', error);
      return undefined;
    }
  }

  /**
   * The variant with the first of these codes that is a barcode or an SKU, and no other. Undefined when the device
   * can’t be searched.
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
        if (variant) return await this.searchVariants(locationId, '', [variant.sku], prices, taxes);
      }
      return [];
    } catch (error) {
      console.error('The scanned code can’t be looked up.', error);
      return undefined;
    }
  }

  /** The variants that parts and extras are made of; of packs among them also what these are made of. */
  async getChildVariants(variants: readonly ProductVariant[]): Promise<ProductVariant[]> {
    const ids = new Set(collectChildVariantIds(variants));
    const children = await this.variants.findByVariantIds([...ids]);
    const packs = children.filter(({ type }) => type === VariantType.Package);
    const deeperIds = new Set(collectChildVariantIds(packs).filter((id) => !ids.has(id)));
    return [...children, ...(await this.variants.findByVariantIds([...deeperIds]))];
  }

  private async syncProducts(run: MerchantRun): Promise<void> {
    const isStockFinal = await this.uploads.whenSent(run);
    await this.fetchProducts(run, isStockFinal);
    // The next pass begins soon, and later with each that ends like this.
    if (!isStockFinal) throw new Error('The stock is fetched again once the back end has the offline sales.');
  }

  private async fetchProducts(run: MerchantRun, isStockFinal: boolean): Promise<void> {
    const { updatedAt, startedAt, nextToken } =
      (await readSyncCursor(run.database, ApiConfigKey.ProductApiConfig)) ?? {};
    if (updatedAt) {
      // Without its answer a sale may count twice: the same changes are asked for until it has one.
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
      // The back end has forgotten where we were.
      if (!(error instanceof HttpErrorResponse) || error.status !== 400) throw error;
      await load({ startedAt });
    }
  }

  /** The cashier may move on to another location meanwhile, whose promotions then take the table. */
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
    if (since) this.promotionsAt.next(locationId);
    const { askedAt, bytes } = await run.ask(this.backEnd.getOfflinePromotionChangeSetV2(locationId, since));
    if (locationId !== this.locationId) return;
    const startedAt = askedAt ?? run.signedInAt;
    const { stored } = run.database.storeAnswer(bytes, { name: 'promotions', locationId, startedAt, since });
    await Promise.all([stored, since && this.promotions.deleteStale(run.database, startedAt)]);
    this.promotionsAt.next(locationId);
  }

  private async syncCategories(run: MerchantRun): Promise<void> {
    const categories = await run.ask(this.merchantCategories.get());
    await this.categories.putMerchantCategories(run.database, categories);
  }
}

function syncOf(name: string, pass: (run: MerchantRun) => Promise<void>): BackgroundSync {
  return new BackgroundSync(name, environment.offline_intervals.product, pass);
}

/**
 * Fetches the next pages while one is being stored, but never has more than a few in memory. Ends when
 * all that have come are stored, also after a failure: the next pass goes on from there.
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
      const { askedAt, bytes } = await run.ask(request(nextToken));
      // What changed since the first page was asked for is still to come, however long ago that was.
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
