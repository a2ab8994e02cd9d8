import { sum } from '../amounts';
import type { StoredInvoice, StoredLine } from '../sales/invoice-book';
import type { Merchant } from '../state';
import type { OnlineOrder } from './online-order';

/** One sale or return as reports count it; amounts of returns are negative. */
export interface Trade {
  readonly at: Date;
  /** Id of the location, or the online channel. */
  readonly branch: string;
  readonly isSale: boolean;
  readonly total: number;
  readonly withoutTax: number;
  readonly salesman: string | undefined;
  readonly lines: readonly {
    readonly variantId: number;
    readonly name: string;
    readonly quantity: number;
    /** With tax. */
    readonly total: number;
    readonly cost: number;
  }[];
}

export interface Period {
  readonly start: Date;
  /** Its last moment. */
  readonly end: Date;
}

/** Everything sold and returned in a period, at the till and online. No branches means all. */
export function tradeIn(merchant: Merchant, { start, end }: Period, branches: readonly string[]): Trade[] {
  const { invoices, orders } = merchant;
  return [
    ...invoices.all().map((invoice) => tillTrade(merchant, invoice)),
    ...orders.map(onlineTrade),
  ].filter(({ at, branch }) => at >= start && at <= end && isAmong(branches, branch));
}

export function isAmong(branches: readonly string[], branch: string | number): boolean {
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

/** Returns keep the units that a promotion had made cheaper apart from the others. */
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
