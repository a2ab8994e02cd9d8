import { CalculationService } from '../pos-core/calculation/calculation-service';

/** Stock is counted to the gram: three decimals of a kilogram. */
export const quantityCalculator = new CalculationService(3);
