import type { ConfigRow } from '../../offline/database/database-schema';
import type { LocalDatabase } from '../../offline/database/local-database';
import type { SaleRecord } from '../request/sale-request';

/*
 * Remembers which carts have been paid for. After a crash, the device may restore such a cart, and the app then empties
 * it, so that the customer isn't charged twice. Completed returns are remembered too, because after a restart the app
 * tells the cashier which sale or return was completed last.
 */

const PREFIX = 'sold-cart/';
const MAX_KEPT = 1_000;

export interface SoldCart {
  /** The ID of the cart from which the sale was made. Missing for a return. */
  readonly cartId?: string;
  /** The invoice number on the receipt. */
  readonly number: string;
  /** The cash in SAR that the customer gets: the change of a sale, or the refund of a return. */
  readonly change: number;
  readonly soldAt: number;
}

export function soldCartNote({ id, answer, request }: SaleRecord): ConfigRow {
  return noteOf({ cartId: id, number: answer?.number ?? '', change: request.change });
}

export function returnNote(number: string, refundedCash = 0): ConfigRow {
  return noteOf({ number, change: refundedCash });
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
 * Returns the last 1,000 carts that were paid for, oldest first, and deletes older records. After a crash, the device
 * may restore a cart that the customer has already paid for. The app finds such a cart in this list and empties it, so
 * that the customer isn't charged twice.
 */
export async function readSoldCarts({ config }: LocalDatabase): Promise<readonly SoldCart[]> {
  const rows = await config.where('key').startsWith(PREFIX).toArray();
  const tooOld = rows.splice(0, Math.max(0, rows.length - MAX_KEPT));
  await config.bulkDelete(tooOld.map(({ key }) => key));
  return rows.map(({ value }) => value as SoldCart);
}
