import { costCalculator } from '../cost-calculator';
import { quantityCalculator } from '../quantity-calculator';
import type { ProductChange, ProductModel, VariantStockChange } from './variant-stock-change';

/**
 * A pack with several units of one variant. A sale takes these units from stock, since the pack has no stock of its
 * own.
 */
export class PackageProduct implements ProductModel {
  /** Returns how many whole packs of `rate` units can be made from `childQuantity` units. */
  static calculatePackageQuantity(rate: number, childQuantity: number): number {
    return Math.floor(quantityCalculator.divide(childQuantity, rate));
  }

  static calculatePackageCost(rate: number, childCost: number): number {
    return costCalculator.multiply(childCost, rate);
  }

  getVariantQuantityAndCostOfProduct<T extends VariantStockChange>({
    variant,
    variantDetails = [],
  }: ProductChange<T>): T[] {
    return variantDetails.map(({ productVariantId, rate }) => ({
      ...variant,
      productVariantId,
      quantityChanged: quantityCalculator.multiply(rate, variant.quantityChanged),
      newCost: variant.newCost ? costCalculator.divide(variant.newCost, rate) : undefined,
    }));
  }
}
