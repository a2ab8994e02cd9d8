import { Dexie } from 'dexie';
import { afterAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { eventually } from '../../core/timing/eventually';
import type { Promotion } from '../../calc/pos-core/promotion/promotion-types';
import { LocalDatabase } from './local-database';

const signIn = (schemaName: string) => {
  localStorage.setItem('userSchema', JSON.stringify(schemaName));
  return LocalDatabase.getDB();
};

beforeEach(() => localStorage.clear());

describe('LocalDatabase', () => {
  it('belongs to whoever is signed in; the one before finishes its work and closes', async () => {
    await expect(LocalDatabase.getDB()).rejects.toThrow('No merchant is signed in.');
    const first = await signIn('first');
    expect(await LocalDatabase.getDB()).toBe(first);

    await first.open();
    const stored = first.getRepository('config').put({ key: 'late', value: 1 });
    const second = await signIn('second');
    expect(second.name).toBe('second');
    expect([first.isCurrent, second.isCurrent]).toEqual([false, true]);
    expect(await stored).toBe('late');
    await eventually(() => expect(first.isOpen()).toBe(false));

    // A straggler still reaches its own database.
    expect(await first.config.get('late')).toEqual({ key: 'late', value: 1 });
    expect(await first.getRepository('config').count()).toBe(1);
    await first.delete();
  });

  it('brings the database of an older version along', async () => {
    await Dexie.delete('older');
    const older = new Dexie('older');
    older.version(9).stores({ variants: 'id', customers: 'id' });
    await older.table('customers').put({ id: 3, name: 'Huda' });
    older.close();

    const database = await signIn('older');
    expect(await database.customers.where('name').equals('Huda').count()).toBe(1);
    expect([...database.backendDB().objectStoreNames]).not.toContain('variants');
  });
});

describe('the tables in the worker', () => {
  const sent = vi.spyOn(Worker.prototype, 'postMessage');
  afterAll(() => sent.mockRestore());
  let database: LocalDatabase;
  const promotions = (inTransaction?: boolean) =>
    database.getRepository<Pick<Promotion, 'id' | 'itemIds'>, number>('promotion', inTransaction);

  beforeEach(async () => {
    database = await signIn('tables');
    await database.promotion.clear();
    await promotions().bulkPut([
      { id: 1, itemIds: [5, 7] },
      { id: 2, itemIds: [7] },
      { id: 3, itemIds: [8] },
    ]);
    sent.mockClear();
  });
  it('take a chain of calls as one message', async () => {
    const found = await promotions().where('itemIds').anyOf([5, 7]).distinct().toArray();
    expect(found.map(({ id }) => id)).toEqual([1, 2]);
    expect(sent).toHaveBeenCalledTimes(1);
    expect(sent.mock.calls[0]?.[0]).toMatchObject({
      tableName: 'promotion',
      operations: [
        { propertyName: 'where', parameters: ['itemIds'] },
        { propertyName: 'anyOf', parameters: [[5, 7]] },
        { propertyName: 'distinct', parameters: [] },
        { propertyName: 'toArray', parameters: [] },
      ],
    });
    expect(await promotions().where('itemIds').equals(8).delete()).toBe(1);
  });

  it('stay on this thread for a function and inside a transaction', async () => {
    const odd = promotions()
      .where('id')
      .above(1)
      .filter(({ id }) => id % 2 === 1);
    expect(await odd.toArray()).toEqual([{ id: 3, itemIds: [8] }]);
    await expect(
      database.transaction('rw', database.promotion, async () => {
        await promotions(true).clear();
        throw new Error('undone');
      }),
    ).rejects.toThrow('undone');
    expect(await database.promotion.count()).toBe(3);
    expect(sent).not.toHaveBeenCalled();
  });

  it('store no page whose predecessor was lost with the worker', async () => {
    const page = (nextToken: string) =>
      new TextEncoder().encode(JSON.stringify({ data: [], nextToken })).buffer;
    const kind = { name: 'products', startedAt: '2020-01-01T00:00:00.000Z' } as const;
    await database.config.clear();
    const first = database.storeAnswer(page('2'), kind);
    expect(await first.nextToken).toBe('2');
    await first.stored;

    const [worker] = sent.mock.contexts as Worker[];
    worker?.dispatchEvent(new ErrorEvent('error'));
    await expect(database.storeAnswer(page('3'), kind, first).stored).rejects.toThrow('lost');
    expect(await database.config.toArray()).toMatchObject([
      { value: expect.stringContaining('"2"') as string },
    ]);
  });

  it('tell of a failure, by its name', async () => {
    await expect(promotions().add({ id: 1, itemIds: [] })).rejects.toMatchObject({ name: 'ConstraintError' });
    await expect(
      database.operateOnSteroids([{ propertyName: 'nothing', parameters: [] }], 'promotion'),
    ).rejects.toThrow();
    expect(await promotions().count()).toBe(3);
  });
});
