/** The kinds of receipt that the tax authority distinguishes. */
export const ReceiptTypeConstant = {
  CreditNote: 'creditNote',
  TaxableInvoice: 'taxableInvoice',
  SimpleTaxableInvoice: 'simpleTaxableInvoice',
} as const;
export type ReceiptTypeConstant = (typeof ReceiptTypeConstant)[keyof typeof ReceiptTypeConstant];
