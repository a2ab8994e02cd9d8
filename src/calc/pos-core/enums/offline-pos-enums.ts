export const VariantTypesConstant = {
  Child: 'child',
  Package: 'package',
  Composite: 'composite',
  Simple: 'simple',
} as const;
export type VariantTypesConstant = (typeof VariantTypesConstant)[keyof typeof VariantTypesConstant];

export const ProductTypesConstant = {
  Variable: 'variable',
  Digital: 'digital',
  Composite: 'composite',
  Simple: 'simple',
} as const;
export type ProductTypesConstant = (typeof ProductTypesConstant)[keyof typeof ProductTypesConstant];

export const ProductChangeTypeConstant = {
  Updated: 'Updated',
  Created: 'Created',
  Deleted: 'Deleted',
} as const;
export type ProductChangeTypeConstant =
  (typeof ProductChangeTypeConstant)[keyof typeof ProductChangeTypeConstant];

export const PromotionChangeTypeConstant = {
  Updated: 'Updated',
  Created: 'Created',
  Deleted: 'Deleted',
} as const;
export type PromotionChangeTypeConstant =
  (typeof PromotionChangeTypeConstant)[keyof typeof PromotionChangeTypeConstant];

/**
 * A simple promotion gives a discount on every unit. A conditional promotion gives a discount on some units if the
 * customer buys other units.
 */
export const PromotionTypeConstant = {
  Simple: 'simple',
  Conditional: 'conditional',
} as const;
export type PromotionTypeConstant = (typeof PromotionTypeConstant)[keyof typeof PromotionTypeConstant];

export const PromotionDiscountTypeConstant = {
  Fixed: 'fixed',
  /** Means the same as `Fixed`. Use `isFixedAmount` to check for both. */
  Amount: 'amount',
  Percentage: 'percentage',
} as const;
export type PromotionDiscountTypeConstant =
  (typeof PromotionDiscountTypeConstant)[keyof typeof PromotionDiscountTypeConstant];

export const PromotionItemTypeConstant = {
  Category: 'category',
  Variant: 'product',
} as const;
export type PromotionItemTypeConstant =
  (typeof PromotionItemTypeConstant)[keyof typeof PromotionItemTypeConstant];
