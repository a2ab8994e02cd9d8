import { Service } from '@angular/core';
import { copyRecord } from '../../calc/pos-core/copy-record';
import { OFFLINE_SEARCH_THRESHOLD } from '../../core/app-constants';
import type { Tax } from '../../core/settings/tax-service';
import { findByBeginning } from '../database/find-by-beginning';
import { LocalDatabase } from '../database/local-database';
import { MOST_VARIANTS_FOUND } from '../database/search-tables';
import { mapVariantsToProducts } from './variant-functions';
import type { CatalogProduct, OfflineProductVariant, ProductVariant } from './variant-types';

type VariantTable = LocalDatabase['offlineProductVariants'];

/** Finds product variants on the device. */
@Service()
export class ProductVariantStoreService {
  /**
   * By SKU, name, barcode or product name. In a small shop the text may stand anywhere in them, in a
   * large one they begin with it: then indexes answer, however many products there are.
   */
  async search(query: string): Promise<ProductVariant[]> {
    const database = await LocalDatabase.getDB();
    const { offlineProductVariants: variants } = database;
    // Counting all rows would take longer the more there are.
    const some = await variants.limit(OFFLINE_SEARCH_THRESHOLD + 1).primaryKeys();
    const rows =
      some.length > OFFLINE_SEARCH_THRESHOLD
        ? await findInIndexes(variants, query)
        : await database.search('offlineProductVariants', query);
    return rows.map(mapOfflineProductVariantToVariant);
  }

  async findById(id: number): Promise<ProductVariant | undefined> {
    const { offlineProductVariants: variants } = await LocalDatabase.getDB();
    const row = await variants.get(id);
    return row && mapOfflineProductVariantToVariant(row);
  }

  async findByVariantIds(ids: readonly number[]): Promise<ProductVariant[]> {
    if (ids.length === 0) return [];
    const { offlineProductVariants: variants } = await LocalDatabase.getDB();
    const rows = await variants.bulkGet([...ids]);
    return rows.filter((row) => row !== undefined).map(mapOfflineProductVariantToVariant);
  }

  /** A barcode goes before a SKU that happens to be the same. */
  async findBySkuOrBarcode(code: string): Promise<ProductVariant | undefined> {
    const { offlineProductVariants: variants } = await LocalDatabase.getDB();
    const row =
      (await variants.where('barCode').equals(code).first()) ??
      (await variants.where('sku').equals(code).first());
    return row && mapOfflineProductVariantToVariant(row);
  }

  /** All variants of some products. */
  async findByIds(productIds: readonly number[]): Promise<ProductVariant[]> {
    const { offlineProductVariants: variants } = await LocalDatabase.getDB();
    return (await variants.where('productId').anyOf(productIds).toArray()).map(
      mapOfflineProductVariantToVariant,
    );
  }

  async findBySkus(skus: readonly string[]): Promise<ProductVariant[]> {
    return (await this.findByVariantSkus(skus)).map(mapOfflineProductVariantToVariant);
  }

  /** The rows as they are stored. */
  async findByVariantSkus(skus: readonly string[]): Promise<OfflineProductVariant[]> {
    const { offlineProductVariants: variants } = await LocalDatabase.getDB();
    const inOrder = [...new Set(skus)].sort();
    return (await Promise.all(inOrder.map((sku) => variants.where('sku').equals(sku).toArray()))).flat();
  }

  /** Products as a tile of the sell screen shows them. The tile's own id plays no part offline. */
  async getProductByIds(
    productIds: readonly number[],
    _categoryId: number,
    isPriceInclusive: boolean,
    taxes: readonly Tax[],
  ): Promise<CatalogProduct[]> {
    return mapVariantsToProducts(productIds, await this.findByIds(productIds), isPriceInclusive, taxes);
  }
}

async function findInIndexes(variants: VariantTable, query: string): Promise<OfflineProductVariant[]> {
  const indexes = ['sku', 'name', 'barCode', 'product.name'];
  const found = await Promise.all(
    indexes.map((index) => findByBeginning(variants, index, query, MOST_VARIANTS_FOUND)),
  );
  const unique = new Map(found.flat().map((row) => [row.id, row]));
  return [...unique.values()].slice(0, MOST_VARIANTS_FOUND);
}

/** A stored row in the shape of the back end's answers. */
export function mapOfflineProductVariantToVariant(row: OfflineProductVariant): ProductVariant {
  const variant: ProductVariant = {
    ...row,
    ProductVariantToStockLocations: row.productVariantToStockLocations.map((stock) => ({
      ...stock,
      Tax: stock.tax && { ...stock.tax, TaxLines: stock.tax.taxLines },
      VariantToTracks: stock.variantToTracks,
    })),
  };
  // Stands in for the variant that an extra is made of until that is looked up.
  const itself = row.variantExtraLocations.length > 0 ? copyRecord(variant) : undefined;
  return {
    ...variant,
    VariantExtraLocations: row.variantExtraLocations.map((location) => ({
      ...location,
      Extra: { ...location.extra, ProductVariant: itself },
    })),
    VariantToPackages: row.variantToPackages,
    Ecards: row.ecards,
    Product: { ...row.product, VariantToComposites: row.product.variantToComposites },
  };
}
