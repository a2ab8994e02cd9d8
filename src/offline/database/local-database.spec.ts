/*
 * Runs `LocalDatabase` against a working IndexedDB and worker. A test signs a merchant in by
 * writing the schema name to `localStorage`, which `getDB` reads again on each call. Clearing it
 * before each test signs the merchant out, but stored rows and the shared instance remain, so a
 * test that depends on an empty table has to clear it.
 */
import { Dexie } from 'dexie';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { eventually } from '../../core/timing/eventually.testing';
import { LocalDatabase } from './local-database';

const signIn = (schemaName: string) => {
  localStorage.setItem('userSchema', JSON.stringify(schemaName));
  return LocalDatabase.getDB();
};

beforeEach(() => localStorage.clear());

describe('LocalDatabase', () => {
  it('a customer search never mixes two merchants’ data, even if another merchant signs in during the search', async () => {
    await expect(LocalDatabase.getDB()).rejects.toThrow('No merchant is signed in.');
    const first = await signIn('first');
    expect(await LocalDatabase.getDB()).toBe(first);

    await first.customers.put({ id: 3, name: 'Huda' });
    // Not awaited, so the request is still pending when the second merchant signs in, and closing
    // has to wait for it.
    const found = first.searchCustomers('Huda');
    const second = await signIn('second');
    expect(second.name).toBe('second');
    expect([first.isCurrent, second.isCurrent]).toEqual([false, true]);
    expect(await found).toMatchObject([{ id: 3 }]);
    // `getDB` starts the closing without waiting for it, so poll for the result.
    await eventually(() => expect(first.isOpen()).toBe(false));

    // Background work may still use the first merchant's database after the app has closed it. Check that the database
    // then opens again automatically.
    expect(await first.customers.count()).toBe(1);
    expect(await first.searchCustomers('Huda')).toMatchObject([{ id: 3 }]);
    await first.delete();
  });

  it('migrates the database of an older version of the app and keeps its customers', async () => {
    await Dexie.delete('older');
    const older = new Dexie('older');
    // Only `id` is indexed here, so the query by `name` below works only if the upgrade adds that
    // index.
    older.version(9).stores({ variants: 'id', customers: 'id' });
    await older.table('customers').put({ id: 3, name: 'Huda' });
    older.close();

    const database = await signIn('older');
    expect(await database.customers.where('name').equals('Huda').count()).toBe(1);
    expect([...database.backendDB().objectStoreNames]).not.toContain('variants');
  });
});

describe('the database worker', () => {
  const page = (text: string) => new TextEncoder().encode(text).buffer;
  const kind = { name: 'products', startedAt: '2020-01-01T00:00:00.000Z' } as const;

  it('products that couldn’t be stored because the database worker crashed are loaded again by the next sync', async () => {
    const sent = vi.spyOn(Worker.prototype, 'postMessage');
    const database = await signIn('pages');
    await database.config.clear();
    const first = database.storeAnswer(page('{ "data": [], "nextToken": "2" }'), kind);
    expect(await first.nextToken).toBe('2');
    await first.stored;

    // The worker is private, so take it from the `this` of the recorded `postMessage` call.
    const [worker] = sent.mock.contexts as Worker[];
    sent.mockRestore();
    worker?.dispatchEvent(new ErrorEvent('error'));
    // The error event made the database drop its worker, so this page goes to a new one that
    // doesn't know `first.id`. The cursor has to stay at "2", so that the next sync requests the
    // unstored page again.
    const next = database.storeAnswer(page('{ "data": [], "nextToken": "3" }'), kind, first);
    await expect(next.stored).rejects.toThrow('lost');
    expect(await database.config.toArray()).toMatchObject([
      { value: expect.stringContaining('"2"') as string },
    ]);
  });

  it('if a back-end response isn’t valid JSON, rejects it with a SyntaxError instead of storing it', async () => {
    const { nextToken, stored } = (await signIn('pages')).storeAnswer(page('no JSON'), kind);
    // `settle` builds a plain `Error` and copies the name onto it, so compare the name, not the
    // class.
    await expect(nextToken).rejects.toMatchObject({ name: 'SyntaxError' });
    await expect(stored).rejects.toMatchObject({ name: 'SyntaxError' });
  });
});
