import { Service } from '@angular/core';
import { messageOf } from '../../core/message-of';
import type { CategoryRecord } from '../../registers/category-model';
import type { LayoutCategory } from '../../registers/register-types';
import { LocalDatabase } from '../database/local-database';

/** Key of the merchant's categories in `config`. */
const merchantCategories = 'merchantCategories';

/**
 * The tiles of the sell screen's layout, and the merchant's category tree. A failure costs a cashier
 * nothing but the offline copy, so it is logged and goes no further.
 */
@Service()
export class CategoryStoreService {
  async putCategory(categories: readonly LayoutCategory[]): Promise<number | undefined> {
    try {
      const database = await LocalDatabase.getDB();
      return await database.categories.bulkPut(categories);
    } catch (error) {
      console.error(`failed to put categories due to error: ${messageOf(error)}`);
      return undefined;
    }
  }

  /** Replaces all tiles. */
  async hadelCategoryUpdate(categories: readonly LayoutCategory[]): Promise<void> {
    await this.deleteCategories();
    await this.putCategory(categories);
  }

  async deleteCategories(): Promise<void> {
    try {
      const database = await LocalDatabase.getDB();
      await database.categories.clear();
    } catch (error) {
      console.error(`failed to delete categories due to error: ${messageOf(error)}`);
    }
  }

  async getLayoutCategories(): Promise<LayoutCategory[] | undefined> {
    try {
      const database = await LocalDatabase.getDB();
      return await database.categories.toArray();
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
