/*
 * Reduces a promotion to the details kept for one line: a missing type becomes simple, `y` keeps
 * only its quantity, and `applicableQuantity` counts the line's discounted units, unlike
 * `quantity`, which is copied from the promotion.
 */
import { PromotionTypeConstant } from '../enums/offline-pos-enums';
import type { Promotion, PromotionDetails } from './promotion-types';

export function toPromotionDetails(promotion: Promotion, applicableQuantity: number): PromotionDetails {
  const { id, name, type, discountType, amount, quantity, startDate, endDate, y } = promotion;
  return {
    quantity,
    name,
    id,
    amount,
    discountType,
    startDate,
    endDate,
    type: type || PromotionTypeConstant.Simple,
    ...(y && { y: { quantity: y.quantity } }),
    applicableQuantity,
  };
}
