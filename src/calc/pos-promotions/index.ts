/**
 * An entry point for other programs that only need to calculate promotions. The app itself doesn't import this file.
 */

export { PromotionEngineService, promotionEngineService } from './promotion-engine-service';
export { PromotionService, promotionService } from '../pos-core/promotion/promotion-service';
export type * as PromotionTypes from '../pos-core/promotion/promotion-types';
