import type { Promotion } from '../../calc/pos-core/promotion/promotion-types';
import type { ApiConfigKey, OfflineConfigKey } from '../../core/app-constants';
import type { Customer } from '../customers/customer';
import type { ConfigRow, TableName } from './database-schema';
import type { OfflineProductVariant } from '../../products/variant-types';

/*
 * The back end's offline answers, and what each of them changes on the device. Read in the worker:
 * nothing here may need the page.
 */

/** How far a sync has come. Kept in `config` as JSON text. */
export interface SyncCursor {
  /** when the last finished pass began; null while a first load is between pages */
  readonly updatedAt?: string | null;
  /** where the first load goes on */
  readonly nextToken?: string;
  /** when a first load, or a pass that is to be repeated, began: changes since then are still to be fetched */
  readonly startedAt?: string;
  /** the stock location that the promotions are for */
  readonly locationId?: number;
}

/** What an answer is about, and what it doesn't say itself. */
export type AnswerKind =
  | { readonly name: 'products'; readonly startedAt: string }
  | {
      readonly name: 'productChanges';
      readonly startedAt: string;
      /** the time that these changes are asked from once more */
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
  /** absent on the last page */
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

/** The file that holds every customer. */
export interface CustomerSnapshot {
  readonly customers: readonly Customer[];
}

export interface CustomerChangeRow {
  /** "deleted" removes the customer, everything else stores it */
  readonly action: string;
  readonly id: number;
  readonly customer?: Customer;
}

export interface CustomerChanges {
  readonly customers: readonly CustomerChangeRow[];
  /** the marker to ask with next time */
  readonly last?: string;
}

/** What is to be done in one table. Rows are put before any is removed. */
export interface TableChanges {
  readonly table: TableName;
  /** the rows are all there are: older ones go */
  readonly replacesAll?: boolean;
  readonly put: readonly { readonly id: number }[];
  readonly remove: readonly number[];
  /** says that the rows are there, so it is stored with the last of them */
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

/** The cursor moves with the last page: a pass that is interrupted starts again from where it began. */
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

/** An empty answer doesn't move the cursor, so the next pass asks from the same time. */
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
