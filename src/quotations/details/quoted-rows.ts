import { PrecisionMath } from '../../core/money/precision-math';
import { getExtrasTax } from '../create/quote-line';
import { offeredExtras } from '../document/quoted-amounts';
import type { Quotation } from '../quotation';
import type { QuotedRow } from '../quoted-goods-component';

const { add, subtract } = PrecisionMath;

/** What was quoted, at prices with tax, as far as it is still in the catalogue. */
export function quotedRows({ VariantToQuotations: lines = [] }: Quotation): readonly QuotedRow[] {
  return lines.flatMap((line): QuotedRow[] => {
    const { ProductVariant: variant, VariantToQuotationToExtras: extras = [] } = line;
    if (!variant) return [];
    const tax = subtract(line.tax, getExtrasTax(extras));
    return [
      { name: variant.name, quantity: line.quantity, price: add(line.priceTaxExclusive, tax) },
      ...offeredExtras(line).map((extra) => ({
        name: extra.shownName,
        quantity: extra.quantity,
        price: add(extra.priceTaxExclusive, extra.tax),
        isExtra: true,
      })),
    ];
  });
}
