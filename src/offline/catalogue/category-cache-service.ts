import { inject, Service } from '@angular/core';
import type { LayoutCategory } from '../../registers/register-types';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import { CategoryStoreService } from './category-store-service';

/** Copies the sell screen's categories to the device, for when it opens without a network. */
@Service()
export class CategoryCacheService {
  private readonly connection = inject(OnlineOfflineService);
  private readonly categories = inject(CategoryStoreService);

  /** Doesn't hold up the screen: the copy is made in the background. */
  setCategoryData(categories: readonly LayoutCategory[], layoutId: number): void {
    if (this.connection.isOnline) void this.categories.hadelCategoryUpdate(categories, layoutId);
  }
}
