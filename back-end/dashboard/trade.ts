import { sum } from '../amounts';
import type { StoredInvoice, StoredLine } from '../sales/invoice-book';
import type { Merchant } from '../state';
import type { OnlineOrder } from './online-order';

/**
 * A sale or return, reduced to the data from which the figures on the dashboard are calculated. Amounts of returns are
 * negative.
 */
export interface Trade {
  readonly at: Date;
  /** The ID of the location, or the name of the online shop. */
  readonly branch: string;
  readonly isSale: boolean;
  readonly total: number;
  readonly withoutTax: number;
  readonly salesman: string | undefined;
  readonly lines: readonly {
    readonly variantId: number;
    readonly name: string;
    readonly quantity: number;
    /** The price of the whole line after all discounts, including extras and tax. */
    readonly total: number;
    readonly cost: number;
  }[];
}

export interface Period {
  readonly start: Date;
  /** The last moment that still belongs to the period. */
  readonly end: Date;
}

/** Returns all sales and returns of a period, including online orders. An empty list of branches means all branches. */
export function tradeIn(merchant: Merchant, { start, end }: Period, branches: readonly string[]): Trade[] {
  const { invoices, orders } = merchant;
  return [
    ...invoices.all().map((invoice) => tillTrade(merchant, invoice)),
    ...orders.map(onlineTrade),
  ].filter(({ at, branch }) => at >= start && at <= end && includesBranch(branches, branch));
}

export function includesBranch(branches: readonly string[], branch: string | number): boolean {
  return branches.length === 0 || branches.includes(String(branch));
}

function tillTrade({ staff }: Merchant, invoice: StoredInvoice): Trade {
  const { totals, salesman, userId, type } = invoice;
  return {
    at: invoice.completedAt,
    branch: String(invoice.locationId),
    isSale: type === 'POSSale',
    total: totals.total,
    withoutTax: totals.withoutTax,
    salesman: salesman?.name ?? staff.find(({ id }) => id === userId)?.name,
    lines: invoice.lines.map((line) => {
      const quantity = unitsOf(invoice, line);
      return {
        variantId: line.productVariantId,
        name: line.name,
        quantity,
        total: line.totalInclusive,
        cost: line.unitCost * quantity,
      };
    }),
  };
}

/**
 * Returns the number of units in a line. In a sale, `quantity` includes all units. In a return, the units that a
 * promotion had made cheaper are counted separately, in `promotionQuantity`.
 */
function unitsOf({ type }: StoredInvoice, { quantity, promotionQuantity }: StoredLine): number {
  return type === 'POSReturn' ? quantity + promotionQuantity : quantity;
}

function onlineTrade({ at, channel, lines }: OnlineOrder): Trade {
  return {
    at,
    branch: channel,
    isSale: true,
    total: sum(lines.map(({ total }) => total)),
    withoutTax: sum(lines.map(({ withoutTax }) => withoutTax)),
    salesman: undefined,
    lines,
  };
}
