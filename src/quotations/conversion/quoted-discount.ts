import { DiscountKind, DiscountType, TaxationType } from '../../core/app-constants';
import { PrecisionMath } from '../../core/money/precision-math';
import { parseJson } from '../../core/storage/parse-json';
import type { PriceConfiguration } from '../../core/settings/tax-service';
import { type GeneralDiscount, noGeneralDiscount } from '../../sale/cart/sale-cart';
import type { Quotation, QuotationDiscountEntry } from '../quotation';

const { subtract, multiply, divide } = PrecisionMath;

/** The discount on the whole quotation, for a cart whose prices include tax or don’t. */
export function quotedDiscount(quotation: Quotation, { sellTaxStatus }: PriceConfiguration): GeneralDiscount {
  const entries = parseJson<unknown>(quotation.discountsJson);
  const entry = Array.isArray(entries)
    ? (entries as QuotationDiscountEntry[]).find(({ discountType }) => discountType === DiscountKind.DISCOUNT)
    : undefined;
  if (!entry?.discount) return noGeneralDiscount;

  const { type, discount: amount } = entry;
  const quotedStatus = quotation.priceConfigurationJson?.sellTaxStatus;
  const { totalPriceTaxInclusive: total, totalTax } = quotation;
  // Percent stay percent; money off prices with tax is less money off prices without.
  if (type !== DiscountType.FIXED || !quotedStatus || quotedStatus === sellTaxStatus || !(total > 0))
    return { type, amount };
  const withoutTax = subtract(total, totalTax);
  return {
    type,
    amount:
      sellTaxStatus === TaxationType.EXCLUSIVE
        ? divide(multiply(amount, withoutTax), total)
        : divide(multiply(amount, total), withoutTax),
  };
}
