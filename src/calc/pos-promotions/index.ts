/**
 * The promotion part of the calculation library, for other programs. Its promotion engine differs in one point from the
 * one in `pos-core` (see `PromotionEngineService`). The app uses neither of them: its cart applies promotions in
 * `src/sale/cart/promotions/`.
 */

export { PromotionEngineService, promotionEngineService } from './promotion-engine-service';
export { PromotionService, promotionService } from '../pos-core/promotion/promotion-service';
export type * as PromotionTypes from '../pos-core/promotion/promotion-types';
