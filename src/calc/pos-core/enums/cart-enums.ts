export const DiscountTypeConstant = {
  Invoice: 'Invoice',
  Product: 'Product',
  Promotion: 'Promotion',
} as const;
export type DiscountTypeConstant = (typeof DiscountTypeConstant)[keyof typeof DiscountTypeConstant];

/** A simple tax is charged on the price, a compound tax on the price plus all simple taxes. */
export const TaxMethodConstant = {
  Simple: 'Simple',
  Compound: 'Compound',
} as const;
export type TaxMethodConstant = (typeof TaxMethodConstant)[keyof typeof TaxMethodConstant];

/** The rules that a cart can break. The broken rules are listed in its `validationErrors`. */
export const ErrorCodes = {
  DiscountLimitExceeded: 'DiscountLimitExceeded',
  CostGreaterThanPrice: 'CostGreaterThanPrice',
  InsufficientStock: 'InsufficientStock',
} as const;
export type ErrorCodes = (typeof ErrorCodes)[keyof typeof ErrorCodes];
