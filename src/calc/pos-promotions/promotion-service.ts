/*
 * Hands both lookups unchanged to the shared `promotionService` of `pos-core`, so a change to the
 * matching rules there also changes the results here.
 */
import {
  promotionService as cartPromotionService,
  type VariantWithPromotion,
} from '../pos-core/promotion/promotion-service';
import type { ActivePromotions, ActiveSimplePromotions } from '../pos-core/promotion/promotion-types';

/** Finds the promotion of a variant. */
export class PromotionService {
  mapSimplePromotionToVariant<V extends VariantWithPromotion>(variant: V, active: ActiveSimplePromotions): V {
    return cartPromotionService.mapSimplePromotionToVariant(variant, active);
  }

  mapPromotionToVariant<V extends VariantWithPromotion>(
    categoryIds: readonly number[],
    variant: V,
    active: ActivePromotions,
  ): V {
    return cartPromotionService.mapPromotionToVariant(categoryIds, variant, active);
  }
}

/**
 * The class has no fields, so importers can share this one instance.
 */
export const promotionService = new PromotionService();
