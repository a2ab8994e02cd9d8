import type { Promotion } from '../../calc/pos-core/promotion/promotion-types';
import type { ApiConfigKey, OfflineConfigKey } from '../../core/app-constants';
import type { OfflineProductVariant } from '../../products/variant-types';
import type { Customer } from '../customers/customer';
import type { ConfigRow, TableName } from './database-schema';

/*
 * The types of the back end's responses with products, promotions and customers. `changesOf` converts these responses
 * into changes to the device's database. The code in this file runs in a worker, so it can't use `window` or
 * `document`.
 */

/** The progress of a sync. It is stored as a JSON string in the `config` table. */
export interface SyncCursor {
  /**
   * When the last complete sync started. The next sync asks for changes since then. `null` until the first sync has
   * loaded all pages.
   */
  readonly updatedAt?: string | null;
  /**
   * The token for requesting the next page of the first sync. If the sync is interrupted, it continues with this page.
   * Missing once the first sync is complete.
   */
  readonly nextToken?: string;
  /**
   * The time when the last sync started. Missing if that sync is complete and doesn't have to be repeated. When the
   * first sync is complete, the app moves this time to `updatedAt`. If a later sync has to be repeated because its
   * stock figures may be wrong, this time only shows the app that the products on the device have changed.
   */
  readonly startedAt?: string;
  /** The ID of the location whose promotions are stored on the device. */
  readonly locationId?: number;
}

/**
 * Describes a response from the back end. `name` is the kind of data in it. The other fields are saved with the data,
 * so that the next sync can ask only for later changes.
 */
export type AnswerKind =
  | { readonly name: 'products'; readonly startedAt: string }
  | {
      readonly name: 'productChanges';
      readonly startedAt: string;
      /**
       * The time from which the next sync loads changes, instead of `startedAt`. Only set if some offline sales weren't
       * uploaded before the current sync. The back end's stock figures may not include these sales yet, so the next
       * sync has to load the same products again.
       */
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
  /** The token for requesting the next page. `undefined` on the last page. */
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

/** The content of the file from which the first sync loads all customers. */
export interface CustomerSnapshot {
  readonly customers: readonly Customer[];
}

export interface CustomerChangeRow {
  /** If this is "deleted", the customer is removed from the device. For any other value, the customer is stored. */
  readonly action: string;
  readonly id: number;
  readonly customer?: Customer;
}

export interface CustomerChanges {
  readonly customers: readonly CustomerChangeRow[];
  /** Pass this value to the next request to get only the changes that were made after this response. */
  readonly last?: string;
}

/**
 * What to change in one table of the device's database to store a response of the back end. The rows in `put` are
 * stored first, so a row that is also in `remove` ends up deleted.
 */
export interface TableChanges {
  readonly table: TableName;
  /** If this is `true`, all rows that aren't in `put` are deleted. */
  readonly replacesAll?: boolean;
  readonly put: readonly { readonly id: number }[];
  readonly remove: readonly number[];
  /**
   * How far the sync has got once the rows of this response are stored. Store the rows first and then this marker. If
   * the app is closed in between, the next sync loads the same rows again, so none are missing.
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
 * Converts one page of changed products into changes to the database. Only the last page updates the stored progress of
 * the sync. So after an interruption, the next sync starts again with the first page.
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
 * Converts the changed promotions into changes to the device's database. If no promotions have changed, the stored time
 * of the last sync isn't updated. This does no harm: the next sync just covers a longer period.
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
