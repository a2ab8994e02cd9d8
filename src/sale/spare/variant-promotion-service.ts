import { inject, Service } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { promotionService } from '../../calc/pos-core/promotion/promotion-service';
import { CategoryStoreService } from '../../offline/catalogue/category-store-service';
import { PromotionStoreV2Service } from '../../offline/promotions/promotion-store-v2-service';
import type { CategoryRecord } from '../../products/category-model';
import { MerchantCategories } from '../../products/merchant-categories';
import type { ProductVariant } from '../../products/variant-types';
import { SalePromoService } from '../sale-promo-service';

/**
 * Adds the current promotion to a variant.
 * @deprecated This app doesn't use it. Kept for other apps that share this code.
 */
@Service()
export class VariantPromotionService {
  private readonly merchantCategories = inject(MerchantCategories);
  private readonly salePromo = inject(SalePromoService);
  private readonly promotions = inject(PromotionStoreV2Service);
  private readonly categoryStore = inject(CategoryStoreService);

  async addAdvancePromotionToVariant(variant: ProductVariant): Promise<void> {
    const categoryIds = this.salePromo.getAllCategoryIdsOfVariant(
      variant.Product?.categoryId,
      await this.categories(),
    );
    const active = await this.promotions.findActive([variant.id], categoryIds);
    promotionService.mapPromotionToVariant(categoryIds, variant, active);
  }

  /**
   * Returns the merchant's categories. If the back end can't be reached, uses the copy on the device, so that the sale
   * doesn't fail.
   */
  private async categories(): Promise<readonly CategoryRecord[]> {
    const categories = await firstValueFrom(this.merchantCategories.get()).catch(() => undefined);
    return categories ?? this.categoryStore.getMerchantCategories();
  }
}
