import type { ConfigRow } from '../../offline/database/database-schema';
import type { LocalDatabase } from '../../offline/database/local-database';
import type { SaleRecord } from '../request/sale-request';

/*
 * What the device keeps of a cart may be older than its sale. After a crash it may hold goods that were sold,
 * so the ids of sold carts lie in the device's database, by the time of the sale. Returns lie among them: after
 * a restart the cashier is told what was completed last.
 */

const PREFIX = 'sold-cart/';
const MOST_KEPT = 1_000;

export interface SoldCart {
  /** a return has none */
  readonly cartId?: string;
  /** as on the receipt */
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

/** The newest last; those that no stored cart can be as old as are forgotten. */
export async function readSoldCarts({ config }: LocalDatabase): Promise<readonly SoldCart[]> {
  const rows = await config.where('key').startsWith(PREFIX).toArray();
  const tooOld = rows.splice(0, Math.max(0, rows.length - MOST_KEPT));
  await config.bulkDelete(tooOld.map(({ key }) => key));
  return rows.map(({ value }) => value as SoldCart);
}
