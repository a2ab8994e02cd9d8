/** The origin of an invoice: this point of sale, or one of the connected online shops. */
export const SourceConstant = {
  POS: 'POS',
  Zid: 'Zid',
  Salla: 'Salla',
  WooCommerce: 'WooCommerce',
} as const;
export type SourceConstant = (typeof SourceConstant)[keyof typeof SourceConstant];

export const SaleTypeConstant = {
  Retail: 'Retail',
  Wholesale: 'Wholesale',
} as const;
export type SaleTypeConstant = (typeof SaleTypeConstant)[keyof typeof SaleTypeConstant];

/**
 * Whether a discount is an amount of money ("Fixed") or a fraction of the price ("Percentage"), such as 0.1 for 10 %.
 */
export const AmountTypeConstant = {
  Fixed: 'Fixed',
  Percentage: 'Percentage',
} as const;
export type AmountTypeConstant = (typeof AmountTypeConstant)[keyof typeof AmountTypeConstant];
