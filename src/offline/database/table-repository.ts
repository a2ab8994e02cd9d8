import { Dexie, type Table } from 'dexie';
import type { QueuedOperation } from './worker-messages';

/** Calls that end a chain: their result is what the chain was built for. */
const endings = new Set([
  ...[
    'get',
    'count',
    'toArray',
    'add',
    'put',
    'delete',
    'clear',
    'bulkGet',
    'bulkAdd',
    'bulkPut',
    'bulkDelete',
  ],
  ...['first', 'last', 'keys', 'primaryKeys', 'uniqueKeys', 'sortBy'],
]);

/** A table like any other, whose chains of calls run in the database worker. */
export type TableRepository<Row, Key> = Table<Row, Key>;

/** Runs a recorded chain in the worker. */
type Send = (operations: readonly QueuedOperation[]) => Promise<unknown>;

export function createRepository<Row, Key>(table: Table<Row, Key>, send: Send): TableRepository<Row, Key> {
  return recorded(table, send, []);
}

/**
 * Records calls on a table, a where clause or a collection, and sends them when one of them asks for a
 * result. The query is built here as well, at no cost: a call that takes a function, which no message
 * can carry, goes on from there on the main thread.
 */
function recorded<Query extends object>(query: Query, send: Send, before: readonly QueuedOperation[]): Query {
  return new Proxy(query, {
    get(target, propertyName) {
      const member: unknown = Reflect.get(target, propertyName);
      if (typeof member !== 'function' || typeof propertyName !== 'string') return member;

      return (...parameters: unknown[]): unknown => {
        const call = () => Reflect.apply(member, target, parameters) as object;
        if (parameters.some((parameter) => typeof parameter === 'function')) return call();
        const operations = [...before, { propertyName, parameters }];
        return endings.has(propertyName)
          ? Dexie.Promise.resolve(send(operations))
          : recorded(call(), send, operations);
      };
    },
  });
}
