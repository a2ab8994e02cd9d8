import { inject, Service } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { promotionService } from '../calc/pos-core/promotion/promotion-service';
import type { CategoryModel, CategoryRecord } from '../registers/category-model';
import { RegisterService } from '../registers/register-service';
import { SalePromoService } from '../sale/sale-promo-service';
import { setCategoryParents } from '../sale/set-category-parents';
import { CategoryStoreService } from './category-store-service';
import { PromotionStoreV2Service } from './promotion-store-v2-service';
import type { ProductVariant } from './variant-types';

/** Attaches to a variant the promotion that is active for it now. */
@Service()
export class VariantPromotionService {
  private readonly registers = inject(RegisterService);
  private readonly salePromo = inject(SalePromoService);
  private readonly promotions = inject(PromotionStoreV2Service);
  private readonly categoryStore = inject(CategoryStoreService);
  private readonly lists = new WeakSet<readonly CategoryModel[]>();

  async addAdvancePromotionToVariant(variant: ProductVariant): Promise<void> {
    const categoryIds = this.salePromo.getAllCategoryIdsOfVariant(
      variant.Product?.categoryId,
      await this.categoriesWithParents(),
    );
    const active = await this.promotions.findActive([variant.id], categoryIds);
    promotionService.mapPromotionToVariant(categoryIds, variant, active);
  }

  /** The register service keeps one list for all of a sign-in; it needs filling once. */
  private async categoriesWithParents(): Promise<readonly CategoryRecord[]> {
    const categories = await firstValueFrom(this.registers.getCategories()).catch(() => undefined);
    // A sale doesn't wait for the list: the device has a copy.
    if (!categories) return this.categoryStore.getMerchantCategories();
    if (!this.lists.has(categories)) {
      for (const category of categories) setCategoryParents(categories, category);
      this.lists.add(categories);
    }
    return categories;
  }
}
