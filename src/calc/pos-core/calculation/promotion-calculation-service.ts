/*
 * Provides one shared calculator that rounds to the default 8 decimals.
 */
import { CalculationService } from './calculation-service';

export class PromotionCalculationService extends CalculationService {}

export const promotionCalculationService = new PromotionCalculationService();
