/*
 * Builds a fixed series of 35 online orders with one line each, taking names, prices and costs
 * from the catalogue. The position in the series decides everything else, so only the dates move
 * with the current day. Position 8, for example, is 54 days ago at 18:00, for three units of SKU
 * 2014 from `salla`.
 */
import { startOfDay } from '../calendar';
import type { Catalogue } from '../catalogue/catalogue';
import { asEntered } from '../catalogue/prices';
import type { OnlineOrder } from '../dashboard/online-order';

const hourMs = 60 * 60 * 1000;
const skus = ['1001', '2014', '2009', '6101', '2011', '9070', '7001'];

/** Creates an online order for every second day of the last ten weeks. */
export function demoOrders(catalogue: Catalogue, timezone: string): OnlineOrder[] {
  return Array.from({ length: 35 }, (_, index): OnlineOrder => {
    const daysAgo = 70 - index * 2;
    const sku = skus[index % skus.length];
    const [variantId = 0] = catalogue.withSku(sku);
    const variant = catalogue.variant(variantId);
    const [row] = variant?.stock ?? [];
    if (!variant || !row) throw new Error(`The demo shop has no stock of SKU ${sku}.`);
    // `retailPrice` is without tax, so `total` converts it to the price including tax while
    // `withoutTax` uses it directly.
    const quantity = 1 + (index % 3);
    return {
      id: 5001 + index,
      channel: index % 3 === 0 ? 'zid' : 'salla',
      reference: `W-${1041 + index}`,
      at: new Date(startOfDay(-daysAgo, timezone).getTime() + (10 + (index % 9)) * hourMs),
      locationId: row.locationId,
      lines: [
        {
          variantId,
          name: variant.name,
          quantity,
          total: quantity * asEntered(row.retailPrice, 'Inclusive', catalogue.taxOf(row).rate),
          withoutTax: quantity * row.retailPrice,
          cost: quantity * row.cost,
        },
      ],
    };
  });
}
