import { ApiConfigKey, OFFLINE_SEARCH_THRESHOLD } from '../../../core/app-constants';
import { foldText } from '../../database/fold-text';
import type { LocalDatabase } from '../../database/local-database';
import type { OfflineProductVariant } from '../../../products/variant-types';

/** The searched texts of variants, by id. */
type Texts = ReadonlyMap<number, string>;

/** What can be searched in a small shop's variants. It stays in memory until a sync has brought others. */
export class VariantTexts {
  /** A shop that was large once counts as large from then on. */
  private large: LocalDatabase | undefined;
  private known:
    { readonly database: LocalDatabase; readonly marker: unknown; readonly texts: Texts } | undefined;

  /** Undefined in a shop with too many variants to look at each. */
  async of(database: LocalDatabase): Promise<Texts | undefined> {
    if (this.large === database) return undefined;
    // How far the product sync has come.
    const marker = (await database.config.get(ApiConfigKey.ProductApiConfig))?.value;
    if (marker && this.known?.marker === marker && this.known.database === database) return this.known.texts;

    const texts = await readTexts(database);
    if (texts) this.known = { database, marker, texts };
    else this.large = database;
    return texts;
  }
}

async function readTexts({ offlineProductVariants: variants }: LocalDatabase): Promise<Texts | undefined> {
  // Counting all rows would take longer the more there are.
  const some = await variants.limit(OFFLINE_SEARCH_THRESHOLD + 1).primaryKeys();
  if (some.length > OFFLINE_SEARCH_THRESHOLD) return undefined;
  return new Map((await variants.toArray()).map((row) => [row.id, textOf(row)]));
}

/** On lines of their own, so that nothing is found across two of them. */
function textOf({ sku, name, barCode, product }: OfflineProductVariant): string {
  return foldText([sku, name, barCode, product.name].join('\n'));
}
