/** Whether prices and discounts include tax. */
export const TaxTypeConstant = {
  Inclusive: 'Inclusive',
  Exclusive: 'Exclusive',
} as const;
export type TaxTypeConstant = (typeof TaxTypeConstant)[keyof typeof TaxTypeConstant];
