import { Service } from '@angular/core';
import type { ActivePromotions, Promotion } from '../../calc/pos-core/promotion/promotion-types';
import { ApiConfigKey } from '../../core/app-constants';
import { LocalDatabase } from '../database/local-database';

/** The promotions of the selling location, as the promotion sync keeps them. */
@Service()
export class PromotionStoreV2Service {
  /** The table belongs to one location; for another one it starts empty, and so does its sync. */
  async deleteAll(database: LocalDatabase): Promise<void> {
    const { config, promotion } = database;
    await database.transaction('rw', config, promotion, async () => {
      await config.delete(ApiConfigKey.PromotionV2ApiConfig);
      await promotion.clear();
    });
  }

  /** Removes what has ended before a time. Promotions without an end stay. */
  async deleteStale(database: LocalDatabase, now: string): Promise<void> {
    await database.promotion.where('endDate').below(now).delete();
  }

  /** Running or not. */
  async getAll(): Promise<Promotion[]> {
    const { promotion } = await LocalDatabase.getDB();
    return promotion.toArray();
  }

  async findActive(variantIds: readonly number[], categoryIds: readonly number[]): Promise<ActivePromotions> {
    const [forAllProducts, forItems] = await Promise.all([
      this.findActiveForAllProducts(),
      this.findActiveByItemIds([...categoryIds, ...variantIds]),
    ]);
    return groupActive([...forAllProducts, ...forItems]);
  }

  async findActiveForAllProducts(): Promise<Promotion[]> {
    const { promotion } = await LocalDatabase.getDB();
    return (await promotion.where('isAll').equals(1).distinct().toArray()).filter(isActive);
  }

  /** Ids of variants and of categories. */
  async findActiveByItemIds(ids: readonly number[]): Promise<Promotion[]> {
    const { promotion } = await LocalDatabase.getDB();
    return (await promotion.where('itemIds').anyOf(ids).distinct().toArray()).filter(isActive);
  }
}

/** Those of a list that run now, by what they are for. */
export function groupActive(promotions: readonly Promotion[]): ActivePromotions {
  const active = promotions.filter(isActive);
  const forItems = active.filter(({ isAll }) => !isAll);
  return {
    forAllProducts: active.filter(({ isAll }) => isAll),
    productSpecific: forItems.filter(({ itemType }) => itemType === 'product'),
    categorySpecific: forItems.filter(({ itemType }) => itemType === 'category'),
  };
}

function isActive({ startDate, endDate }: Promotion): boolean {
  const now = Date.now();
  return now > Date.parse(startDate) && (!endDate || now < Date.parse(endDate));
}
