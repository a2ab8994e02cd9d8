import { round, sum } from '../amounts';
import type { StoredInvoice, StoredLine } from '../sales/invoice-book';

/**
 * Returns how many units of a line the customer can still return. `earlier` contains the previous returns of the sale.
 */
export function unitsLeft(line: StoredLine, earlier: readonly StoredInvoice[]): number {
  const back = returnsOfLine(line, earlier).map(
    ({ quantity, promotionQuantity }) => quantity + promotionQuantity,
  );
  // Quantities of returns are negative. Adding them to the sold quantity gives the units that can still be returned.
  return round(line.quantity + sum(back), 6);
}

export function returnsOfLine({ id }: StoredLine, earlier: readonly StoredInvoice[]): StoredLine[] {
  return earlier.flatMap(({ lines }) => lines.filter(({ soldLineId }) => soldLineId === id));
}
