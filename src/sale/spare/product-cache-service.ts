import { inject, Service } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import { PosSellService } from '../look-ups/pos-sell-service';
import { ProductVariantStoreService } from '../../offline/catalogue/variants/product-variant-store-service';
import { toOfflineProductVariant } from '../../products/to-offline-product-variant';
import { VariantPromotionService } from './variant-promotion-service';
import {
  VariantSearchApiService,
  type VariantQuery,
} from '../../offline/catalogue/variants/variant-search-api-service';
import type { OfflineProductVariant, RelatedOfflineVariant } from '../../products/variant-types';

/**
 * Finds a variant in the one shape that the calculation takes, wherever it comes from. Nothing in the app asks it at
 * present: a cart brings its variants along.
 */
@Service()
export class ProductCacheService {
  private readonly connection = inject(OnlineOfflineService);
  private readonly search = inject(VariantSearchApiService);
  private readonly variantPromotions = inject(VariantPromotionService);
  private readonly variantStore = inject(ProductVariantStoreService);
  private readonly posSell = inject(PosSellService);

  /**
   * The variant with the SKU `query`, as a list, with its active promotion and with the prices, stock
   * and extras of one location. Rejects when the back end has no such variant; a device without it
   * gives an empty list.
   */
  searchProductVariants(query: VariantQuery, locationId: number): Promise<OfflineProductVariant[]> {
    return this.connection.isOnline
      ? this.searchBackEnd(query, locationId)
      : this.searchDevice(query.query, locationId);
  }

  private async searchBackEnd(query: VariantQuery, locationId: number): Promise<OfflineProductVariant[]> {
    const found = await firstValueFrom(this.search.searchVariantsForSpecificLocation(locationId, query));
    // The back end searches texts: asked for 12 it may answer 112.
    const variant = found.find(({ sku }) => sku === query.query);
    if (!variant?.Product) throw new Error(`The back end has no variant with the SKU ${query.query}.`);
    await this.variantPromotions.addAdvancePromotionToVariant(variant);
    return [toOfflineProductVariant({ ...variant, Product: variant.Product })];
  }

  private async searchDevice(sku: string, locationId: number): Promise<OfflineProductVariant[]> {
    const rows = await this.variantStore.findByVariantSkus([sku]);
    await this.posSell.getTaxes();
    const variants = await this.posSell.loadFullVariants(rows);
    const narrowed = new Set<RelatedOfflineVariant>();
    for (const variant of variants) keepLocation(variant, locationId, narrowed);
    return variants;
  }
}

/** The calculation reads the first row of each list, and the variants in it may refer back to each other. */
function keepLocation(
  variant: RelatedOfflineVariant,
  locationId: number,
  done: Set<RelatedOfflineVariant>,
): void {
  if (done.has(variant)) return;
  done.add(variant);
  const isHere = ({ stockLocationId }: { readonly stockLocationId: number }) =>
    stockLocationId === locationId;
  variant.productVariantToStockLocations = variant.productVariantToStockLocations.filter(isHere);
  variant.variantExtraLocations = variant.variantExtraLocations.filter(isHere);

  const related = [
    ...variant.variantExtraLocations.map(({ extra }) => extra),
    ...variant.variantToPackages,
    ...(variant.product.variantToComposites ?? []),
  ];
  for (const { productVariant } of related) {
    if (productVariant) keepLocation(productVariant, locationId, done);
  }
}
