import type { CartLine } from '../cart/cart-line';
import { isSamePrice, type LineEdit } from '../cart/change-cart';
import { isSameRecord } from '../cart/is-same-record';

/**
 * Returns what the cashier changed in the dialog for editing a line. If more units were scanned while the dialog was
 * open, they are kept, unless the cashier changed the quantity as well. In that case the cashier has counted the
 * products, and the count includes these units.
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
