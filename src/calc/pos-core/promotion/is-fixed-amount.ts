import { PromotionDiscountTypeConstant } from '../enums/offline-pos-enums';

/** Whether a promotion's `amount` is an amount of money off each unit. Otherwise it is a percentage. */
export function isFixedAmount(discountType: string | null | undefined): boolean {
  return (
    discountType === PromotionDiscountTypeConstant.Fixed ||
    discountType === PromotionDiscountTypeConstant.Amount
  );
}
