import { AmountTypeConstant } from '../enums/common-enums';
import { CalculationService, type Operand } from './calculation-service';

/** Calculates the tax and the discount on a price. Rates are fractions, such as 0.15 for 15 %. */
export class CommonCalculationService extends CalculationService {
  constructor() {
    super(8);
  }

  calculateTax(price: Operand, rate: Operand): number {
    return this.multiply(price, rate);
  }

  calculateTaxInclusivePrice(price: Operand, rate: Operand, quantity: Operand = 1): number {
    return this.multiply(quantity, this.add(price, this.calculateTax(price, rate)));
  }

  calculateTaxExclusiveFromTaxInclusive(price: Operand, rate: Operand): number {
    return this.divide(price, this.add(rate, 1));
  }

  /**
   * Returns the amount that a discount takes off the price, at most the whole price. `amount` is an amount of money if
   * the type is "Fixed", otherwise a fraction of the price.
   */
  calculateDiscountAmount(price: Operand, amount: Operand, amountType: AmountTypeConstant): number {
    const wanted = amountType === AmountTypeConstant.Fixed ? (amount ?? 0) : this.multiply(price, amount);
    return this.roundToFixedDigits(Math.min(price ?? 0, wanted), 8);
  }

  calculateDiscountedPrice(price: Operand, amount: Operand, amountType: AmountTypeConstant): number {
    return this.subtract(price, this.calculateDiscountAmount(price, amount, amountType));
  }
}

export const commonCalculationService = new CommonCalculationService();
