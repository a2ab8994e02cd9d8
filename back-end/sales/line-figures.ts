import { kindOfPromotion } from '../../src/calc/pos-core/promotion/promotion-kinds';
import { round } from '../amounts';
import type { Tax } from '../sign-in/taxes';
import type { StoredInvoice, StoredLine } from './invoice-book';

/** The parts of the price of one unit. Amounts are without tax. Rates are fractions, such as 0.15 for 15 %. */
export interface LineFigures {
  readonly price: number;
  readonly extras: number;
  /** The discount that the cashier gave on this line, per unit. The discount on the whole invoice isn't included. */
  readonly discount: number;
  /** The amount that a promotion takes off one promoted unit. The line can also contain units without the promotion. */
  readonly promotion: number;
  /**
   * The number of units that are cheaper because the customer bought other units at the full price, such as 1 for "buy
   * two, get the third cheaper". 0 for all other promotions, and if there is no promotion.
   */
  readonly cheaperUnits: number;
  /** The discount on the whole invoice, such as 0.1 for 10 %. */
  readonly invoiceRate: number;
  readonly taxRate: number;
}

export function figuresOf(invoice: StoredInvoice, line: StoredLine): LineFigures {
  const { quantity, promotionQuantity, promotionAmount, costExclusive: price } = line;
  const invoiceRate = invoiceRateOf(invoice, line);
  // The line's own discount and its share of the invoice discount are stored as one number:
  // `line.discount = own + (promoted - own) * invoiceRate`. Solve this equation for `own`.
  const promoted = price * quantity - promotionAmount;
  const own = invoiceRate < 1 ? ((line.discount ?? 0) - promoted * invoiceRate) / (1 - invoiceRate) : 0;
  const hasTwoPrices = kindOfPromotion(line.promotion)?.discountedUnits === 'some' && promotionAmount > 0;
  return {
    price,
    extras: extrasOf(line) / quantity,
    discount: round(own / quantity, 8),
    promotion: promotionAmount / (promotionQuantity || quantity),
    cheaperUnits: hasTwoPrices ? promotionQuantity : 0,
    invoiceRate,
    taxRate: (taxOf(line)?.rate ?? 0) / 100,
  };
}

/**
 * Returns the rate of the discount on the whole invoice, or 0 if there is none. `line.discountRate` has two meanings:
 * if there is a discount on the whole invoice, it is the rate of that discount. Otherwise, it is the rate of the line's
 * own discount.
 */
export function invoiceRateOf({ discount }: Pick<StoredInvoice, 'discount'>, line: StoredLine): number {
  return discount.amount > 0 ? (line.discountRate ?? 0) : 0;
}

/** Reads the tax from the copy that is stored with each sold line, because the merchant may change the tax later. */
export function taxOf({ taxJson }: Pick<StoredLine, 'taxJson'>): Tax | null {
  return JSON.parse(taxJson || 'null') as Tax | null;
}

function extrasOf({ VariantToInvoiceExtras: extras }: StoredLine): number {
  return extras.reduce((total, { price, quantity }) => total + price * quantity, 0);
}
