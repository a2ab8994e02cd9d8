import { ApiConfigKey, OFFLINE_SEARCH_THRESHOLD } from '../../core/app-constants';
import { foldText } from '../database/fold-text';
import type { LocalDatabase } from '../database/local-database';
import type { OfflineProductVariant } from './variant-types';

/** The searched texts of variants, by id. */
type Texts = ReadonlyMap<number, string>;

/** What can be searched in a small shop's variants. It stays in memory until a sync has brought others. */
export class VariantTexts {
  private known:
    | {
        readonly database: LocalDatabase;
        /** how far the product sync had come */
        readonly marker: unknown;
        readonly texts: Promise<Texts | undefined>;
      }
    | undefined;

  /** Undefined in a shop with too many variants to look at each. */
  async of(database: LocalDatabase): Promise<Texts | undefined> {
    const marker = (await database.config.get(ApiConfigKey.ProductApiConfig))?.value;
    const isKnown = marker && this.known?.marker === marker && this.known.database === database;
    if (!isKnown) {
      const texts = readTexts(database);
      this.known = { database, marker, texts };
      texts.catch(() => (this.known = undefined));
    }
    return this.known?.texts;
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
