import { CalculationService } from './calculation-service';

/** The arithmetic of the promotion engines. */
export class PromotionCalculationService extends CalculationService {}

export const promotionCalculationService = new PromotionCalculationService();
