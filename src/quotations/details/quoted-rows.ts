import { withTax } from '../../products/variant-functions';
import { offeredExtras, taxRateOf } from '../document/quoted-amounts';
import type { Quotation } from '../quotation';
import type { QuotedRow } from '../quoted-products-component';

/**
 * Returns the quoted products that are still in the catalogue. The prices include tax if the merchant's prices included
 * tax when the quotation was created.
 */
export function quotedRows({
  VariantToQuotations: lines = [],
  priceConfigurationJson,
}: Quotation): readonly QuotedRow[] {
  return lines.flatMap((line): QuotedRow[] => {
    const { ProductVariant: variant, quantity, priceTaxExclusive } = line;
    if (!variant) return [];
    const price = withTax(priceTaxExclusive, taxRateOf(line), priceConfigurationJson?.sellTaxStatus);
    const extras = offeredExtras(line).map((extra) => ({ ...extra, name: extra.shownName }));
    return [{ name: variant.name, quantity, price, extras }];
  });
}
