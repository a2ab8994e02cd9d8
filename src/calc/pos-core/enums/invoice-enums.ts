/** The kind of browser or app in which an invoice was created. */
export const PlatformConstant = {
  DesktopWeb: 'DesktopWeb',
  AndroidWeb: 'AndroidWeb',
  iOSWeb: 'iOSWeb',
  iOSApp: 'iOSApp',
  AndroidApp: 'AndroidApp',
  Unknown: 'Unknown',
} as const;
export type PlatformConstant = (typeof PlatformConstant)[keyof typeof PlatformConstant];

/** "Credit" is money that the customer has paid, "Debit" the amount that the customer still owes. */
export const PaymentTypeConstant = {
  Debit: 'Debit',
  Credit: 'Credit',
} as const;
export type PaymentTypeConstant = (typeof PaymentTypeConstant)[keyof typeof PaymentTypeConstant];

export const PaymentMethodConstant = {
  Cash: 'Cash',
  Card: 'Card',
  CustomerDebit: 'CustomerDebit',
} as const;
export type PaymentMethodConstant = (typeof PaymentMethodConstant)[keyof typeof PaymentMethodConstant];

/** Whether an e-invoice was submitted to the tax authority, and whether the authority accepted it. */
export const InvoiceZatcaStatusConstant = {
  Pending: 'Pending',
  Completed: 'Completed',
  Rejected: 'Rejected',
  NotSubmitted: 'NotSubmitted',
} as const;
export type InvoiceZatcaStatusConstant =
  (typeof InvoiceZatcaStatusConstant)[keyof typeof InvoiceZatcaStatusConstant];

export const InvoiceTypeConstant = {
  B2B: 'B2B',
  B2C: 'B2C',
} as const;
export type InvoiceTypeConstant = (typeof InvoiceTypeConstant)[keyof typeof InvoiceTypeConstant];

export const InvoiceStatusConstant = {
  Pending: 'Pending',
  Completed: 'Completed',
  Rejected: 'Rejected',
} as const;
export type InvoiceStatusConstant = (typeof InvoiceStatusConstant)[keyof typeof InvoiceStatusConstant];

/** Whether an invoice is paid. The state of a single payment is an `InvoicePaymentStatusConstant`. */
export const PaymentStatusConstant = {
  Paid: 'Paid',
  Unpaid: 'Unpaid',
} as const;
export type PaymentStatusConstant = (typeof PaymentStatusConstant)[keyof typeof PaymentStatusConstant];

export const InvoicePaymentStatusConstant = {
  Approved: 'Approved',
  Pending: 'Pending',
  Rejected: 'Rejected',
} as const;
export type InvoicePaymentStatusConstant =
  (typeof InvoicePaymentStatusConstant)[keyof typeof InvoicePaymentStatusConstant];

export const PriceModeConstant = {
  Retail: 'Retail',
  Wholesale: 'Wholesale',
} as const;
export type PriceModeConstant = (typeof PriceModeConstant)[keyof typeof PriceModeConstant];

export const InvoiceSnapshotVersionConstant = {
  One: 1,
  Two: 2,
  Current: 3,
} as const;
export type InvoiceSnapshotVersionConstant =
  (typeof InvoiceSnapshotVersionConstant)[keyof typeof InvoiceSnapshotVersionConstant];

export const TransactionTypeConstant = {
  B2B: 'B2B',
  B2C: 'B2C',
} as const;
export type TransactionTypeConstant = (typeof TransactionTypeConstant)[keyof typeof TransactionTypeConstant];
