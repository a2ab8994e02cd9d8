/*
 * Turns the sales and returns of a period into the rows of one dashboard chart. Each chart groups
 * the trades, or their lines, by a key and adds up the totals including tax; returns are negative,
 * so they lower the sums. Rows by day are in order of date, and the other charts rank their rows
 * by sales. The keys of `charts` are also the names that the dashboard route accepts in its path.
 */
import { round, sum } from '../amounts';
import { localTimeText } from '../calendar';
import { categoryPath } from '../catalogue/category-path';
import type { Merchant } from '../state';
import { includesBranch, type Trade } from './trade';

/** The data from which a chart is calculated: the sales and returns of a period in the chosen branches. */
export interface ChartData {
  readonly merchant: Merchant;
  readonly trade: readonly Trade[];
  readonly branches: readonly string[];
  readonly timezone: string;
}

interface Share {
  readonly name: string;
  readonly sales: number;
}

export const charts = {
  days: ({ trade, timezone }: ChartData) => {
    // The first ten characters are the local date. A sale at 22:30 UTC therefore counts for the
    // next day in Riyadh. A day without sales or returns gets no row.
    const days = Map.groupBy(trade, ({ at }) => localTimeText(at, timezone).slice(0, 10));
    return [...days]
      .map(([date, ofDay]) => ({
        date,
        sales: round(sum(ofDay.map(({ total }) => total))),
        salesCount: ofDay.filter(({ isSale }) => isSale).length,
      }))
      .sort((a, b) => a.date.localeCompare(b.date));
  },

  products: ({ merchant, trade, branches }: ChartData) => {
    const lines = Map.groupBy(
      trade.flatMap((one) => one.lines),
      ({ variantId }) => variantId,
    );
    const products = [...lines].map(([variantId, sold]) => ({
      name: sold[0]?.name ?? '',
      sales: round(sum(sold.map(({ total }) => total))),
      totalSold: round(sum(sold.map(({ quantity }) => quantity)), 3),
      inventory: inventoryOf(merchant, variantId, branches),
    }));
    return best(products).slice(0, 10);
  },

  categories: ({ merchant: { catalogue }, trade }: ChartData) => {
    // The chart shows only top-level categories, so the sales of a subcategory are added to its top-level category.
    const categoryOf = (variantId: number) => {
      // A variant or product that can't be found leads to an undefined name, and `shares` then
      // leaves the line out of the chart.
      const product = catalogue.product(catalogue.variant(variantId)?.productId ?? 0);
      const topId = categoryPath(catalogue.categories, product?.categoryId ?? null).at(-1);
      return catalogue.categories.find(({ id }) => id === topId)?.name;
    };
    const lines = trade.flatMap((one) => one.lines);
    return best(
      shares(
        lines,
        ({ variantId }) => categoryOf(variantId),
        ({ total }) => total,
      ),
    ).slice(0, 10);
  },

  branches: ({ merchant: { locations }, trade }: ChartData) => {
    // Location IDs are numbers but `branch` is text, hence the conversion. An online shop matches
    // no location and keeps its channel name.
    const nameOf = ({ branch }: Trade) => locations.find(({ id }) => String(id) === branch)?.name ?? branch;
    return best(shares(trade, nameOf, ({ total }) => total)).slice(0, 10);
  },

  salesmen: ({ trade }: ChartData) => {
    // Online orders have no salesman, so `shares` drops them here. Unlike the other rankings, this
    // list isn't cut to ten rows.
    return best(
      shares(
        trade,
        ({ salesman }) => salesman,
        ({ total }) => total,
      ),
    );
  },
};

/**
 * Returns the total stock of a variant in the given branches, or `null` if the shop doesn't count the stock of this
 * variant.
 */
function inventoryOf(
  { catalogue, locations }: Merchant,
  variantId: number,
  branches: readonly string[],
): number | null {
  const variant = catalogue.variant(variantId);
  if (!variant?.manageStockLevel) return null;
  const places = locations.filter(({ id }) => includesBranch(branches, id));
  return round(sum(places.map(({ id }) => catalogue.quantityAt(variant, id))), 3);
}

function shares<T>(
  items: readonly T[],
  nameOf: (item: T) => string | undefined,
  amountOf: (item: T) => number,
): Share[] {
  // Grouping is by name, not by ID, so two categories or branches with the same name become one
  // row.
  return [...Map.groupBy(items, nameOf)].flatMap(([name, group]) =>
    name === undefined ? [] : { name, sales: round(sum(group.map(amountOf))) },
  );
}

function best<T extends Share>(entries: readonly T[]): T[] {
  return entries.toSorted((a, b) => b.sales - a.sales);
}
