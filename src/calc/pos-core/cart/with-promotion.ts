import { kindOfPromotion } from '../promotion/promotion-kinds';
import type { PromotionDetails } from '../promotion/promotion-types';
import type { CartLineItem } from './cart-types';

/** Returns the line with this promotion. If no promotion is given, the line's previous promotion is removed. */
export function withPromotion(
  line: CartLineItem,
  promotion: PromotionDetails | null | undefined,
): CartLineItem {
  // `promotionType` marks lines whose discount depends on other products in the cart, so it isn't set for a simple
  // promotion.
  const promotionType = kindOfPromotion(promotion)?.isUnconditional ? undefined : promotion?.type;
  return { ...line, promotionType, promotionDetails: promotion ? [promotion] : [] };
}
