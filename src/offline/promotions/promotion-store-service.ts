import { Service } from '@angular/core';
import type {
  ActiveSimplePromotions,
  SimplePromotionRow,
} from '../../calc/pos-core/promotion/promotion-types';
import { LocalDatabase } from '../database/local-database';

/**
 * Finds promotions of the older kind on the device. The app uses them only if the newer, advanced promotions aren't
 * enabled for the user.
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

/** Returns whether a promotion of the older kind is valid now. Without an end date, it is never valid. */
function isActive({ startDate, endDate }: SimplePromotionRow): boolean {
  const now = Date.now();
  return now > Date.parse(startDate) && now < Date.parse(endDate);
}
