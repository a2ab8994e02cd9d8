import { PromotionTypeConstant } from '../enums/offline-pos-enums';
import type { PromotionDetails } from '../promotion/promotion-types';
import type { CartLineItem } from './cart-types';

/** A line with the promotion that it was granted, for the units that get it. */
export function withPromotion(
  line: CartLineItem,
  promotion: PromotionDetails | null | undefined,
): CartLineItem {
  // A simple promotion makes nothing cheaper because of what else was bought.
  const promotionType = promotion?.type === PromotionTypeConstant.Simple ? undefined : promotion?.type;
  return { ...line, promotionType, promotionDetails: promotion ? [promotion] : [] };
}
