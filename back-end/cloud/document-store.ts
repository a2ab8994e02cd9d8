/*
 * Serves collections of documents over HTTP, with access rules for each collection. A client first
 * exchanges a 'documents' token for a session token at `/session`, then sends that in the
 * `X-Document-Session` header to query, add or change documents. Queries drop unreadable documents
 * before they filter, sort and cut the list. Each write announces the topic
 * `documents/<collection>`, which tells listeners to query again. The documents live in the back
 * end's state, and the helpers work directly on those arrays.
 */
import { randomUUID } from 'node:crypto';
import { Hono } from 'hono';
import { isFields, listOf, numberOf, textOf, type Fields } from '../http/fields';
import { bodyOf, refuse } from '../http/request';
import type { BackEnd, User } from '../state';
import type { StoredDocument } from './stored-document';

/** Says which documents of a collection a user may read, and which ones the user may add or change. */
interface CollectionRules {
  /**
   * A query applies this to each stored document before the client's conditions, so `limit` counts
   * only documents that the user may see.
   */
  readonly readable: (data: Fields, user: User) => boolean;
  /**
   * For a new document this checks the data sent. For a change it must hold for both the stored
   * and the merged data.
   */
  readonly writable: (data: Fields, user: User) => boolean;
}

/**
 * `uid` must be a string: for user 7, '7' matches but the number 7 doesn't.
 */
const ownMarker = (data: Fields, user: User) => data.mid === user.schemaName && data.uid === String(user.id);
const ownMerchant = (data: Fields, user: User) => data.mid === user.schemaName;

const collections: ReadonlyMap<string, CollectionRules> = new Map([
  [
    'notifications',
    {
      readable: (data, user) => {
        // User 1 of `demo` can read documents addressed to 'demo-1', 'demo' or 'null'. The last is
        // the string, not the value `null`.
        const addressees = [`${user.schemaName}-${user.id}`, user.schemaName, 'null'];
        return listOf(data.oid).some((addressee) => addressees.some((own) => own === addressee));
      },
      // This closes the routes only. `addDocument` doesn't check the rules, so back end code can
      // still add notifications.
      writable: () => false,
    },
  ],
  ['users', { readable: ownMarker, writable: ownMarker }],
  ['velmoPayActive', { readable: ownMerchant, writable: ownMerchant }],
]);

const sessionLifetimeSeconds = 7 * 24 * 60 * 60;

export function documentStoreRoutes(backEnd: BackEnd): Hono {
  // The `use` keeps the two kinds of token apart: a 'documents' token opens a session but can't
  // query. The user is looked up on every request, so a session ends early if the user no longer
  // exists. Without claims, `sub` is undefined and matches no ID, which leads to status 401.
  const userOf = (token: string | undefined, use: 'documents' | 'document-session'): User => {
    const claims = token === undefined ? undefined : backEnd.tokens.read(token, use);
    const user = backEnd.state.users.find((candidate) => String(candidate.id) === claims?.sub);
    return user ?? refuse(401, 'No valid session for the document store.');
  };
  const rulesOf = (collection: string) => collections.get(collection) ?? refuse(404, 'Unknown collection.');

  const routes = new Hono();
  routes
    .post('/session', async (c) => {
      const user = userOf(textOf((await bodyOf(c)).token), 'documents');
      return c.json({
        session: backEnd.tokens.issue('document-session', String(user.id), sessionLifetimeSeconds),
      });
    })
    .post('/:collection/query', async (c) => {
      const user = userOf(c.req.header('X-Document-Session'), 'document-session');
      const collection = c.req.param('collection');
      // Look up the rules before calling `documentsIn`, which would otherwise create an empty list
      // for any name in the path.
      const { readable } = rulesOf(collection);
      const visible = documentsIn(backEnd, collection).filter(({ data }) => readable(data, user));
      return c.json(select(visible, await bodyOf(c)));
    })
    .post('/:collection', async (c) => {
      const user = userOf(c.req.header('X-Document-Session'), 'document-session');
      const collection = c.req.param('collection');
      const data = await bodyOf(c);
      if (!rulesOf(collection).writable(data, user)) refuse(403, 'This document may not be added.');
      return c.json({ id: addDocument(backEnd, collection, data) });
    })
    .put('/:collection/:id', async (c) => {
      const user = userOf(c.req.header('X-Document-Session'), 'document-session');
      const { collection, id } = c.req.param();
      const { writable } = rulesOf(collection);
      const documents = documentsIn(backEnd, collection);
      const index = documents.findIndex((document) => document.id === id);
      // The merge is shallow: fields missing from the body keep their old values, while a nested
      // object is replaced as a whole. An unknown ID gives index -1, so nothing is merged in and
      // the check below answers 403, just as for another user's document.
      const data = { ...documents[index]?.data, ...(await bodyOf(c)) };
      // Checking the old data stops users from taking over a foreign document. Checking the merged
      // data stops them from assigning their own to someone else.
      const own = documents[index] && writable(documents[index].data, user) && writable(data, user);
      if (!own) refuse(403, 'This document may not be changed.');
      documents[index] = { id, data };
      backEnd.announcements.announce(`documents/${collection}`);
      return c.json({ id });
    });
  return routes;
}

/** Adds a document to a collection, and notifies all open browser tabs of the app, so that they can load it. */
export function addDocument(backEnd: BackEnd, collection: string, data: Fields): string {
  const id = randomUUID();
  documentsIn(backEnd, collection).push({ id, data });
  backEnd.announcements.announce(`documents/${collection}`);
  return id;
}

/**
 * `comparable` turns this form back into milliseconds, so stored times sort and compare as points
 * in time.
 */
export function timestamp(date: Date): { readonly $time: string } {
  return { $time: date.toISOString() };
}

/**
 * Returns the stored array itself, not a copy, because callers push to it and replace elements in
 * it. An unused collection gets its empty list stored first, so that those changes aren't lost.
 */
function documentsIn({ state }: BackEnd, collection: string): StoredDocument[] {
  const documents = state.documents.get(collection) ?? [];
  state.documents.set(collection, documents);
  return documents;
}

/**
 * `startAfter` has an effect only together with `orderBy`. It is exclusive and follows the
 * direction: for the values 5, 4, 3 in descending order, `startAfter` 4 leaves only 3. Documents
 * without the sort field drop out. `filter` creates new arrays, so sorting doesn't reorder the
 * stored documents.
 */
function select(documents: readonly StoredDocument[], query: Fields): readonly StoredDocument[] {
  const conditions = listOf(query.where).map(conditionOf);
  let found = documents.filter(({ data }) => conditions.every((holds) => holds(data)));
  const orderBy = query.orderBy;
  if (isFields(orderBy)) {
    const field = textOf(orderBy.field) ?? refuse(400, 'orderBy needs a field.');
    const sign = orderBy.direction === 'desc' ? -1 : 1;
    const start = query.startAfter;
    found = found
      .filter(({ data }) => data[field] !== undefined)
      .filter(({ data }) => start === undefined || start === null || sign * compare(data[field], start) > 0)
      .sort((a, b) => sign * compare(a.data[field], b.data[field]));
  }
  return found.slice(0, numberOf(query.limit));
}

/**
 * Checks the condition once and returns a test for documents. Because this happens before
 * filtering, a malformed condition is refused even if the collection is empty. A document without
 * the field fails every operator.
 */
function conditionOf(condition: unknown): (data: Fields) => boolean {
  const field = isFields(condition) ? textOf(condition.field) : undefined;
  if (!isFields(condition) || field === undefined) refuse(400, 'A condition needs a field.');
  const { op, value } = condition;
  switch (op) {
    case '==':
      return (data) => data[field] !== undefined && compare(data[field], value) === 0;
    case '>=':
      return (data) => data[field] !== undefined && compare(data[field], value) >= 0;
    case '<=':
      return (data) => data[field] !== undefined && compare(data[field], value) <= 0;
    case 'array-contains-any':
      // `includes` compares strictly, so 1 doesn't match '1', and objects such as times don't
      // match by content.
      return (data) => listOf(data[field]).some((entry) => listOf(value).includes(entry));
    default:
      return refuse(400, `Unknown condition ${String(op)}.`);
  }
}

/**
 * Compares two values, for sorting documents and for search conditions such as `quantity >= 5`. Returns a negative
 * number, 0 or a positive number. A number can't be compared with a string: the result is `NaN`, which makes every
 * condition false.
 */
function compare(a: unknown, b: unknown): number {
  const [left, right] = [comparable(a), comparable(b)];
  if (typeof left !== typeof right) return NaN;
  return left < right ? -1 : left > right ? 1 : 0;
}

/**
 * Times become milliseconds, so '1970-01-01T00:00:01.000Z' in `$time` gives 1000. Other values
 * that aren't numbers become JSON text, which keeps the string "true" (with quotes) distinct from
 * the boolean.
 */
function comparable(value: unknown): string | number {
  const time = isFields(value) ? textOf(value.$time) : undefined;
  if (time !== undefined) return Date.parse(time);
  return typeof value === 'number' ? value : JSON.stringify(value);
}
