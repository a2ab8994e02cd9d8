import { computed, inject, Injectable } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { switchMap, timer } from 'rxjs';
import { kindOfPromotion } from '../../calc/pos-core/promotion/promotion-kinds';
import { promotionService } from '../../calc/pos-core/promotion/promotion-service';
import type { Promotion } from '../../calc/pos-core/promotion/promotion-types';
import { FeatureFlagKey, SellType } from '../../core/app-constants';
import { FeatureFlagService } from '../../core/flags/feature-flag-service';
import { VariantCacheService } from '../../offline/catalogue/variants/variant-cache-service';
import { groupActive, PromotionStoreV2Service } from '../../offline/promotions/promotion-store-v2-service';
import { getAllCategoryIdsOfVariant } from '../../products/category-ids';
import { findActivePromotion } from '../../products/stock/variant-location-utils';
import { getPriceAfterPromotion } from '../../products/unit-price';
import type { ProductVariant } from '../../products/variant-types';
import { CartRulesService } from '../cart/checks/cart-rules-service';
import { SaleCartService } from '../cart/sale-cart-service';
import { SellService } from '../sell-service';

const MINUTE_MS = 60_000;

/**
 * Calculates the reduced prices of the products that have a promotion now. Each sell page provides one instance for all
 * its products, so that the promotions are read only once.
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
  /** The promotions on the device. They are read again when a sync has updated them. */
  private readonly stored = toSignal(
    inject(VariantCacheService).storedPromotionLocation.pipe(switchMap(() => this.readPromotions())),
    { initialValue: [] },
  );
  private readonly minute = toSignal(timer(0, MINUTE_MS));
  private readonly active = computed(() => {
    this.minute();
    return groupActive(this.stored());
  });

  constructor() {
    // Load the shop's categories into `rules.settings`, because a promotion can apply to a whole category.
    void this.rules.get();
  }

  /** Returns the price after the promotion, or `undefined` if no promotion applies. */
  priceAfterOffer(variant: ProductVariant, price: number): number | undefined {
    if (this.cart.priceMode() !== SellType.Retail) return undefined;
    const offer = this.hasNewerPromotions()
      ? this.findNewer(variant)
      : findActivePromotion({ ProductVariants: [variant] }, this.sell.sellingPoint.stockLocationId);
    // A conditional promotion depends on the other products in the cart, so don't show a price for it.
    if (!offer || !kindOfPromotion(offer)?.isUnconditional) return undefined;
    return getPriceAfterPromotion(price, offer.amount, offer.discountType);
  }

  private findNewer({ id, Product: product }: ProductVariant): Promotion | null | undefined {
    const categoryIds = getAllCategoryIdsOfVariant(product?.categoryId, this.rules.settings().categories);
    return promotionService.mapPromotionToVariant(categoryIds, { id, promotion: null }, this.active())
      .promotion;
  }

  /** Reads the promotions from the device. If this fails, the products are shown without promotions. */
  private async readPromotions(): Promise<readonly Promotion[]> {
    try {
      return await this.promotions.getAll();
    } catch (error) {
      console.error('The promotions on this device could not be read.', error);
      return [];
    }
  }
}
