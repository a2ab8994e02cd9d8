import { PrecisionMath } from '../../core/money/precision-math';
import { parseJson } from '../../core/storage/parse-json';
import type {
  Quotation,
  QuotationLinePromotion,
  QuotationTaxEntry,
  QuotedLine,
  VariantToQuotationToExtra,
} from '../quotation';

const { add } = PrecisionMath;

export interface QuotedExtra extends VariantToQuotationToExtra {
  /** The name that the extra has today. `name` is the name at the time of the quotation. */
  readonly shownName: string;
}

/**
 * Returns the tax rate of a line in percent. Don't calculate the rate from the line's `tax`, because a discount on the
 * whole quotation reduces that amount.
 */
export function taxRateOf({ taxJson }: QuotedLine): number {
  return parseJson<QuotationTaxEntry>(taxJson)?.rate ?? 0;
}

/** Returns the quoted extras of a product, without those that the branch no longer offers with this product. */
export function offeredExtras({
  ProductVariant: variant,
  VariantToQuotationToExtras: extras = [],
}: QuotedLine): readonly QuotedExtra[] {
  return extras.flatMap((extra) => {
    const offer = variant?.VariantExtraLocations?.find(({ extraId }) => extraId === extra.extraId);
    return offer ? { ...extra, shownName: offer.Extra?.name ?? extra.name } : [];
  });
}

/** Returns the total discount from promotions, without tax. `counts` decides which promotions are included. */
export function sumOfPromotions(
  lines: readonly QuotedLine[],
  counts: (promotion: QuotationLinePromotion) => boolean = () => true,
): number {
  return lines
    .map(({ promotionsJson }) => parseJson<QuotationLinePromotion>(promotionsJson))
    .reduce(
      (sum, promotion) => (promotion && counts(promotion) ? add(sum, promotion.discountApplied) : sum),
      0,
    );
}

/**
 * Returns the subtotal without tax, before promotions. `subtotalTaxExclusive` is the amount after promotions, so their
 * total discount (`promotions`) is added back.
 */
export function subtotalOf({ subtotalTaxExclusive }: Quotation, promotions: number): number {
  return add(subtotalTaxExclusive, promotions);
}
