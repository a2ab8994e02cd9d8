import type { OfflineProductVariant } from '../../products/variant-types';
import type { ConfigRow } from '../database/database-schema';
import { type StockChange, subtractFromStock } from './subtract-from-stock';

/*
 * The back end's stock figures don't include sales that aren't uploaded yet. So the device subtracts these sales each
 * time it loads new figures.
 */

const PREFIX = 'waiting-stock/';

export const waitingStockKey = (saleKey: string) => PREFIX + saleKey;

/** Stores products from the back end, and lowers their stock by the offline sales that aren't uploaded yet. */
export function putMinusWaitingSales(
  transaction: IDBTransaction,
  variants: readonly OfflineProductVariant[],
): void {
  const keys = IDBKeyRange.bound(PREFIX, `${PREFIX}\uffff`);
  const waiting = transaction.objectStore('config').getAll(keys) as IDBRequest<ConfigRow[]>;
  const store = transaction.objectStore('offlineProductVariants');
  // Store the products immediately, because usually no sales are waiting. If there are some, the stock is corrected
  // below.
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
