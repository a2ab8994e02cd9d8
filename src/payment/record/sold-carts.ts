import type { ConfigRow } from '../../offline/database/database-schema';

/*
 * The browser brings the stored cart to the disk up to a minute late. After a crash it may hold goods that
 * were sold, so the ids of sold carts lie in the device's database, by the time of the sale.
 */

const PREFIX = 'sold-cart/';

export function soldCartNote(cartId: string): ConfigRow {
  return { key: `${PREFIX}${String(Date.now()).padStart(15, '0')}/${cartId}`, value: cartId };
}
