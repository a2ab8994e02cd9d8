import { compositeStock, trackedQuantity } from '../../calc/service-common/product/product-arithmetic';
import { PosSettingKey, SETTING_VALUE_ON, VariantType } from '../../core/app-constants';
import type { PosSetting } from '../../core/settings/pos-settings-service';
import { settingValueOf } from '../../core/settings/setting-value-of';
import type { RelatedVariant, StockRow } from '../variant-types';

/** A register, or any other object that has the ID of the stock location from which products are sold. */
export interface SellingPoint {
  readonly stockLocationId: number;
}

/**
 * Returns the variant's stock row for the location of the register. This row contains the quantity, the prices and the
 * tax at that location.
 */
export function findStockRow(register: SellingPoint, variant: RelatedVariant): StockRow | undefined {
  return variant.ProductVariantToStockLocations.find(
    ({ stockLocationId }) => stockLocationId === register.stockLocationId,
  );
}

/**
 * Returns the number of units in stock at the register's location. The number is negative if more units were sold than
 * were in stock.
 *
 * If the app doesn't keep track of the variant's stock, the result is 0. But if such a variant is a part of a composite
 * product (`asComponent`), the result is `Infinity`, so that this part doesn't limit how many composite products can be
 * made.
 */
export function getAvailableQuantity(
  register: SellingPoint,
  variant: RelatedVariant | null | undefined,
  asComponent = false,
): number {
  if (!variant) return 0;
  if (!variant.manageStockLevel) return asComponent ? Infinity : 0;
  const row = findStockRow(register, variant);
  if (!variant.trackType) return row?.quantity ?? 0;
  return trackedQuantity(row?.VariantToTracks ?? []);
}

/** @deprecated This app doesn't use it. Kept for other apps that share this code. */
export function getManagedAvailableQuantity(
  register: SellingPoint,
  variant: RelatedVariant | null | undefined,
): number {
  return getAvailableQuantity(register, variant);
}

/** Returns how many units of a composite product can be made from the parts in stock. */
export function getCompositeAvailableQuantity(register: SellingPoint, composite: RelatedVariant): number {
  return compositeStock(
    (composite.Product?.VariantToComposites ?? []).map(({ rate, ProductVariant }) => ({
      rate,
      quantity: getAvailableQuantity(register, ProductVariant, true),
    })),
  );
}

/** Returns whether the requested quantity is in stock. If `quantity` is 0, returns whether any units are left. */
export function hasSufficientStock(register: SellingPoint, variant: RelatedVariant, quantity = 0): boolean {
  return variant.type === VariantType.Composite
    ? isStockSufficient(quantity, getCompositeAvailableQuantity(register, variant), true)
    : isStockSufficient(quantity, getAvailableQuantity(register, variant), variant.manageStockLevel);
}

export function isStockSufficient(
  requested: number,
  available: number | undefined,
  isManaged: boolean | undefined,
): boolean {
  if (!isManaged) return true;
  if (available === undefined) return false;
  return available === 0 ? requested < 0 : available >= requested;
}

/** @deprecated This app doesn't use it. Kept for other apps that share this code. */
export function canSellOnZeroQuantity(posSettings: readonly PosSetting[]): boolean {
  return settingValueOf(posSettings, PosSettingKey.SellOnQuantityLtZero) === SETTING_VALUE_ON;
}
