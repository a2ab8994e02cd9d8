import type { CartLine } from '../cart/cart-line';
import { isSamePrice, type LineEdit } from '../cart/change-cart';
import { isSameRecord } from '../cart/is-same-record';

/**
 * Returns the fields that the cashier changed in the dialog for editing a line. The quantity is left out if the cashier
 * didn't change it. Otherwise, units that were scanned while the dialog was open would be lost.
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
