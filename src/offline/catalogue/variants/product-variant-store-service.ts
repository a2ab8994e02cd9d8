import { Service } from '@angular/core';
import type { Tax } from '../../../core/settings/tax-service';
import { toWesternDigits } from '../../../core/text/to-western-digits';
import { mapVariantsToProducts } from '../../../products/variant-functions';
import type { CatalogProduct, OfflineProductVariant, ProductVariant } from '../../../products/variant-types';
import { findByPrefix } from '../../database/find-by-prefix';
import { foldText } from '../../database/fold-text';
import { LocalDatabase } from '../../database/local-database';
import { VariantTexts } from './variant-texts';

type VariantTable = LocalDatabase['offlineProductVariants'];

const MAX_VARIANTS_FOUND = 40;

@Service()
export class ProductVariantStoreService {
  private readonly texts = new VariantTexts();

  /**
   * Finds variants by their SKU, name, barcode or product name. If the shop has few variants, the text can be anywhere
   * in these fields. If the shop has many variants, one of the fields has to begin with the text, because only such a
   * search can use the indexes of the database. Any other search would be slow.
   */
  async search(query: string): Promise<ProductVariant[]> {
    const database = await LocalDatabase.getDB();
    const texts = await this.texts.of(database);
    if (!texts)
      return (await findInIndexes(database.offlineProductVariants, query)).map(
        mapOfflineProductVariantToVariant,
      );
    const folded = foldText(query);
    const found = [...texts].filter(([, text]) => text.includes(folded)).slice(0, MAX_VARIANTS_FOUND);
    return this.findByVariantIds(found.map(([id]) => id));
  }

  /** @deprecated This app doesn't use it. Kept for other apps that share this code. */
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

  /**
   * Finds the variant with this barcode or SKU. If the code is the barcode of one variant and the SKU of another,
   * returns the variant with the barcode.
   */
  async findBySkuOrBarcode(code: string): Promise<ProductVariant | undefined> {
    const { offlineProductVariants: variants } = await LocalDatabase.getDB();
    const row =
      (await variants.where('barCode').equals(code).first()) ??
      (await variants.where('sku').equals(code).first());
    if (row) return mapOfflineProductVariantToVariant(row);
    // A barcode scanner works like a keyboard. On a device that is set to Arabic, the scanned digits can arrive as
    // Arabic digits. So try again with Western digits.
    const western = toWesternDigits(code);
    return western === code ? undefined : this.findBySkuOrBarcode(western);
  }

  async findByIds(productIds: readonly number[]): Promise<ProductVariant[]> {
    const { offlineProductVariants: variants } = await LocalDatabase.getDB();
    return (await readEach(variants, 'productId', productIds)).map(mapOfflineProductVariantToVariant);
  }

  async findBySkus(skus: readonly string[]): Promise<ProductVariant[]> {
    return (await this.findByVariantSkus(skus)).map(mapOfflineProductVariantToVariant);
  }

  /** Returns the variants as they are stored on the device, without converting them into the format of the back end. */
  async findByVariantSkus(skus: readonly string[]): Promise<OfflineProductVariant[]> {
    const { offlineProductVariants: variants } = await LocalDatabase.getDB();
    return readEach(variants, 'sku', [...skus].sort());
  }

  /**
   * Returns products in the format that the tiles of the sell page need. `_categoryId` isn't used.
   * @deprecated This app doesn't use it. Kept for other apps that share this code.
   */
  async getProductByIds(
    productIds: readonly number[],
    _categoryId: number,
    isPriceInclusive: boolean,
    taxes: readonly Tax[],
  ): Promise<CatalogProduct[]> {
    return mapVariantsToProducts(productIds, await this.findByIds(productIds), isPriceInclusive, taxes);
  }
}

/**
 * Runs one query for each value, all of them at the same time. A single query for all values would be many times
 * slower, because it would look up the values in the index one after the other.
 */
async function readEach(
  variants: VariantTable,
  index: string,
  values: readonly (number | string)[],
): Promise<OfflineProductVariant[]> {
  const reads = [...new Set(values)].map((value) => variants.where(index).equals(value).toArray());
  return (await Promise.all(reads)).flat();
}

async function findInIndexes(variants: VariantTable, query: string): Promise<OfflineProductVariant[]> {
  const indexes = ['sku', 'name', 'barCode', 'product.name'];
  const found = await Promise.all(
    indexes.map((index) => findByPrefix(variants, index, query, MAX_VARIANTS_FOUND)),
  );
  const unique = new Map(found.flat().map((row) => [row.id, row]));
  return [...unique.values()].slice(0, MAX_VARIANTS_FOUND);
}

/** Converts a variant from the format in which the device stores it into the format of the back end's responses. */
export function mapOfflineProductVariantToVariant(row: OfflineProductVariant): ProductVariant {
  return {
    ...row,
    ProductVariantToStockLocations: row.productVariantToStockLocations.map((stock) => ({
      ...stock,
      Tax: stock.tax && { ...stock.tax, TaxLines: stock.tax.taxLines },
      VariantToTracks: stock.variantToTracks,
    })),
    VariantExtraLocations: row.variantExtraLocations.map((location) => ({
      ...location,
      Extra: location.extra,
    })),
    VariantToPackages: row.variantToPackages,
    Ecards: row.ecards,
    Product: { ...row.product, VariantToComposites: row.product.variantToComposites },
  };
}
