import { PromotionDiscountTypeConstant } from '../enums/offline-pos-enums';

/** Whether a promotion takes an amount of money off each unit. Otherwise, its `amount` is a percentage. */
export function isFixedAmount(discountType: string | null | undefined): boolean {
  return (
    discountType === PromotionDiscountTypeConstant.Fixed ||
    discountType === PromotionDiscountTypeConstant.Amount
  );
}
