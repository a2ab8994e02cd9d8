/** Whether an amount that a user types includes tax. */
export const TaxTypeConstant = {
  Inclusive: 'Inclusive',
  Exclusive: 'Exclusive',
} as const;
export type TaxTypeConstant = (typeof TaxTypeConstant)[keyof typeof TaxTypeConstant];
