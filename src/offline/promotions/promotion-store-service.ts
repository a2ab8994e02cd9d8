import { Service } from '@angular/core';
import type {
  ActiveSimplePromotions,
  SimplePromotionRow,
} from '../../calc/pos-core/promotion/promotion-types';
import { LocalDatabase } from '../database/local-database';

/**
 * Looks for simple promotions on the device, but never finds any at the moment, because the app doesn't store any
 * there. A simple promotion gives a discount on every unit of a product. It is only used for users who don't have the
 * newer promotions, such as "buy 2 shirts, get 1 cap free".
 */
@Service()
export class PromotionStoreService {
  async findActive(variantIds: readonly number[]): Promise<ActiveSimplePromotions> {
    const [forAllProducts, variantSpecific] = await Promise.all([
      this.findActiveForAllProducts(),
      this.findActiveByVariantIds(variantIds),
    ]);
    return { forAllProducts, variantSpecific };
  }

  async findActiveForAllProducts(): Promise<SimplePromotionRow | undefined> {
    const { offlinePromotions } = await LocalDatabase.getDB();
    return (await offlinePromotions.where('isAllProducts').equals(1).toArray()).find(isActive);
  }

  async findActiveByVariantIds(variantIds: readonly number[]): Promise<SimplePromotionRow[]> {
    const { offlinePromotions } = await LocalDatabase.getDB();
    return (await offlinePromotions.where('promotionVariants').anyOf(variantIds).distinct().toArray()).filter(
      isActive,
    );
  }
}

/**
 * Returns whether the promotion is valid now. A promotion must have an end date to be valid. Without one, `Date.parse`
 * returns `NaN`, so the result is `false`.
 */
function isActive({ startDate, endDate }: SimplePromotionRow): boolean {
  const now = Date.now();
  return now > Date.parse(startDate) && now < Date.parse(endDate);
}
