import { Service } from '@angular/core';
import { OfflineConfigKey } from '../../core/app-constants';
import { messageOf } from '../../core/messages/message-of';
import type { CategoryRecord } from '../../products/category-model';
import type { LayoutCategory } from '../../registers/register-types';
import { LocalDatabase } from '../database/local-database';

/** The key in the `config` table under which all categories of the merchant are stored. */
const merchantCategories = 'merchantCategories';
/**
 * A key in the `config` table. Its value is the ID of the sell page layout whose category tiles are stored on the
 * device. Only one layout's tiles are stored at a time.
 */
const tilesLayoutId = 'tilesLayoutId';

/**
 * Stores two lists on the device: all categories of the merchant, and the category tiles of the sell page. The tiles
 * are only a fallback for when the back end doesn't send them, so errors in storing or reading them are logged and
 * otherwise ignored. Errors with the merchant's categories are passed on to the caller.
 */
@Service()
export class CategoryStoreService {
  /**
   * Replaces all category tiles on the device in a single transaction. Otherwise, a sell page that opens at the same
   * moment could find an empty table.
   */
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

  /**
   * Returns the category tiles that are stored on the device. Returns `undefined` if the stored tiles belong to another
   * layout of the sell page, or if the tiles can't be read.
   */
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

  /**
   * Stores each category together with its parent categories, because a promotion on a parent category also applies to
   * the products in its subcategories.
   */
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
