/** The device database as it has been since version 12, also on devices that were set up years ago. */
export const DATABASE_VERSION = 12;

/** Table name → primary key and indexes, in Dexie's notation. */
export const DATABASE_SCHEMA = {
  customers: 'id, name, code, mobileNumber',
  config: 'key',
  invoices: 'displayInvoiceNumber',
  parkedInvoices: '++id, [registerId+createdAt]',
  offlineProductVariants: 'id, name, sku, barCode, product.name, productId',
  sell: 'displayInvoiceNumber',
  categories: 'id, name',
  offlinePromotions: 'id, isAllProducts, *promotionVariants, endDate',
  promotion: 'id, endDate, isAll, itemType, *itemIds',
  sales: 'cart.id',
  // Of an older version: removed where it still exists.
  variants: null,
} as const;

export type TableName = Exclude<keyof typeof DATABASE_SCHEMA, 'variants'>;

/** Something to remember under a name: how far a sync has come, the last number used offline. */
export interface ConfigRow {
  readonly key: string;
  readonly value: unknown;
}
