import { inject, Service } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import { ProductVariantStoreService } from '../../offline/catalogue/variants/product-variant-store-service';
import { toOfflineProductVariant } from '../../products/to-offline-product-variant';
import type { OfflineProductVariant, RelatedOfflineVariant } from '../../products/variant-types';
import type { VariantQuery } from '../look-ups/dashboard-service';
import { PosSellService } from '../look-ups/pos-sell-service';
import { VariantPromotionService } from './variant-promotion-service';
import { VariantSearchApiService } from './variant-search-api-service';

/**
 * Finds a variant by its SKU, in the back end or on the device, so that `CartService` can add the variant to the cart.
 * @deprecated This app doesn't use it. Kept for other apps that share this code.
 */
@Service()
export class ProductCacheService {
  private readonly connection = inject(OnlineOfflineService);
  private readonly search = inject(VariantSearchApiService);
  private readonly variantPromotions = inject(VariantPromotionService);
  private readonly variantStore = inject(ProductVariantStoreService);
  private readonly posSell = inject(PosSellService);

  /**
   * Finds the variant whose SKU is exactly `query.query`, and returns it in a list. The variant has its current
   * promotion, and the prices, stock and extras of the given location. If no variant has this SKU, the result depends
   * on the connection: online, the promise rejects; offline, the list is empty.
   */
  searchProductVariants(query: VariantQuery, locationId: number): Promise<OfflineProductVariant[]> {
    return this.connection.isOnline
      ? this.searchBackEnd(query, locationId)
      : this.searchDevice(query.query, locationId);
  }

  private async searchBackEnd(query: VariantQuery, locationId: number): Promise<OfflineProductVariant[]> {
    const found = await firstValueFrom(this.search.searchVariantsForSpecificLocation(locationId, query));
    // The back end also finds SKUs that only contain the text, such as 112 in a search for 12.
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

/**
 * Removes the stock and the extras of other locations from a variant and from related variants, such as the parts of a
 * composite product. Otherwise, the calculation could use the price of another location, because it takes the price
 * from the first stock row.
 *
 * `done` contains the variants that were already handled, so that the recursion ends even if two variants refer to each
 * other.
 */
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
