/**
 * The version of the database on the device. Increase it whenever the tables change. The app then migrates the
 * databases that older versions of the app have created.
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
  // Only older versions of the app used this table. `null` deletes it from devices that still have it.
  variants: null,
} as const;

export type TableName = Exclude<keyof typeof DATABASE_SCHEMA, 'variants'>;

/** A row of the `config` table, which stores single values, for example the progress of a sync. */
export interface ConfigRow {
  readonly key: string;
  readonly value: unknown;
}
