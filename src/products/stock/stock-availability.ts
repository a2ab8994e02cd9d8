import { makeableQuantity, trackedQuantity } from '../../calc/service-common/product/product-arithmetic';
import { PosSettingKey, SETTING_VALUE_ON, VariantType } from '../../core/app-constants';
import type { PosSetting } from '../../core/settings/pos-settings-service';
import { settingValueOf } from '../../core/settings/setting-value-of';
import type { RelatedVariant, StockRow } from '../variant-types';

/** A register, or whatever else says which location sells. */
export interface SellingPoint {
  readonly stockLocationId: number;
}

/** The variant's prices, tax and stock where the register sells. */
export function findStockRow(register: SellingPoint, variant: RelatedVariant): StockRow | undefined {
  return variant.ProductVariantToStockLocations.find(
    ({ stockLocationId }) => stockLocationId === register.stockLocationId,
  );
}

/**
 * Units that the register's location holds; below 0 when more was sold than counted. Where stock isn't
 * counted there are none to tell of, but a composite's part never runs out.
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

export function getManagedAvailableQuantity(
  register: SellingPoint,
  variant: RelatedVariant | null | undefined,
): number {
  return getAvailableQuantity(register, variant);
}

/** As many as the components are enough for. */
export function getCompositeAvailableQuantity(register: SellingPoint, composite: RelatedVariant): number {
  return makeableQuantity(
    (composite.Product?.VariantToComposites ?? []).map(({ rate, ProductVariant }) => ({
      rate,
      quantity: getAvailableQuantity(register, ProductVariant, true),
    })),
  );
}

/** Asked with 0, tells whether there is anything left. */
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

export function canSellOnZeroQuantity(posSettings: readonly PosSetting[]): boolean {
  return settingValueOf(posSettings, PosSettingKey.SellOnQuantityLtZero) === SETTING_VALUE_ON;
}
