/**
 * Lists the gender options; the value of `PreferNotToSay` is capitalised differently from its key.
 */
export const GenderConstant = {
  Male: 'Male',
  Female: 'Female',
  PreferNotToSay: 'Prefernottosay',
} as const;
export type GenderConstant = (typeof GenderConstant)[keyof typeof GenderConstant];
