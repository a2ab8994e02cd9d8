/**
 * The version of the device's database. Devices that were set up years ago already have this version, so a change to
 * the tables needs a higher one.
 */
export const DATABASE_VERSION = 12;

/** By table name: the primary key and the indexes, in Dexie's notation. */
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
  // This table belongs to an older version. `null` deletes it from devices that still have it.
  variants: null,
} as const;

export type TableName = Exclude<keyof typeof DATABASE_SCHEMA, 'variants'>;

/** A single stored value, such as how far a sync has come, or the last number used offline. */
export interface ConfigRow {
  readonly key: string;
  readonly value: unknown;
}
