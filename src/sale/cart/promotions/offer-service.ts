import { inject, Service } from '@angular/core';
import type { Observable } from 'rxjs';
import { promotionService } from '../../../calc/pos-core/promotion/promotion-service';
import { FeatureFlagKey } from '../../../core/app-constants';
import { FeatureFlagService } from '../../../core/flags/feature-flag-service';
import { answerOf } from '../../../core/http/answer-of';
import { PromotionStoreV2Service } from '../../../offline/promotions/promotion-store-v2-service';
import { getAllCategoryIdsOfVariant } from '../../../products/category-ids';
import type { ProductVariant } from '../../../products/variant-types';
import { CartRulesService } from '../checks/cart-rules-service';

/**
 * How long the cart waits for the promotions before it adds a product without them. The wait is needed on a new device,
 * which is still loading the promotions when the cashier adds the first product.
 */
const LIMIT_MS = 5_000;

/** Finds the current promotion for each product that is being added to the cart. */
@Service()
export class OfferService {
  private readonly rules = inject(CartRulesService);
  private readonly promotions = inject(PromotionStoreV2Service);
  private hasNewerPromotions = true;
  private loaded: Promise<unknown> = Promise.resolve();

  constructor() {
    inject(FeatureFlagService)
      .isEnabled(FeatureFlagKey.PromotionRevamp)
      .subscribe((isEnabled) => (this.hasNewerPromotions = isEnabled));
  }

  /**
   * Makes the cart wait until the promotions are loaded before it adds a product. Otherwise, the customer could pay the
   * full price for a product with a promotion.
   */
  waitFor(loaded: Observable<unknown>): void {
    this.loaded = answerOf(loaded, LIMIT_MS).catch(() => undefined);
  }

  /**
   * Returns the variant with its current promotion. If the promotions can't be read, returns the variant unchanged, so
   * that it can still be sold.
   */
  async withActivePromotion(variant: ProductVariant): Promise<ProductVariant> {
    if (!this.hasNewerPromotions) return variant;
    await this.loaded;
    try {
      const { categories } = await this.rules.get();
      const categoryIds = getAllCategoryIdsOfVariant(variant.Product?.categoryId, categories);
      const active = await this.promotions.findActive([variant.id], categoryIds);
      return promotionService.mapPromotionToVariant(categoryIds, { ...variant }, active);
    } catch (error) {
      console.error(`The promotions for the variant with SKU ${variant.sku} could not be found.`, error);
      return variant;
    }
  }
}
