import { computed, inject, Injectable } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { switchMap, timer } from 'rxjs';
import type { Promotion } from '../../calc/pos-core/promotion/promotion-types';
import { promotionService } from '../../calc/pos-promotions/promotion-service';
import { FeatureFlagKey, SellType } from '../../core/app-constants';
import { FeatureFlagService } from '../../core/flags/feature-flag-service';
import { VariantCacheService } from '../../offline/catalogue/variants/variant-cache-service';
import type { ProductVariant } from '../../products/variant-types';
import { groupActive, PromotionStoreV2Service } from '../../offline/promotions/promotion-store-v2-service';
import { CartRulesService } from '../cart/checks/cart-rules-service';
import { getAllCategoryIdsOfVariant } from '../../products/category-ids';
import { SaleCartService } from '../cart/sale-cart-service';
import { SellService } from '../sell-service';
import { getPriceAfterPromotion } from '../../products/unit-price';
import { findActivePromotion } from '../../products/stock/variant-location-utils';

const MINUTE_MS = 60_000;

/**
 * What products cost after the promotions that run now. A screen provides it for the products that it
 * shows: they ask for every promotion at once, not each for its own.
 */
@Injectable()
export class ProductOffers {
  private readonly cart = inject(SaleCartService);
  private readonly rules = inject(CartRulesService);
  private readonly sell = inject(SellService);

  private readonly hasNewerPromotions = toSignal(
    inject(FeatureFlagService).isEnabled(FeatureFlagKey.PromotionRevamp),
    { initialValue: true },
  );
  private readonly promotions = inject(PromotionStoreV2Service);
  /** Read again when the sync has brought others. */
  private readonly stored = toSignal(
    inject(VariantCacheService).promotionsAt.pipe(switchMap(() => this.readPromotions())),
    { initialValue: [] },
  );
  private readonly minute = toSignal(timer(0, MINUTE_MS));
  private readonly active = computed(() => {
    this.minute();
    return groupActive(this.stored());
  });

  constructor() {
    // Brings the categories: an offer may be one for a category around the product’s own.
    void this.rules.get();
  }

  /** Undefined when nothing comes off the price. */
  priceAfterOffer(variant: ProductVariant, price: number): number | undefined {
    if (this.cart.priceMode() !== SellType.Retail) return undefined;
    const offer = this.hasNewerPromotions()
      ? this.findNewer(variant)
      : findActivePromotion({ ProductVariants: [variant] }, this.sell.sellingPoint.stockLocationId);
    // Whether the others apply depends on what else is bought.
    if (offer?.type !== 'simple') return undefined;
    return getPriceAfterPromotion(price, offer.amount, offer.discountType);
  }

  private findNewer({ id, Product: product }: ProductVariant): Promotion | null | undefined {
    const categoryIds = getAllCategoryIdsOfVariant(product?.categoryId, this.rules.settings().categories);
    return promotionService.mapPromotionToVariant(categoryIds, { id, promotion: null }, this.active())
      .promotion;
  }

  /** Goods are shown without their offers rather than not at all. */
  private async readPromotions(): Promise<readonly Promotion[]> {
    try {
      return await this.promotions.getAll();
    } catch (error) {
      console.error('The promotions on this device can’t be read.', error);
      return [];
    }
  }
}
