/**
 * An entry point of the calculation library for other programs that only need promotions. The app doesn't use it: its
 * cart applies promotions in `src/sale/cart/promotions/`.
 */

export { PromotionEngineService, promotionEngineService } from './promotion-engine-service';
export { PromotionService, promotionService } from '../pos-core/promotion/promotion-service';
export type * as PromotionTypes from '../pos-core/promotion/promotion-types';
