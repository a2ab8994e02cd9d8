/*
 * Creates one `CalculationService` with the argument 8 for importers to share.
 */
import { CalculationService } from '../pos-core/calculation/calculation-service';

export const costCalculator = new CalculationService(8);
