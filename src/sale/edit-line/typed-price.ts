import { PrecisionMath } from '../../core/money/precision-math';
import type { CartLine } from '../cart/cart-line';
import { withoutDiscount } from '../cart/totals/general-discount';

const { subtract, multiply, divide } = PrecisionMath;

/**
 * Applies the unit price that the cashier typed. A price above the original price becomes the new price of the line. A
 * lower price becomes a discount on the original price. If the field is empty, the original price applies.
 */
export function withTypedPrice(line: CartLine, typed: number | null): CartLine {
  const mainPrice = line.mainPrice ?? line.price;
  if (typed === null || typed >= mainPrice)
    return withoutDiscount({ ...line, mainPrice, price: typed ?? mainPrice });

  const discount = subtract(mainPrice, typed);
  return {
    ...line,
    mainPrice,
    price: mainPrice,
    discount,
    discountPercentage: multiply(divide(discount, mainPrice), 100),
    discountUpdated: false,
    priceAfterDiscount: typed,
  };
}

/**
 * Applies the discount that the cashier typed. The percentage is taken off the line's current price, which the cashier
 * may have raised.
 */
export function withTypedDiscount(line: CartLine, percent: number): CartLine {
  const discount = multiply(line.price, divide(percent, 100));
  return {
    ...line,
    mainPrice: line.mainPrice || line.price,
    discount,
    discountPercentage: percent,
    discountUpdated: false,
    priceAfterDiscount: subtract(line.price, discount),
  };
}
