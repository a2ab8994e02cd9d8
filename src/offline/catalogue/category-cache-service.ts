import { inject, Service } from '@angular/core';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import type { LayoutCategory } from '../../registers/register-types';
import { CategoryStoreService } from './category-store-service';

/** Stores the categories of the sell page on the device, so that the sell page can also open without a network. */
@Service()
export class CategoryCacheService {
  private readonly connection = inject(OnlineOfflineService);
  private readonly categories = inject(CategoryStoreService);

  /**
   * Stores the categories in the database on the device, so that they are available offline. The sell page doesn't have
   * to wait for this. While the device is offline, there is nothing new to store.
   */
  setCategoryData(categories: readonly LayoutCategory[], layoutId: number): void {
    if (this.connection.isOnline) void this.categories.hadelCategoryUpdate(categories, layoutId);
  }
}
