import type { ConfigRow } from '../database/database-schema';
import type { OfflineProductVariant } from '../../products/variant-types';
import { type StockChange, takeFrom } from './take-from-stock';

/*
 * What each sale that waits on the device has taken from stock, kept in `config` as long as the sale waits. The
 * back end doesn't know of it: wherever its stock is taken over, this is taken off again.
 */

const PREFIX = 'waiting-stock/';

export const waitingStockKey = (saleKey: string) => PREFIX + saleKey;

/** Puts products as the back end has them, less what waits. Belongs to a transaction with `config`. */
export function putLowered(transaction: IDBTransaction, variants: readonly OfflineProductVariant[]): void {
  const keys = IDBKeyRange.bound(PREFIX, `${PREFIX}\uffff`);
  const waiting = transaction.objectStore('config').getAll(keys) as IDBRequest<ConfigRow[]>;
  const store = transaction.objectStore('offlineProductVariants');
  // At once, since nearly always nothing waits, and a first load has no time to ask first.
  for (const variant of variants) store.put(variant);
  waiting.onsuccess = () => {
    const changes = waiting.result.flatMap(({ value }) => value as readonly StockChange[]);
    const byVariant = Map.groupBy(changes, ({ productVariantId }) => productVariantId);
    for (const variant of variants) {
      const ofVariant = byVariant.get(variant.id);
      if (!ofVariant) continue;
      for (const change of ofVariant) takeFrom(variant, change);
      store.put(variant);
    }
  };
}
