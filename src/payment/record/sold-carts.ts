import type { ConfigRow } from '../../offline/database/database-schema';
import type { LocalDatabase } from '../../offline/database/local-database';
import type { SaleRecord } from '../request/sale-request';

/*
 * After a crash, the device may restore a cart that was already sold. To recognize such a cart, the app stores the IDs
 * of sold carts. It also stores completed returns, because after a restart it tells the cashier which sale or return
 * was completed last.
 */

const PREFIX = 'sold-cart/';
const MAX_KEPT = 1_000;

export interface SoldCart {
  /** The ID of the sold cart. Missing for a return. */
  readonly cartId?: string;
  /** The invoice number on the receipt. */
  readonly number: string;
  readonly change: number;
  readonly soldAt: number;
}

export function soldCartNote({ id, answer, request }: SaleRecord): ConfigRow {
  return noteOf({ cartId: id, number: answer?.number ?? '', change: request.change });
}

export function returnNote(number: string): ConfigRow {
  return noteOf({ number, change: 0 });
}

function noteOf(completed: Omit<SoldCart, 'soldAt'>): ConfigRow {
  const soldAt = Date.now();
  const value: SoldCart = { ...completed, soldAt };
  return {
    key: `${PREFIX}${String(soldAt).padStart(15, '0')}/${completed.cartId ?? completed.number}`,
    value,
  };
}

/**
 * Returns the last 1,000 sold carts, oldest first, and deletes the records of all earlier ones. The app needs this list
 * after a crash, because the device may then restore a cart that was already sold. If the restored cart is in the list,
 * the app empties the cart, so that it isn't sold twice. Such a cart was sold shortly before the crash, so older
 * records aren't needed.
 */
export async function readSoldCarts({ config }: LocalDatabase): Promise<readonly SoldCart[]> {
  const rows = await config.where('key').startsWith(PREFIX).toArray();
  const tooOld = rows.splice(0, Math.max(0, rows.length - MAX_KEPT));
  await config.bulkDelete(tooOld.map(({ key }) => key));
  return rows.map(({ value }) => value as SoldCart);
}
