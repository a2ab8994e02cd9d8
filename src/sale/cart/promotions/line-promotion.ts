import type { PromotionDetails } from '../../../calc/pos-core/promotion/promotion-types';
import { PrecisionMath } from '../../../core/money/precision-math';
import { getPromotionAmount } from '../../../products/unit-price';
import type { CartLine, LinePromotion } from '../cart-line';
import { suspendOwnDiscount } from '../totals/general-discount';

export const noPromotion: LinePromotion = {
  promotion: '',
  promotionId: '',
  promotionAmount: '',
  promotionDiscountType: '',
  promotionStartDate: null,
  promotionEndDate: null,
  promotionQuantity: '',
  promotionPayload: null,
  hasPromotion: false,
  calculatedPromotionAmount: '',
  priceAfterPromotion: undefined,
};

export function removePromotionFromCartItem(line: CartLine): CartLine {
  return line.promotionPayload || line.promotionId ? { ...line, ...noPromotion } : line;
}

/**
 * Applies a promotion to a line. The promotion replaces the discount that the cashier gave on the line. Otherwise, a
 * promotion of 60 % and a discount of 50 % would together make the product free.
 */
export function setPromotionsToCartItem(line: CartLine, promotion: PromotionDetails): CartLine {
  const unitAmount = getPromotionAmount(promotion, line.price);
  return {
    ...suspendOwnDiscount(line),
    promotion: promotion.name,
    promotionId: promotion.id,
    promotionAmount: promotion.amount,
    promotionDiscountType: promotion.discountType,
    promotionStartDate: promotion.startDate,
    promotionEndDate: promotion.endDate,
    promotionQuantity: promotion.applicableQuantity,
    promotionPayload: promotion,
    hasPromotion: promotion,
    calculatedPromotionAmount: unitAmount,
    priceAfterPromotion: PrecisionMath.subtract(line.price, unitAmount),
  };
}
