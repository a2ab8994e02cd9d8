import type { Promotion } from '../../calc/pos-core/promotion/promotion-types';
import type { ApiConfigKey, OfflineConfigKey } from '../../core/app-constants';
import type { OfflineProductVariant } from '../../products/variant-types';
import type { Customer } from '../customers/customer';
import type { ConfigRow, TableName } from './database-schema';

/*
 * The back end's answers for offline selling, and the changes that each of them makes to the database. This code runs
 * in a worker, so it can't use anything that exists only in the page.
 */

/** How far a sync has come. Stored as JSON text in the `config` table. */
export interface SyncCursor {
  /** The start of the last complete pass. `null` until the first load has all pages. */
  readonly updatedAt?: string | null;
  /** The token of the page with which the first load continues. */
  readonly nextToken?: string;
  /** The start of a first load, or of a pass that has to be repeated. Changes since then still have to be loaded. */
  readonly startedAt?: string;
  /** The ID of the location whose promotions are stored. */
  readonly locationId?: number;
}

/** The kind of an answer, with the details that the answer itself doesn't contain. */
export type AnswerKind =
  | { readonly name: 'products'; readonly startedAt: string }
  | {
      readonly name: 'productChanges';
      readonly startedAt: string;
      /** If set, the next pass asks for changes since this time again. */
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
  /** "deleted" removes the customer. With any other value, the customer is stored. */
  readonly action: string;
  readonly id: number;
  readonly customer?: Customer;
}

export interface CustomerChanges {
  readonly customers: readonly CustomerChangeRow[];
  /** The marker with which to ask for the next changes. */
  readonly last?: string;
}

/** The changes to one table. Rows are stored before others are removed. */
export interface TableChanges {
  readonly table: TableName;
  /** Whether `put` contains all rows. Other rows in the table are then deleted. */
  readonly replacesAll?: boolean;
  readonly put: readonly { readonly id: number }[];
  readonly remove: readonly number[];
  /** How far the sync has come. This is stored after the rows, so that it never claims rows that are missing. */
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
 * Only the last page changes how far the sync has come. An interrupted pass therefore starts again with its first page.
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

/** After an empty answer, the next pass asks for changes since the same time again. */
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
