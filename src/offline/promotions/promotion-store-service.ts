import { Service } from '@angular/core';
import type {
  ActiveSimplePromotions,
  SimplePromotionRow,
} from '../../calc/pos-core/promotion/promotion-types';
import { LocalDatabase } from '../database/local-database';
import type { TableRepository } from '../database/table-repository';

/** The older promotions, for users who don't have the newer ones yet. */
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
    const promotions = await olderPromotions();
    return (await promotions.where('isAllProducts').equals(1).toArray()).find(isActive);
  }

  async findActiveByVariantIds(variantIds: readonly number[]): Promise<SimplePromotionRow[]> {
    const promotions = await olderPromotions();
    return (await promotions.where('promotionVariants').anyOf(variantIds).distinct().toArray()).filter(
      isActive,
    );
  }
}

async function olderPromotions(): Promise<TableRepository<SimplePromotionRow, number>> {
  const database = await LocalDatabase.getDB();
  return database.getRepository('offlinePromotions');
}

/** Here a promotion without an end never runs. */
function isActive({ startDate, endDate }: SimplePromotionRow): boolean {
  const now = Date.now();
  return now > Date.parse(startDate) && now < Date.parse(endDate);
}
