import { inject, Service } from '@angular/core';
import { promotionService } from '../../calc/pos-core/promotion/promotion-service';
import { FeatureFlagKey } from '../../core/app-constants';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import { FeatureFlagService } from '../../core/flags/feature-flag-service';
import type { Tax } from '../../core/settings/tax-service';
import { CategoryStoreService } from '../../offline/catalogue/category-store-service';
import { linkVariants, relatedIds } from '../../offline/catalogue/variants/link-variants';
import { LocalDatabase } from '../../offline/database/local-database';
import { PromotionStoreService } from '../../offline/promotions/promotion-store-service';
import { PromotionStoreV2Service } from '../../offline/promotions/promotion-store-v2-service';
import type { CategoryRecord } from '../../products/category-model';
import { mapTax } from '../../products/to-offline-product-variant';
import type { OfflineProductVariant } from '../../products/variant-types';
import { ShopSettings } from '../../state/shop-settings';
import { SalePromoService } from '../sale-promo-service';

/**
 * Loads variants from the device, with everything that is needed to work out prices, promotions and taxes offline. Only
 * used for shops on the back end's older API.
 */
@Service()
export class PosSellService {
  private readonly connection = inject(OnlineOfflineService);
  private readonly settings = inject(ShopSettings);
  private readonly salePromotions = inject(SalePromoService);
  private readonly categories = inject(CategoryStoreService);
  private readonly promotions = inject(PromotionStoreV2Service);
  private readonly olderPromotions = inject(PromotionStoreService);

  private taxes: readonly Tax[] = [];
  private isAdvancePromotionEnable = true;

  constructor() {
    inject(FeatureFlagService)
      .isEnabled(FeatureFlagKey.PromotionRevamp)
      .subscribe((isEnabled) => (this.isAdvancePromotionEnable = isEnabled));
  }

  get isOffline(): boolean {
    return !this.connection.isOnline;
  }

  async getTaxes(): Promise<readonly Tax[]> {
    this.taxes = await this.settings.get('Taxes', this.isOffline);
    return this.taxes;
  }

  /**
   * Saves the values that a sale has changed: quantities, serial numbers, batches and gift card codes. The other fields
   * of the rows aren't saved, because some of them were only added for the calculation of the sale.
   * @deprecated This app doesn't use it. Kept for other apps that share this code.
   */
  async saveOfflineProductVariants(rows: readonly OfflineProductVariant[]): Promise<void> {
    try {
      const { offlineProductVariants: variants } = await LocalDatabase.getDB();
      const sold = new Map(rows.map((row) => [row.id, row]));
      await variants
        .where(':id')
        .anyOf([...sold.keys()])
        .modify((stored) => {
          const { ecards, productVariantToStockLocations: stock = [] } = sold.get(stored.id) ?? {};
          stored.ecards = ecards;
          stored.productVariantToStockLocations = stored.productVariantToStockLocations.map((place) => {
            const { quantity, variantToTracks } = stock.find(({ id }) => id === place.id) ?? place;
            return { ...place, quantity, variantToTracks };
          });
        });
    } catch (error) {
      console.error('The stock on this device could not be updated.', error);
      throw error;
    }
  }

  /**
   * Returns the stored variants with the given IDs, together with the data that `loadFullVariants` adds. If an ID is
   * given twice, its variant is returned only once.
   * @deprecated This app doesn't use it. Kept for other apps that share this code.
   */
  async findByIdsUnmapped(variantIds: readonly number[]): Promise<OfflineProductVariant[]> {
    await this.getTaxes();
    return this.loadFullVariants(await storedVariants(new Set(variantIds)));
  }

  /**
   * Completes the variants with the data that is needed to calculate a sale: their taxes, their current promotion, and
   * the variants inside extras, packs and composite products.
   */
  async loadFullVariants(rows: readonly OfflineProductVariant[]): Promise<OfflineProductVariant[]> {
    if (rows.length === 0) return [];
    const loaded = await this.withPromotions(await withRelatives(rows));
    const byId = new Map(loaded.map((row) => [row.id, this.withTaxes(row)]));
    return rows.map((row) => linkVariants(byId.get(row.id) ?? row, byId));
  }

  private async withPromotions(rows: readonly OfflineProductVariant[]): Promise<OfflineProductVariant[]> {
    const ids = rows.map(({ id }) => id);
    const copies = rows.map((row) => ({ ...row, promotion: undefined }));
    if (!this.isAdvancePromotionEnable) {
      const active = await this.olderPromotions.findActive(ids);
      return copies.map((row) => promotionService.mapSimplePromotionToVariant(row, active));
    }
    const categories = await this.categories.getMerchantCategories();
    const categoryIds = new Set(rows.flatMap((row) => this.categoryIdsOf(row, categories)));
    const active = await this.promotions.findActive(ids, [...categoryIds]);
    return copies.map((row) =>
      promotionService.mapPromotionToVariant(this.categoryIdsOf(row, categories), row, active),
    );
  }

  private categoryIdsOf({ product }: OfflineProductVariant, categories: readonly CategoryRecord[]): number[] {
    return this.salePromotions.getAllCategoryIdsOfVariant(product.categoryId, categories);
  }

  /** Adds the current taxes, which may have changed since the products were last synced. */
  private withTaxes(row: OfflineProductVariant): OfflineProductVariant {
    return {
      ...row,
      productVariantToStockLocations: row.productVariantToStockLocations.map((stock) => {
        const tax = this.taxes.find(({ id }) => id === stock.taxId);
        return tax ? { ...stock, tax: mapTax(tax) } : stock;
      }),
    };
  }
}

async function storedVariants(ids: ReadonlySet<number>): Promise<OfflineProductVariant[]> {
  const { offlineProductVariants: variants } = await LocalDatabase.getDB();
  return (await variants.bulkGet([...ids])).filter((row) => row !== undefined);
}

/**
 * Returns the given rows and all variants that they refer to, directly or through other variants. Reads each variant
 * only once.
 */
async function withRelatives(rows: readonly OfflineProductVariant[]): Promise<OfflineProductVariant[]> {
  const all = [...rows];
  const met = new Set(rows.map(({ id }) => id));
  for (let level = rows; level.length > 0;) {
    const next = new Set(level.flatMap(relatedIds).filter((id) => !met.has(id)));
    for (const id of next) met.add(id);
    level = await storedVariants(next);
    all.push(...level);
  }
  return all;
}
