import type { Promotion } from '../../calc/pos-core/promotion/promotion-types';
import type { ApiConfigKey, OfflineConfigKey } from '../../core/app-constants';
import type { OfflineProductVariant } from '../../products/variant-types';
import type { Customer } from '../customers/customer';
import type { ConfigRow, TableName } from './database-schema';

/*
 * The types of the back end's answers with data for offline selling, and the functions that convert these answers into
 * changes to the database. This code runs in a worker, so it can't use `window` or the document.
 */

/** The state of a sync, which says how far it has come. Stored as JSON text in the `config` table. */
export interface SyncCursor {
  /**
   * When the last complete sync started. The next sync asks for changes since then. `null` until the first sync has
   * loaded all pages.
   */
  readonly updatedAt?: string | null;
  /** The token of the page with which an interrupted first sync continues. */
  readonly nextToken?: string;
  /**
   * When the first sync started, if it isn't complete yet. Later, this is only set if the next sync has to load the
   * same changes again. `updatedAt` then keeps its old value, and this field shows that the stored products have
   * changed.
   */
  readonly startedAt?: string;
  /** The ID of the location whose promotions are stored on the device. */
  readonly locationId?: number;
}

/** What an answer contains, and the details that are needed for storing it but aren't in the answer itself. */
export type AnswerKind =
  | { readonly name: 'products'; readonly startedAt: string }
  | {
      readonly name: 'productChanges';
      readonly startedAt: string;
      /** If set, the next sync loads the changes since this time again. */
      readonly since?: string;
    }
  | {
      readonly name: 'promotions';
      readonly locationId: number;
      readonly startedAt: string;
      readonly since?: string;
    }
  | { readonly name: 'customers'; readonly last: string }
  | { readonly name: 'customerChanges' };

export interface ProductPage {
  readonly data: readonly OfflineProductVariant[];
  /** `undefined` on the last page. */
  readonly nextToken?: string;
}

type Change<Key extends string, Row> = { readonly actionType: 'Created' | 'Updated' | 'Deleted' } & Readonly<
  Record<Key, Row>
>;

export type ProductChangeSetRow = Change<'variant', OfflineProductVariant>;

export interface ProductChangePage {
  readonly data: readonly ProductChangeSetRow[];
  readonly nextToken?: string;
}

export type PromotionChangeSetRow = Change<'promotion', Promotion>;

/** The content of the file with all customers. */
export interface CustomerSnapshot {
  readonly customers: readonly Customer[];
}

export interface CustomerChangeRow {
  /** If this is "deleted", the customer is removed. For any other value, the customer is stored. */
  readonly action: string;
  readonly id: number;
  readonly customer?: Customer;
}

export interface CustomerChanges {
  readonly customers: readonly CustomerChangeRow[];
  /** Pass this value to the next request to get the changes that follow this answer. */
  readonly last?: string;
}

/** The changes that an answer makes to one table. New rows are stored before old ones are removed. */
export interface TableChanges {
  readonly table: TableName;
  /** Whether `put` contains all rows of the table. If so, all other rows are deleted. */
  readonly replacesAll?: boolean;
  readonly put: readonly { readonly id: number }[];
  readonly remove: readonly number[];
  /**
   * The new state of the sync. It is stored after the rows. Otherwise, after an interruption, the next sync would skip
   * rows that were never stored.
   */
  readonly marker?: ConfigRow;
  readonly nextToken?: string;
}

export function changesOf(answer: unknown, kind: AnswerKind): TableChanges {
  switch (kind.name) {
    case 'products':
      return productRows(answer as ProductPage, kind.startedAt);
    case 'productChanges':
      return productChanges(answer as ProductChangePage, kind);
    case 'promotions':
      return promotionChanges(answer as PromotionChangeSetRow[], kind);
    case 'customers':
      return {
        table: 'customers',
        replacesAll: true,
        put: (answer as CustomerSnapshot).customers,
        remove: [],
        marker: { key: customerMarker, value: kind.last },
      };
    case 'customerChanges':
      return customerChanges(answer as CustomerChanges);
  }
}

function productRows({ data, nextToken }: ProductPage, startedAt: string): TableChanges {
  return {
    table: 'offlineProductVariants',
    put: data,
    remove: [],
    marker: cursorRow(
      'ProductApiConfig',
      nextToken ? { updatedAt: null, nextToken, startedAt } : { updatedAt: startedAt },
    ),
    nextToken,
  };
}

/**
 * Returns the changes from one page. Only the last page updates the state of the sync, so an interrupted sync starts
 * again with the first page.
 */
function productChanges(
  { data, nextToken }: ProductChangePage,
  { startedAt, since }: Extract<AnswerKind, { name: 'productChanges' }>,
): TableChanges {
  return {
    table: 'offlineProductVariants',
    put: data.filter(isKept).map(({ variant }) => variant),
    remove: data.filter(isDeleted).map(({ variant }) => variant.id),
    marker: nextToken
      ? undefined
      : cursorRow('ProductApiConfig', since ? { updatedAt: since, startedAt } : { updatedAt: startedAt }),
    nextToken,
  };
}

/**
 * Returns the changes to the promotions. If there are none, the state of the sync stays the same, so the next sync asks
 * for changes since the same time.
 */
function promotionChanges(
  rows: readonly PromotionChangeSetRow[],
  { locationId, startedAt, since }: Extract<AnswerKind, { name: 'promotions' }>,
): TableChanges {
  return {
    table: 'promotion',
    replacesAll: since === undefined,
    put: rows.filter(isKept).map(({ promotion }) => promotion),
    remove: rows.filter(isDeleted).map(({ promotion }) => promotion.id),
    marker: cursorRow('PromotionV2ApiConfig', { locationId, updatedAt: rows.length > 0 ? startedAt : since }),
  };
}

function customerChanges({ customers, last }: CustomerChanges): TableChanges {
  return {
    table: 'customers',
    put: customers.flatMap(({ action, customer }) => (action === 'deleted' || !customer ? [] : customer)),
    remove: customers.filter(({ action }) => action === 'deleted').map(({ id }) => id),
    marker: last ? { key: customerMarker, value: last } : undefined,
  };
}

const customerMarker: OfflineConfigKey = 'customerLastTime';

function cursorRow(key: ApiConfigKey, cursor: SyncCursor): ConfigRow {
  return { key, value: JSON.stringify(cursor) };
}

function isDeleted({ actionType }: { readonly actionType: string }): boolean {
  return actionType === 'Deleted';
}

function isKept(change: { readonly actionType: string }): boolean {
  return !isDeleted(change);
}
