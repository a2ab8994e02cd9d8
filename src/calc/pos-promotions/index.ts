/**
 * The entry point for other apps that share this code and only need the promotion calculation from `src/calc/`. This
 * app doesn't use this file. It has its own promotion calculation in `src/sale/cart/promotions/`.
 */

export { PromotionEngineService, promotionEngineService } from './promotion-engine-service';
export { PromotionService, promotionService } from '../pos-core/promotion/promotion-service';
export type * as PromotionTypes from '../pos-core/promotion/promotion-types';
