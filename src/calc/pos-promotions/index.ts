/**
 * The exports of the calculation library that deal with promotions, for other programs. This promotion engine differs
 * in one point from the one in `pos-core`. The app uses neither engine: its cart grants promotions in
 * `src/sale/cart/promotions/`.
 */

export { PromotionEngineService, promotionEngineService } from './promotion-engine-service';
export { PromotionService, promotionService } from '../pos-core/promotion/promotion-service';
export type * as PromotionTypes from '../pos-core/promotion/promotion-types';
