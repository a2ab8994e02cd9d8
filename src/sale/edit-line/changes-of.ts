import type { CartLine } from '../cart/cart-line';
import { isSamePrice, type LineEdit } from '../cart/change-cart';
import { isSameRecord } from '../cart/is-same-record';

/**
 * What a cashier changed in a line. More of it may have come in since the editor opened: that is sold, unless the
 * quantity was changed, too. Whoever does that has counted the goods, and what came in late lay among them.
 */
export function changesOf(edited: CartLine, opened: CartLine): LineEdit {
  const { cartToken, quantity, variant, extras } = edited;
  const { price, mainPrice, discount, discountPercentage, priceAfterDiscount } = edited;
  const hasOtherSerials = !isSameRecord(variant, opened.variant);
  return {
    cartToken,
    ...((hasOtherSerials || quantity !== opened.quantity) && { quantity }),
    ...(hasOtherSerials && { variant }),
    ...(!isSameRecord(extras, opened.extras) && { extras }),
    ...(!isSamePrice(edited, opened) && {
      price,
      mainPrice,
      discount,
      discountPercentage,
      priceAfterDiscount,
    }),
  };
}
