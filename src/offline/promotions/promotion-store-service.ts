import { Service } from '@angular/core';
import type {
  ActiveSimplePromotions,
  SimplePromotionRow,
} from '../../calc/pos-core/promotion/promotion-types';
import { LocalDatabase } from '../database/local-database';

/**
 * Finds simple promotions, such as 10 % off all shirts. At the moment, nothing stores them on the device, so this
 * service finds none.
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
 * Returns whether the promotion is valid now. Always returns `false` for a promotion without an end date, because
 * `Date.parse` then returns `NaN`.
 */
function isActive({ startDate, endDate }: SimplePromotionRow): boolean {
  const now = Date.now();
  return now > Date.parse(startDate) && now < Date.parse(endDate);
}
