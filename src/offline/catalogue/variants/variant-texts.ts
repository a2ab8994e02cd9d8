import { ApiConfigKey, OFFLINE_SEARCH_THRESHOLD } from '../../../core/app-constants';
import type { OfflineProductVariant } from '../../../products/variant-types';
import { foldText } from '../../database/fold-text';
import type { LocalDatabase } from '../../database/local-database';

/** The texts that searches look through, by variant ID. */
type Texts = ReadonlyMap<number, string>;

/** Keeps the searched texts of a small shop's variants in memory until the next sync of the products. */
export class VariantTexts {
  /** The database of a shop with too many variants. Its variants aren't counted again, even if some are deleted. */
  private large: LocalDatabase | undefined;
  private known:
    { readonly database: LocalDatabase; readonly marker: unknown; readonly texts: Texts } | undefined;

  /** Returns the searched texts, or `undefined` if the shop has too many variants to search them one by one. */
  async of(database: LocalDatabase): Promise<Texts | undefined> {
    if (this.large === database) return undefined;
    // Every sync of the products changes this value, so it shows whether the cached texts are current.
    const marker = (await database.config.get(ApiConfigKey.ProductApiConfig))?.value;
    if (marker && this.known?.marker === marker && this.known.database === database) return this.known.texts;

    const texts = await readTexts(database);
    if (texts) this.known = { database, marker, texts };
    else this.large = database;
    return texts;
  }
}

async function readTexts({ offlineProductVariants: variants }: LocalDatabase): Promise<Texts | undefined> {
  // Don't count all rows, because counting takes longer the more there are.
  const some = await variants.limit(OFFLINE_SEARCH_THRESHOLD + 1).primaryKeys();
  if (some.length > OFFLINE_SEARCH_THRESHOLD) return undefined;
  return new Map((await variants.toArray()).map((row) => [row.id, textOf(row)]));
}

/** Separates the texts with line breaks, so that a search never matches across two of them. */
function textOf({ sku, name, barCode, product }: OfflineProductVariant): string {
  return foldText([sku, name, barCode, product.name].join('\n'));
}
