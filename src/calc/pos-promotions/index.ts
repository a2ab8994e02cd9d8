/** The promotions of sales with the older back end; the library's cart has an engine of its own. */

export { PromotionEngineService, promotionEngineService } from './promotion-engine-service';
export { PromotionService, promotionService } from './promotion-service';
export type * as PromotionTypes from '../pos-core/promotion/promotion-types';
