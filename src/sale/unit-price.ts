import { DiscountType, SellType, TaxationType, VariantType } from '../core/app-constants';
import { PrecisionMath } from '../core/money/precision-math';
import type { PriceConfiguration } from '../core/settings/tax-service';
import type { RelatedVariant } from '../offline/catalogue/variant-types';
import { findStockRow, type SellingPoint } from './stock-availability';

type PriceField = 'retailPrice' | 'wholeSalePrice' | 'cost';

/** The price of a line's variant at the register's location, as the merchant sells: with or without tax. */
export function getPriceBySellType(
  { variant }: { readonly variant: RelatedVariant },
  register: SellingPoint,
  sellType: SellType,
): number | undefined {
  const row = findStockRow(register, variant);
  return sellType === SellType.Retail ? row?.retailPrice : row?.wholeSalePrice;
}

/** Whether a promotion's amount is money; otherwise it is percent. */
export function isMoneyDiscount(discountType: string | null | undefined): boolean {
  return discountType === DiscountType.FIXED || discountType === DiscountType.AMOUNT;
}

/** What a promotion takes off one unit. */
export function getPromotionAmount(
  promotion: { readonly discountType: string; readonly amount: number | string },
  price: number | string,
): number {
  const amount = Number(promotion.amount);
  return isMoneyDiscount(promotion.discountType) ? amount : Number(price) * (amount / 100);
}

export function getPriceAfterPromotion(
  price: number | string,
  amount: number | string,
  discountType: string | null | undefined,
): number {
  if (isMoneyDiscount(discountType)) return PrecisionMath.subtract(price, amount);
  return PrecisionMath.multiply(PrecisionMath.subtract(1, PrecisionMath.divide(amount, 100)), price);
}

/** What a variant costs or sells for without tax; a composite by its components. */
export function getVariantPriceExclusive(
  variant: RelatedVariant,
  priceConfiguration: PriceConfiguration,
  field: PriceField = 'retailPrice',
): number {
  return toTaxExclusivePrice(listPrice(variant, field), priceConfiguration, variant, field);
}

function listPrice(variant: RelatedVariant, field: PriceField): number {
  if (variant.type !== VariantType.Composite) return variant.ProductVariantToStockLocations[0]?.[field] ?? 0;
  return (variant.Product?.VariantToComposites ?? []).reduce((sum, { rate, ProductVariant: component }) => {
    const price = component ? listPrice(component, field) : 0;
    return PrecisionMath.add(sum, PrecisionMath.multiply(rate, price));
  }, 0);
}

export function toTaxExclusivePrice(
  price: number | string,
  { costTaxStatus, sellTaxStatus }: PriceConfiguration,
  variant: RelatedVariant,
  field: PriceField = 'retailPrice',
): number {
  const status = field === 'cost' ? costTaxStatus : sellTaxStatus;
  const rate = status === TaxationType.INCLUSIVE ? variant.ProductVariantToStockLocations[0]?.Tax?.rate : 0;
  return withoutTax(price, rate);
}

/** Takes a tax of `rate` percent out of a price that includes it. */
export function withoutTax(price: number | string, rate: number | null | undefined): number {
  return PrecisionMath.divide(price, PrecisionMath.add(1, PrecisionMath.divide(rate, 100)));
}
