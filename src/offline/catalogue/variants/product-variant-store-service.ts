import { Service } from '@angular/core';
import { copyRecord } from '../../../calc/pos-core/copy-record';
import type { Tax } from '../../../core/settings/tax-service';
import { toWesternDigits } from '../../../core/text/to-western-digits';
import { findByBeginning } from '../../database/find-by-beginning';
import { foldText } from '../../database/fold-text';
import { LocalDatabase } from '../../database/local-database';
import { mapVariantsToProducts } from '../../../products/variant-functions';
import { VariantTexts } from './variant-texts';
import type { CatalogProduct, OfflineProductVariant, ProductVariant } from '../../../products/variant-types';

type VariantTable = LocalDatabase['offlineProductVariants'];

const MOST_VARIANTS_FOUND = 40;

/** Finds product variants on the device. */
@Service()
export class ProductVariantStoreService {
  private readonly texts = new VariantTexts();

  /**
   * By SKU, name, barcode or product name. In a small shop the text may stand anywhere in them, in a
   * large one they begin with it: then indexes answer, however many products there are.
   */
  async search(query: string): Promise<ProductVariant[]> {
    const database = await LocalDatabase.getDB();
    const texts = await this.texts.of(database);
    if (!texts)
      return (await findInIndexes(database.offlineProductVariants, query)).map(
        mapOfflineProductVariantToVariant,
      );
    const folded = foldText(query);
    const found = [...texts].filter(([, text]) => text.includes(folded)).slice(0, MOST_VARIANTS_FOUND);
    return this.findByVariantIds(found.map(([id]) => id));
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
    if (row) return mapOfflineProductVariantToVariant(row);
    // A scanner types like a keyboard, which may be an Arabic one.
    const western = toWesternDigits(code);
    return western === code ? undefined : this.findBySkuOrBarcode(western);
  }

  /** All variants of some products. */
  async findByIds(productIds: readonly number[]): Promise<ProductVariant[]> {
    const { offlineProductVariants: variants } = await LocalDatabase.getDB();
    return (await readEach(variants, 'productId', productIds)).map(mapOfflineProductVariantToVariant);
  }

  async findBySkus(skus: readonly string[]): Promise<ProductVariant[]> {
    return (await this.findByVariantSkus(skus)).map(mapOfflineProductVariantToVariant);
  }

  /** The rows as they are stored. */
  async findByVariantSkus(skus: readonly string[]): Promise<OfflineProductVariant[]> {
    const { offlineProductVariants: variants } = await LocalDatabase.getDB();
    return readEach(variants, 'sku', [...skus].sort());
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

/** One read per value, all at once: stepping through an index from one to the next takes many times as long. */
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
