/**
 * The promotion engine for sales of the older API family. Carts of the library in `pos-core` have their own engine. The
 * app's own cart uses neither of them, only `PromotionService`.
 */

export { PromotionEngineService, promotionEngineService } from './promotion-engine-service';
export { PromotionService, promotionService } from './promotion-service';
export type * as PromotionTypes from '../pos-core/promotion/promotion-types';
