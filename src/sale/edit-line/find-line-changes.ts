import type { CartLine } from '../cart/cart-line';
import { isSamePrice, type LineEdit } from '../cart/change-cart';
import { isSameRecord } from '../cart/is-same-record';

/**
 * Returns the fields that the cashier changed in the dialog for editing a line. If the cashier didn't change the
 * quantity, the quantity is left out, so that the cart keeps units that were scanned while the dialog was open.
 */
export function findLineChanges(edited: CartLine, opened: CartLine): LineEdit {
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
