import { Service } from '@angular/core';
import type {
  ActiveSimplePromotions,
  SimplePromotionRow,
} from '../../calc/pos-core/promotion/promotion-types';
import { LocalDatabase } from '../database/local-database';

/**
 * Finds simple promotions on the device. A simple promotion gives a discount on every unit of a product. There is a
 * newer kind of promotion that can do more, such as "buy 2 shirts, get 1 cap free". The app uses simple promotions only
 * for users for whom the newer kind isn't enabled yet. Nothing in the app stores simple promotions on the device, so at
 * the moment this service never finds any.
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
