import { CalculationService } from '../pos-core/calculation/calculation-service';

/** Calculates with three decimals, so that products sold by the kilogram are counted to the gram. */
export const quantityCalculator = new CalculationService(3);
