import { Service } from '@angular/core';
import { OfflineConfigKey } from '../../core/app-constants';
import { messageOf } from '../../core/messages/message-of';
import type { CategoryRecord } from '../../products/category-model';
import type { LayoutCategory } from '../../registers/register-types';
import { LocalDatabase } from '../database/local-database';

/** Keys in `config`: the merchant's categories, and the layout that the tiles belong to. */
const merchantCategories = 'merchantCategories';
const tilesLayoutId = 'tilesLayoutId';

/**
 * The tiles of the sell screen's layout, and the merchant's category tree. A failure costs a cashier
 * nothing but the offline copy, so it is logged and goes no further.
 */
@Service()
export class CategoryStoreService {
  /** Replaces all tiles, or none: a screen that opens meanwhile never finds them gone. */
  async hadelCategoryUpdate(tiles: readonly LayoutCategory[], layoutId: number): Promise<void> {
    try {
      const database = await LocalDatabase.getDB();
      const { categories, config } = database;
      await database.transaction('rw', categories, config, async () => {
        await categories.clear();
        await categories.bulkPut(tiles);
        await config.bulkPut([
          { key: OfflineConfigKey.CATEGORY, value: Date.now() },
          { key: tilesLayoutId, value: layoutId },
        ]);
      });
    } catch (error) {
      console.error(`failed to put categories due to error: ${messageOf(error)}`);
    }
  }

  /** Undefined where the device has those of another layout. */
  async getLayoutCategories(layoutId: number): Promise<LayoutCategory[] | undefined> {
    try {
      const database = await LocalDatabase.getDB();
      const { categories, config } = database;
      return await database.transaction('r', categories, config, async () => {
        const stored = await config.get(tilesLayoutId);
        return stored?.value === layoutId ? categories.toArray() : undefined;
      });
    } catch (error) {
      console.error(`failed to fetch categories due to error: ${messageOf(error)}`, error);
      return undefined;
    }
  }

  /** Each category with those above it: a promotion on any of them reaches a product. */
  async putMerchantCategories(database: LocalDatabase, categories: readonly CategoryRecord[]): Promise<void> {
    const value = categories.map(({ id, name, parentId, parents = [] }) => ({
      id,
      name,
      parentId,
      parents: parents.map((parent) => ({ id: parent.id, name: parent.name })),
    }));
    await database.config.put({ key: merchantCategories, value });
  }

  async getMerchantCategories(): Promise<CategoryRecord[]> {
    const { config } = await LocalDatabase.getDB();
    const row = await config.get(merchantCategories);
    return (row?.value as CategoryRecord[] | undefined) ?? [];
  }
}
