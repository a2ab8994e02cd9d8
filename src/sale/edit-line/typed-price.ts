import { PrecisionMath } from '../../core/money/precision-math';
import type { CartLine } from '../cart/cart-line';
import { withoutDiscount } from '../cart/totals/general-discount';

const { subtract, multiply, divide } = PrecisionMath;

/**
 * A line at the price that the cashier typed for one unit: above its main price the line costs more, below
 * it has a discount. An empty field gives no discount.
 */
export function withTypedPrice(line: CartLine, typed: number | null): CartLine {
  if (typed === null) return withoutDiscount(line);
  const mainPrice = line.mainPrice ?? line.price;
  if (typed >= mainPrice) return withoutDiscount({ ...line, mainPrice, price: typed });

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

/** A line with a discount of its own, in percent of the price that it has now. */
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
