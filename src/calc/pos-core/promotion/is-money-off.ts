import { PromotionDiscountTypeConstant } from '../enums/offline-pos-enums';

/** Whether a promotion's `amount` is money off each unit; otherwise it is percent. */
export function isMoneyOff(discountType: string | null | undefined): boolean {
  return (
    discountType === PromotionDiscountTypeConstant.Fixed ||
    discountType === PromotionDiscountTypeConstant.Amount
  );
}
