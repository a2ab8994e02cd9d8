import { Service } from '@angular/core';
import type { ActivePromotions, Promotion } from '../../calc/pos-core/promotion/promotion-types';
import { ApiConfigKey } from '../../core/app-constants';
import { LocalDatabase } from '../database/local-database';

/**
 * Finds promotions on the device, such as "buy 2 shirts, get 1 cap free". The device stores only the promotions of the
 * shop location that the cashier has chosen.
 */
@Service()
export class PromotionStoreV2Service {
  /**
   * Deletes all stored promotions and the progress of their sync. Call this before loading the promotions of another
   * location, because the device stores the promotions of only one location.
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

  /** Returns all promotions on the device: past, current and future ones. */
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

  /**
   * Returns the promotions that are valid now and apply to at least one of these variants or categories. `ids` can
   * contain variant IDs and category IDs.
   */
  async findActiveByItemIds(ids: readonly number[]): Promise<Promotion[]> {
    const { promotion } = await LocalDatabase.getDB();
    return (await promotion.where('itemIds').anyOf(ids).distinct().toArray()).filter(isActive);
  }
}

/**
 * Selects the promotions that are valid now. Returns them in three groups: for all products, for certain products, and
 * for certain categories.
 */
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
