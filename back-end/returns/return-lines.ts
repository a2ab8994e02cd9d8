import { sum } from '../amounts';
import type { StoredInvoice, StoredLine } from '../sales/invoice-book';
import { figuresOf, taxOf } from '../sales/line-figures';
import type { ReturnedProduct } from './read-return';
import { refundOfProduct, type Family } from './refund-of';

type ReturnLine = Omit<StoredLine, 'id'>;

/**
 * Converts a line of a sale into a line of a return. Unit prices stay the same; quantities and totals become negative.
 */
export function returnLine(sale: StoredInvoice, returned: ReturnedProduct, family: Family): ReturnLine {
  const { line, quantity, cheaperQuantity, tracks } = returned;
  const { cheaperUnits, price, extras, taxRate } = figuresOf(sale, line);
  const units = quantity + cheaperQuantity;
  const share = units / line.quantity;
  // Calculate which fraction of the line's promotion discount belongs to the returned units. If a promotion made only
  // some units cheaper, as in "buy two, get one free", only these cheaper units count.
  const promotedShare = cheaperUnits === 0 ? share : cheaperQuantity / cheaperUnits;
  const totalInclusive = refundOfProduct(sale, returned, family);
  const totalExclusive = totalInclusive / (1 + taxRate);
  const { id, ...sold } = line;
  return {
    ...sold,
    soldLineId: id,
    quantity: -quantity,
    promotionQuantity: -cheaperQuantity,
    subtotalExclusive: -(price + extras) * units,
    totalExclusive: -totalExclusive,
    totalInclusive: -totalInclusive,
    taxAmount: totalExclusive - totalInclusive,
    discount: -(line.discount ?? 0) * share,
    extrasDiscount: -line.extrasDiscount * share,
    promotionAmount: -line.promotionAmount * promotedShare,
    VariantToInvoiceExtras: line.VariantToInvoiceExtras.map((extra) => ({
      ...extra,
      // The app divides the number of extras by `quantity`, or by `cheaperQuantity` if `quantity` is 0, to show the
      // number per unit, such as 2 slices of cheese on each burger. So multiply by the same value here.
      quantity: (extra.quantity / line.quantity) * -(quantity || cheaperQuantity),
    })),
    VariantToInvoiceTracks: tracks.flatMap(({ trackNo, quantity: count }) => {
      const track = line.VariantToInvoiceTracks.find((held) => held.trackNo === trackNo);
      return track ? { ...track, quantity: -count } : [];
    }),
  };
}

/**
 * Prepares the lines of a return for the stock update. In a return, `quantity` counts only the units that were sold at
 * the normal price. The units that a promotion had made cheaper are counted in `promotionQuantity`. All of these units
 * go back into stock, so this function adds the two numbers.
 */
export function linesForStock(lines: readonly ReturnLine[]): ReturnLine[] {
  return lines.map((line) => {
    const quantity = line.quantity + line.promotionQuantity;
    const share = quantity / (line.quantity || line.promotionQuantity);
    return {
      ...line,
      quantity,
      VariantToInvoiceExtras: line.VariantToInvoiceExtras.map((extra) => ({
        ...extra,
        quantity: extra.quantity * share,
      })),
    };
  });
}

/** Adds up each tax, such as VAT, over all lines. `taxableAmount` is the amount on which the tax was charged. */
export function taxesOf(lines: readonly ReturnLine[]): StoredInvoice['taxes'] {
  const texts = new Set(lines.map(({ taxJson }) => taxJson));
  return [...texts].flatMap((taxJson) => {
    const tax = taxOf({ taxJson });
    const taxed = lines.filter((line) => line.taxJson === taxJson);
    return tax
      ? {
          ...tax,
          totalAmount: sum(taxed.map(({ taxAmount }) => taxAmount)),
          taxableAmount: sum(taxed.map(({ totalExclusive }) => totalExclusive)),
        }
      : [];
  });
}
