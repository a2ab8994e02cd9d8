import { round, sum } from '../amounts';
import type { Merchant } from '../state';

/** Lists the sales at registers and the orders from online shops, newest first. */
export function latestSales({ invoices, orders, locations }: Merchant) {
  const placeOf = (locationId: number) => locations.find(({ id }) => id === locationId)?.name;
  const sold = invoices
    .all()
    .filter(({ type }) => type === 'POSSale')
    .map((invoice) => ({
      id: invoice.id,
      // A sale with an order reference belongs to an online order that the customer picked up and paid for in the shop.
      type: invoice.orderReference === undefined ? 'POSSale' : 'SaleOrder',
      channel: 'POS',
      invoiceNumber: invoice.number,
      reference: invoice.orderReference ?? '',
      totalTaxInclusive: invoice.totals.total,
      stockLocationName: placeOf(invoice.locationId),
      createdAt: invoice.completedAt.toISOString(),
    }));
  const ordered = orders.map(({ id, channel, reference, lines, locationId, at }) => ({
    id,
    type: 'order',
    channel,
    invoiceNumber: '',
    reference,
    totalTaxInclusive: round(sum(lines.map(({ total }) => total))),
    stockLocationName: placeOf(locationId),
    createdAt: at.toISOString(),
  }));
  return [...sold, ...ordered].sort((a, b) => b.createdAt.localeCompare(a.createdAt));
}
