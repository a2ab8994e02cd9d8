/**
 * The version of the database on the device. Increase it with each change to the tables. It doesn't start at 1, because
 * devices that are already in use have this version.
 */
export const DATABASE_VERSION = 12;

/** The primary key and the indexes of each table, in Dexie's notation. */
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
  // Older versions of the app had this table. `null` deletes it from devices that still have it.
  variants: null,
} as const;

export type TableName = Exclude<keyof typeof DATABASE_SCHEMA, 'variants'>;

/** A single stored value with its key, for example the state of a sync. */
export interface ConfigRow {
  readonly key: string;
  readonly value: unknown;
}
