import type { OfflineProductVariant } from '../../products/variant-types';
import type { ConfigRow } from '../database/database-schema';
import { type StockChange, subtractFromStock } from './subtract-from-stock';

/*
 * While an offline sale waits for its upload, the `config` table keeps its changes in stock. The back end doesn't know
 * of them yet, so they are subtracted again whenever the back end's stock is copied to this device.
 */

const PREFIX = 'waiting-stock/';

export const waitingStockKey = (saleKey: string) => PREFIX + saleKey;

/**
 * Stores products from the back end, minus what waiting offline sales have sold. The transaction has to include
 * `config`.
 */
export function putMinusWaitingSales(
  transaction: IDBTransaction,
  variants: readonly OfflineProductVariant[],
): void {
  const keys = IDBKeyRange.bound(PREFIX, `${PREFIX}\uffff`);
  const waiting = transaction.objectStore('config').getAll(keys) as IDBRequest<ConfigRow[]>;
  const store = transaction.objectStore('offlineProductVariants');
  // Store the products first and look for waiting sales afterwards: usually there are none, and the first load has to
  // be fast.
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
