import { inject, Service } from '@angular/core';
import type { Observable } from 'rxjs';
import { promotionService } from '../../../calc/pos-promotions/promotion-service';
import { FeatureFlagKey } from '../../../core/app-constants';
import { FeatureFlagService } from '../../../core/flags/feature-flag-service';
import { answerOf } from '../../../core/http/answer-of';
import { getAllCategoryIdsOfVariant } from '../../../products/category-ids';
import type { ProductVariant } from '../../../products/variant-types';
import { PromotionStoreV2Service } from '../../../offline/promotions/promotion-store-v2-service';
import { CartRulesService } from '../checks/cart-rules-service';

/** Whoever begins at once on a new device doesn't wait longer than that for the location's offers. */
const LIMIT_MS = 5_000;

/** The promotions that run in this branch now, for goods on their way into the cart. */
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

  /** What was sold before they are here would be sold without them. */
  waitFor(loaded: Observable<unknown>): void {
    this.loaded = answerOf(loaded, LIMIT_MS).catch(() => undefined);
  }

  /** A product is sold without its promotion rather than not at all. */
  async withActivePromotion(variant: ProductVariant): Promise<ProductVariant> {
    if (!this.hasNewerPromotions) return variant;
    await this.loaded;
    try {
      const { categories } = await this.rules.get();
      const categoryIds = getAllCategoryIdsOfVariant(variant.Product?.categoryId, categories);
      const active = await this.promotions.findActive([variant.id], categoryIds);
      return promotionService.mapPromotionToVariant(categoryIds, { ...variant }, active);
    } catch (error) {
      console.error(`The promotions of ${variant.sku} can’t be looked up.`, error);
      return variant;
    }
  }
}
