/*
 * Constants that the back-end services share. Use them only in back-end services: the app and the calculation library
 * have constants with the same names but different values.
 */

export const AppName = { Pos: 'pos', Inventory: 'inventory', Accounting: 'accounting' } as const;
export type AppName = (typeof AppName)[keyof typeof AppName];

export const InternalService = { Core: 'core', CustomField: 'custom-field', Pos: 'pos' } as const;
export type InternalService = (typeof InternalService)[keyof typeof InternalService];

export const HttpMethodType = {
  Get: 'GET',
  Post: 'POST',
  Put: 'PUT',
  Patch: 'PATCH',
  Delete: 'DELETE',
} as const;
export type HttpMethodType = (typeof HttpMethodType)[keyof typeof HttpMethodType];

/** The text in a response body that tells whether the request has succeeded. */
export const HttpStatusText = {
  Success: 'success',
  Error: 'error',
} as const;
export type HttpStatusText = (typeof HttpStatusText)[keyof typeof HttpStatusText];

export const InvoiceSellType = { Sell: 'Sell', Return: 'Return' } as const;
export type InvoiceSellType = (typeof InvoiceSellType)[keyof typeof InvoiceSellType];

export const InvoiceStatus = { Pending: 'Pending', Completed: 'Completed' } as const;
export type InvoiceStatus = (typeof InvoiceStatus)[keyof typeof InvoiceStatus];

export const LabelGroupIds = { Product: 1, Customer: 2 } as const;
export type LabelGroupIds = (typeof LabelGroupIds)[keyof typeof LabelGroupIds];

export const CacheKeyPrefixes = { Merchant: 'merchant', Tenant: 'tenant' } as const;
export type CacheKeyPrefixes = (typeof CacheKeyPrefixes)[keyof typeof CacheKeyPrefixes];
