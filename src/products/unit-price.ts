import {
  priceAfterPromotion,
  priceOfParts,
  withoutTax as priceWithoutTax,
  type UnitDiscount,
} from '../calc/service-common/product/product-arithmetic';
import { SellType, TaxationType, VariantType } from '../core/app-constants';
import { PrecisionMath } from '../core/money/precision-math';
import type { PriceConfiguration } from '../core/settings/tax-service';
import { findStockRow, type SellingPoint } from './stock/stock-availability';
import type { RelatedVariant } from './variant-types';

type PriceField = 'retailPrice' | 'wholeSalePrice' | 'cost';

/**
 * Returns the retail or wholesale price of a variant at the register's location. The merchant's settings decide whether
 * this price includes tax. If a variant has no wholesale price, wholesale customers pay its retail price. A pack has
 * prices of its own, which aren't calculated from the price of one unit.
 */
export function getPriceBySellType(
  { variant }: { readonly variant: RelatedVariant },
  register: SellingPoint,
  sellType: SellType,
): number | undefined {
  const row = findStockRow(register, variant);
  return (sellType === SellType.Wholesale && row?.wholeSalePrice) || row?.retailPrice;
}

/** Returns how much a promotion takes off the price of one unit. This is never more than the price itself. */
export function getPromotionAmount(promotion: UnitDiscount, price: number | string): number {
  return PrecisionMath.subtract(price, priceAfterPromotion(toNumber(price), promotion));
}

export function getPriceAfterPromotion(
  price: number | string,
  amount: number | string,
  discountType: string | null | undefined,
): number {
  return priceAfterPromotion(toNumber(price), { amount, discountType });
}

/**
 * Returns the variant's price without tax, or its cost without tax if `field` is `cost`. For a composite product, the
 * prices or costs of all parts are added up.
 */
export function getVariantPriceExclusive(
  variant: RelatedVariant,
  priceConfiguration: PriceConfiguration,
  field: PriceField = 'retailPrice',
): number {
  return toTaxExclusivePrice(listPrice(variant, field), priceConfiguration, variant, field);
}

function listPrice(variant: RelatedVariant, field: PriceField): number {
  if (variant.type !== VariantType.Composite) return variant.ProductVariantToStockLocations[0]?.[field] ?? 0;
  return priceOfParts(
    (variant.Product?.VariantToComposites ?? []).map(({ rate, ProductVariant: component }) => ({
      rate,
      price: component ? listPrice(component, field) : 0,
    })),
  );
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

/** Removes the tax from a price that includes it. `rate` is in percent. */
export function withoutTax(price: number | string, rate: number | null | undefined): number {
  return priceWithoutTax(toNumber(price), rate);
}

function toNumber(price: number | string): number {
  return PrecisionMath.add(price, 0);
}
