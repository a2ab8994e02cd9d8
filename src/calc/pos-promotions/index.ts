/**
 * Exports only the promotion calculation of `src/calc/`, for programs other than this app. The app doesn't import this
 * file: it calculates the promotions in its cart in `src/sale/cart/promotions/`.
 */

export { PromotionEngineService, promotionEngineService } from './promotion-engine-service';
export { PromotionService, promotionService } from '../pos-core/promotion/promotion-service';
export type * as PromotionTypes from '../pos-core/promotion/promotion-types';
