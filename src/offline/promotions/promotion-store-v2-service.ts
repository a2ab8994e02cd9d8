import { Service } from '@angular/core';
import type { ActivePromotions, Promotion } from '../../calc/pos-core/promotion/promotion-types';
import { ApiConfigKey } from '../../core/app-constants';
import { LocalDatabase } from '../database/local-database';

/** Finds the promotions of the current location on the device. */
@Service()
export class PromotionStoreV2Service {
  /**
   * Deletes all promotions and the state of their sync. The table holds the promotions of only one location, so call
   * this before loading those of another location.
   */
  async deleteAll(database: LocalDatabase): Promise<void> {
    const { config, promotion } = database;
    await database.transaction('rw', config, promotion, async () => {
      await config.delete(ApiConfigKey.PromotionV2ApiConfig);
      await promotion.clear();
    });
  }

  /** Deletes the promotions that ended before `now`. Promotions without an end date stay. */
  async deleteStale(database: LocalDatabase, now: string): Promise<void> {
    await database.promotion.where('endDate').below(now).delete();
  }

  /** Returns all stored promotions, including those that aren't valid now. */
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

  /** Returns the valid promotions for these variants and categories. `ids` can contain the IDs of both. */
  async findActiveByItemIds(ids: readonly number[]): Promise<Promotion[]> {
    const { promotion } = await LocalDatabase.getDB();
    return (await promotion.where('itemIds').anyOf(ids).distinct().toArray()).filter(isActive);
  }
}

/** Returns the promotions that are valid now, grouped by what they apply to. */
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
