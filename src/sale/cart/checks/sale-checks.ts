import { kindOfPromotion } from '../../../calc/pos-core/promotion/promotion-kinds';
import {
  DiscountType,
  PosSettingKey,
  SellType,
  SETTING_VALUE_OFF,
  TrackType,
  VariantType,
} from '../../../core/app-constants';
import { ProductType } from '../../../core/app-enums';
import { PrecisionMath } from '../../../core/money/precision-math';
import type { PosSetting } from '../../../core/settings/pos-settings-service';
import { settingValueOf } from '../../../core/settings/setting-value-of';
import type { PriceConfiguration } from '../../../core/settings/tax-service';
import {
  findStockRow,
  hasSufficientStock,
  type SellingPoint,
} from '../../../products/stock/stock-availability';
import { getVariantPriceExclusive, toTaxExclusivePrice } from '../../../products/unit-price';
import type { RelatedVariant } from '../../../products/variant-types';
import type { SellItem } from '../adding/sell-item';
import type { CartLine } from '../cart-line';
import type { CartContents, CartRules } from '../sale-cart';
import { findScarceStock, type StockedLine } from './cart-stock';
import type { Refusal } from './refusal';

/*
 * The functions in this file check whether a product can be sold and whether its price is allowed. The functions whose
 * names begin with `check` return the reason for a refusal, or `undefined` if nothing is wrong. The merchant's settings
 * can forbid certain sales, such as sales below cost. A missing setting forbids nothing.
 */

type StockRules = Pick<CartRules, 'register' | 'posSettings'>;
type PriceRules = Pick<CartRules, 'priceConfiguration' | 'posSettings'>;

/**
 * Returns `true` if the app can sell this type of product when it is out of stock. It can't for digital gift cards, for
 * example, because each card has its own code. Whether the merchant allows such sales is a separate check:
 * `canExceedStock`.
 */
export function isProductSupported({ variant }: { readonly variant: RelatedVariant }): boolean {
  switch (variant.Product?.type) {
    case ProductType.SIMPLE:
    case ProductType.VARIANT:
      return !variant.trackType || !variant.VariantExtraLocations?.length;
    case ProductType.COMPOSITE:
      return !variant.trackType;
    default:
      return false;
  }
}

/** Checks whether an item is sellable and in stock, before it is added to the cart. */
export function checkItem(
  item: SellItem,
  { register, posSettings }: StockRules,
  isOffline: boolean,
): Refusal | undefined {
  const { variant } = item;
  // A composite product has a `trackType` if one of its parts has serial numbers or batches. Refuse such a product,
  // because the cashier can't choose the serial numbers or batches of the parts.
  if (variant.type === VariantType.Composite && variant.trackType) return { reason: 'notSupported' };
  const isAvailable =
    !variant.manageStockLevel ||
    hasSufficientStock(register, variant) ||
    (canExceedStock(variant, posSettings) && isProductSupported(item));
  if (variant.isSellable && isAvailable) return undefined;
  if (variant.trackType && isOffline) return { reason: 'notSupported' };
  return variant.isSellable ? { reason: 'outOfStock' } : { reason: 'unsellable', name: item.name };
}

/**
 * Checks whether a variant is sellable and in stock, right after the cashier has picked it on the sell page or in a
 * dialog.
 */
export function checkVariant(variant: RelatedVariant, rules: StockRules): Refusal | undefined {
  const { register, posSettings } = rules;
  const isAvailable =
    !variant.manageStockLevel ||
    (variant.ProductVariantToStockLocations.length > 0 &&
      (hasSufficientStock(register, variant) || canExceedStock(variant, posSettings)));
  if (variant.isSellable && isAvailable && !isDigital(variant)) return undefined;
  if (!isProductSupported({ variant })) return { reason: 'notSupported' };
  return isAvailable ? { reason: 'unsellable', name: variant.name } : { reason: 'soldOut' };
}

/**
 * Checks whether the stock is enough for this line together with the other lines. Products with serial numbers need no
 * check, because the cashier can only choose serial numbers that are in stock.
 */
export function checkStock(
  line: StockedLine,
  others: readonly StockedLine[],
  { register, posSettings }: StockRules,
): Refusal | undefined {
  if (line.variant.trackType === TrackType.SERIAL || canExceedStock(line.variant, posSettings))
    return undefined;
  const scarce = findScarceStock(line, others, register);
  return scarce && line.quantity > scarce.most
    ? { reason: 'moreThanAvailable', name: scarce.name, left: scarce.left }
    : undefined;
}

/** Checks whether the location sells the variant. A digital gift card also needs a code that hasn't been sold yet. */
export function checkIsOffered({ variant, type }: SellItem, register: SellingPoint): Refusal | undefined {
  const hasNoCode = type === ProductType.ECARD && (variant.Ecards ?? []).every(({ isSold }) => isSold);
  return hasNoCode || !findStockRow(register, variant) ? { reason: 'soldOut' } : undefined;
}

/**
 * Compares the cart with the quotation that was loaded into it. Returns a refusal if a line has more units than were
 * quoted and the quotation forbids this (`isLimit`).
 */
export function checkQuoted({ lines, quoted }: Pick<CartContents, 'lines' | 'quoted'>): Refusal | undefined {
  const isMore =
    quoted?.isLimit &&
    lines.some(({ cartToken, quantity }) => quantity > (quoted.quantities[cartToken] ?? 0));
  return isMore ? { reason: 'notQuoted' } : undefined;
}

/**
 * Checks a unit price. Negative prices are never allowed. The merchant's settings may also forbid prices below cost.
 */
export function checkPrice(
  variant: RelatedVariant,
  price: number,
  { priceConfiguration, posSettings }: PriceRules,
): Refusal | undefined {
  if (price < 0) return { reason: 'negativePrice' };
  return isForbidden(posSettings, PosSettingKey.SellOnPriceLtCost) &&
    isBelowCost(variant, price, priceConfiguration)
    ? { reason: 'belowCost', name: nameOf(variant) }
    : undefined;
}

/**
 * Refuses the line if the discount on the whole cart brings its unit price below cost. This applies only to the back
 * end's older API, which refuses such sales. The newer API (`isPosReborn`) accepts them.
 */
export function checkDiscountedPrice(line: CartLine, rules: CartRules): Refusal | undefined {
  const { discountUpdated, discountPercentage: share, promotionDiscountType, priceAfterPromotion } = line;
  if (!discountUpdated || rules.isPosReborn || promotionDiscountType === DiscountType.FreeProduct)
    return undefined;
  const price = priceAfterPromotion ?? line.priceAfterDiscount;
  return checkPrice(line.variant, PrecisionMath.multiply(price, PrecisionMath.subtract(1, share)), rules);
}

/**
 * Checks that the unit price after a promotion is allowed, for example that it isn't below cost. Products that the
 * customer gets free for buying other products are exempt from the cost check.
 */
export function checkPriceAfterPromotion(
  line: Pick<CartLine, 'variant' | 'promotionPayload' | 'promotionDiscountType' | 'priceAfterPromotion'>,
  { priceConfiguration, posSettings }: PriceRules,
  priceMode: SellType,
): Refusal | undefined {
  const { variant, promotionDiscountType: discountType, promotionPayload, priceAfterPromotion: price } = line;
  if (!discountType || price === undefined) return undefined;
  if (discountType === DiscountType.FreeProduct && kindOfPromotion(promotionPayload)?.allowsFreeUnits)
    return undefined;

  const name = nameOf(variant);
  if (price < 0) return { reason: 'negativeAfterPromotion', name };
  return priceMode === SellType.Retail &&
    isForbidden(posSettings, PosSettingKey.SellOnPriceLtCost) &&
    isBelowCost(variant, price, priceConfiguration)
    ? { reason: 'belowCostAfterPromotion', name, cost: costOf(variant, priceConfiguration) }
    : undefined;
}

/**
 * Whether the merchant allows selling more units than are in stock. This is never allowed for products with serial
 * numbers, batches or gift card codes.
 */
function canExceedStock(variant: RelatedVariant, posSettings: readonly PosSetting[]): boolean {
  return (
    !variant.trackType &&
    variant.Product?.type !== ProductType.ECARD &&
    !isForbidden(posSettings, PosSettingKey.SellOnQuantityLtZero)
  );
}

function isForbidden(posSettings: readonly PosSetting[], key: PosSettingKey): boolean {
  return settingValueOf(posSettings, key) === SETTING_VALUE_OFF;
}

function isBelowCost(variant: RelatedVariant, price: number, configuration: PriceConfiguration): boolean {
  const cost = costOf(variant, configuration);
  return cost >= 0 && toTaxExclusivePrice(price, configuration, variant) < cost;
}

function costOf(variant: RelatedVariant, configuration: PriceConfiguration): number {
  return getVariantPriceExclusive(variant, configuration, 'cost');
}

function isDigital({ Product: product }: RelatedVariant): boolean {
  return product?.type === ProductType.ECARD || product?.type === ProductType.EPRODUCT;
}

function nameOf({ name, Product }: RelatedVariant): string {
  return name || (Product?.name ?? '');
}
