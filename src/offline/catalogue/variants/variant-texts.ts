import { ApiConfigKey, OFFLINE_SEARCH_THRESHOLD } from '../../../core/app-constants';
import type { OfflineProductVariant } from '../../../products/variant-types';
import { foldText } from '../../database/fold-text';
import type { LocalDatabase } from '../../database/local-database';

/** The searchable text of each variant, by variant ID. */
type Texts = ReadonlyMap<number, string>;

/**
 * Keeps the searchable texts of a small shop's variants in memory, so that a search doesn't have to read all variants
 * from the database. Reads the texts again after each sync of the products.
 */
export class VariantTexts {
  /**
   * The database of the last shop that had so many variants that the app doesn't keep their searchable texts in memory.
   * While this database is still the current one, searches don't have to count the variants again. After a user of
   * another shop signs in, the app uses another database, and counts again.
   */
  private large: LocalDatabase | undefined;
  private known:
    { readonly database: LocalDatabase; readonly marker: unknown; readonly texts: Texts } | undefined;

  /**
   * Returns the searchable texts of all variants, or `undefined` if the shop has too many variants to keep their texts
   * in memory.
   */
  async of(database: LocalDatabase): Promise<Texts | undefined> {
    if (this.large === database) return undefined;
    // Every sync of the products changes this value. If it is still the same, the texts in memory are up to date.
    const marker = (await database.config.get(ApiConfigKey.ProductApiConfig))?.value;
    if (marker && this.known?.marker === marker && this.known.database === database) return this.known.texts;

    const texts = await readTexts(database);
    if (texts) this.known = { database, marker, texts };
    else this.large = database;
    return texts;
  }
}

async function readTexts({ offlineProductVariants: variants }: LocalDatabase): Promise<Texts | undefined> {
  // Stop counting when there are more than `OFFLINE_SEARCH_THRESHOLD` variants, because counting all rows of a large
  // table is slow.
  const some = await variants.limit(OFFLINE_SEARCH_THRESHOLD + 1).primaryKeys();
  if (some.length > OFFLINE_SEARCH_THRESHOLD) return undefined;
  return new Map((await variants.toArray()).map((row) => [row.id, textOf(row)]));
}

/**
 * Joins the searchable fields with line breaks. Without the line breaks, a search could match the end of one field
 * together with the beginning of the next.
 */
function textOf({ sku, name, barCode, product }: OfflineProductVariant): string {
  return foldText([sku, name, barCode, product.name].join('\n'));
}
