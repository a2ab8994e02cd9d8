/**
 * An entry point for other programs that only need the promotions of `src/calc/`. The app doesn't import this file. The
 * promotions in the app's cart are calculated in `src/sale/cart/promotions/`.
 */

export { PromotionEngineService, promotionEngineService } from './promotion-engine-service';
export { PromotionService, promotionService } from '../pos-core/promotion/promotion-service';
export type * as PromotionTypes from '../pos-core/promotion/promotion-types';
