import type { OfflineProductVariant } from '../../products/variant-types';
import type { ConfigRow } from '../database/database-schema';
import { type StockChange, subtractFromStock } from './subtract-from-stock';

/*
 * Until an offline sale is uploaded, its changes in stock are kept in the `config` table. The back end doesn't know
 * these changes yet. So each time the device loads stock from the back end, it has to subtract the sold products again.
 */

const PREFIX = 'waiting-stock/';

export const waitingStockKey = (saleKey: string) => PREFIX + saleKey;

/**
 * Stores products from the back end. Subtracts from their stock what was sold in offline sales that haven't been
 * uploaded yet. The transaction has to include the table `config`.
 */
export function putMinusWaitingSales(
  transaction: IDBTransaction,
  variants: readonly OfflineProductVariant[],
): void {
  const keys = IDBKeyRange.bound(PREFIX, `${PREFIX}\uffff`);
  const waiting = transaction.objectStore('config').getAll(keys) as IDBRequest<ConfigRow[]>;
  const store = transaction.objectStore('offlineProductVariants');
  // Store the products at once, before the offline sales have been read. Usually there are none, and the first sync has
  // to be fast.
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
