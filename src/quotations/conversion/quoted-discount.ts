import { DiscountKind, DiscountType, type TaxationType } from '../../core/app-constants';
import { roundAmount } from '../../core/money/money-helpers';
import { PrecisionMath, sumOf } from '../../core/money/precision-math';
import type { PriceConfiguration } from '../../core/settings/tax-service';
import { parseJson } from '../../core/storage/parse-json';
import { withTax } from '../../products/variant-functions';
import { type GeneralDiscount, noGeneralDiscount } from '../../sale/cart/sale-cart';
import { taxRateOf } from '../document/quoted-amounts';
import type { Quotation, QuotationDiscountEntry, QuotedLine } from '../quotation';

const { add, multiply, divide } = PrecisionMath;

/**
 * Returns the discount on the whole cart when a quotation is turned into a sale. `sold` contains the lines that are
 * part of the sale: quoted products that are no longer available are left out. A percentage stays the same. A fixed
 * amount is reduced in proportion: if `sold` is worth half of the quotation, half of the amount remains.
 *
 * A fixed amount also changes if the merchant has switched between prices with and without tax since the quotation was
 * created. For example, 10 riyals without tax become 11.50 riyals with 15 % tax.
 */
export function quotedDiscount(
  quotation: Quotation,
  { sellTaxStatus }: PriceConfiguration,
  sold = quotation.VariantToQuotations,
): GeneralDiscount {
  const entries = parseJson<unknown>(quotation.discountsJson);
  const entry = Array.isArray(entries)
    ? (entries as QuotationDiscountEntry[]).find(({ discountType }) => discountType === DiscountKind.DISCOUNT)
    : undefined;
  if (!entry?.discount) return noGeneralDiscount;

  const { type, discount: amount } = entry;
  if (type !== DiscountType.FIXED) return { type, amount };
  const quotedStatus = quotation.priceConfigurationJson?.sellTaxStatus ?? sellTaxStatus;
  const whole = quotedValue(quotation.VariantToQuotations, quotedStatus);
  const part = quotedValue(sold, sellTaxStatus);
  return { type, amount: part === whole ? amount : roundAmount(divide(multiply(amount, part), whole)) };
}

/**
 * Returns the total of the lines and their extras at the quoted prices. `sellTaxStatus` decides whether the total
 * includes tax.
 */
function quotedValue(lines: readonly QuotedLine[] = [], sellTaxStatus: TaxationType | undefined): number {
  return sumOf(
    lines.map((line) => {
      const { quantity, priceTaxExclusive, VariantToQuotationToExtras: extras = [] } = line;
      const priceOfExtras = sumOf(extras.map((extra) => multiply(extra.priceTaxExclusive, extra.quantity)));
      const price = add(priceTaxExclusive, priceOfExtras);
      return multiply(withTax(price, taxRateOf(line), sellTaxStatus), quantity);
    }),
  );
}
