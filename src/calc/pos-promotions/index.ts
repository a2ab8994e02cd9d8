/**
 * The promotions of the calculation library for other programs, with an engine that differs in one point from that of
 * the library's own cart. The app uses neither engine: its cart grants promotions in `src/sale/cart/promotions/`.
 */

export { PromotionEngineService, promotionEngineService } from './promotion-engine-service';
export { PromotionService, promotionService } from '../pos-core/promotion/promotion-service';
export type * as PromotionTypes from '../pos-core/promotion/promotion-types';
