/** What a receipt is in the eyes of the tax authority. */
export const ReceiptTypeConstant = {
  CreditNote: 'creditNote',
  TaxableInvoice: 'taxableInvoice',
  SimpleTaxableInvoice: 'simpleTaxableInvoice',
} as const;
export type ReceiptTypeConstant = (typeof ReceiptTypeConstant)[keyof typeof ReceiptTypeConstant];
