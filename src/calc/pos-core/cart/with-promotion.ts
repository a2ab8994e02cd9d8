import { kindOfPromotion } from '../promotion/promotion-kinds';
import type { PromotionDetails } from '../promotion/promotion-types';
import type { CartLineItem } from './cart-types';

/** Returns the line with this promotion, or without any promotion if none is given. */
export function withPromotion(
  line: CartLineItem,
  promotion: PromotionDetails | null | undefined,
): CartLineItem {
  // Only set the type if units are cheaper because other units were bought.
  const promotionType = kindOfPromotion(promotion)?.isUnconditional ? undefined : promotion?.type;
  return { ...line, promotionType, promotionDetails: promotion ? [promotion] : [] };
}
