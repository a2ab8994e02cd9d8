import { round } from '../amounts';
import type { Tax } from '../sign-in/taxes';
import type { StoredInvoice, StoredLine } from './invoice-book';

/** What makes up the price of one unit; amounts without tax, rates as fractions. */
export interface LineFigures {
  readonly price: number;
  readonly extras: number;
  /** The line's own discount. */
  readonly discount: number;
  /** What the promotion takes off each unit that it covers. */
  readonly promotion: number;
  /** Units that a "buy some, get others cheaper" made cheaper; none under a plain promotion. */
  readonly cheaperUnits: number;
  /** Off all of it. */
  readonly invoiceRate: number;
  readonly taxRate: number;
}

export function figuresOf(invoice: StoredInvoice, line: StoredLine): LineFigures {
  const { quantity, promotionQuantity, promotionAmount, costExclusive: price } = line;
  const invoiceRate = invoiceRateOf(invoice, line);
  // The line's `discount` is its own and its share of the invoice's, one after the other.
  const promoted = price * quantity - promotionAmount;
  const own = invoiceRate < 1 ? ((line.discount ?? 0) - promoted * invoiceRate) / (1 - invoiceRate) : 0;
  const isConditional = line.promotion?.type === 'conditional' && promotionAmount > 0;
  return {
    price,
    extras: extrasOf(line) / quantity,
    discount: round(own / quantity, 8),
    promotion: promotionAmount / (promotionQuantity || quantity),
    cheaperUnits: isConditional ? promotionQuantity : 0,
    invoiceRate,
    taxRate: (taxOf(line)?.rate ?? 0) / 100,
  };
}

/** A line under an invoice discount has that one's rate. */
export function invoiceRateOf({ discount }: Pick<StoredInvoice, 'discount'>, line: StoredLine): number {
  return discount.amount > 0 ? (line.discountRate ?? 0) : 0;
}

/** The tax as it was at the time of the sale. */
export function taxOf({ taxJson }: Pick<StoredLine, 'taxJson'>): Tax | null {
  return JSON.parse(taxJson || 'null') as Tax | null;
}

function extrasOf({ VariantToInvoiceExtras: extras }: StoredLine): number {
  return extras.reduce((total, { price, quantity }) => total + price * quantity, 0);
}
