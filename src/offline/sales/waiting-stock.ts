import type { OfflineProductVariant } from '../../products/variant-types';
import type { ConfigRow } from '../database/database-schema';
import { type StockChange, subtractFromStock } from './subtract-from-stock';

/*
 * Until an offline sale is uploaded, the back end's stock figures are too high. The device therefore keeps the stock
 * changes of the sale in the `config` table, and subtracts them each time it loads stock figures from the back end.
 */

const PREFIX = 'waiting-stock/';

export const waitingStockKey = (saleKey: string) => PREFIX + saleKey;

/**
 * Stores products that were loaded from the back end. The back end's stock figures don't include the offline sales that
 * haven't been uploaded yet, so this function subtracts the quantities of these sales. `transaction` has to include the
 * tables `config` and `offlineProductVariants`.
 */
export function putMinusWaitingSales(
  transaction: IDBTransaction,
  variants: readonly OfflineProductVariant[],
): void {
  const keys = IDBKeyRange.bound(PREFIX, `${PREFIX}\uffff`);
  const waiting = transaction.objectStore('config').getAll(keys) as IDBRequest<ConfigRow[]>;
  const store = transaction.objectStore('offlineProductVariants');
  // Store the products at once, before the offline sales have been read, because the first sync has to be fast. Usually
  // there are no offline sales. If there are some, the products in them are stored again below, with the stock reduced
  // by these sales.
  for (const variant of variants) store.put(variant);
  waiting.onsuccess = () => {
    const changes = waiting.result.flatMap(({ value }) => value as readonly StockChange[]);
    const byVariant = Map.groupBy(changes, ({ productVariantId }) => productVariantId);
    for (const variant of variants) {
      const ofVariant = byVariant.get(variant.id);
      if (!ofVariant) continue;
      for (const change of ofVariant) subtractFromStock(variant, change);
      store.put(variant);
    }
  };
}
