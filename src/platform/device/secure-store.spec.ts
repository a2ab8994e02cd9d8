/*
 * Tests the encrypted browser store through its public methods, and reads the raw IndexedDB
 * records with the helpers at the end. Each new `EncryptedStore` caches its own key and
 * connection, so another instance can stand for a restarted app or a second tab. The tests share
 * one database, so its values are cleared before each test.
 */
import { beforeEach, expect, it } from 'vitest';
import { EncryptedStore } from './secure-store';

const secret = 'كلمة السر: correct horse';

// This deletes the values but keeps the encryption key, so a test that needs a missing key must
// delete it itself.
beforeEach(() => new EncryptedStore().clear());

it('secrets are stored in encrypted form, but can still be read after a restart', async () => {
  await new EncryptedStore().set('creds', secret);

  const restarted = new EncryptedStore();
  expect(await restarted.get('creds')).toBe(secret);
  expect(await restarted.get('idToken')).toBeNull();

  const [key, value] = [await storedIn('keys', 'key'), await storedIn('values', 'creds')];
  expect(key).toMatchObject({ extractable: false });
  const { text } = value as { text: ArrayBuffer };
  // The ASCII part of the secret would be readable here if the value were stored as plain UTF-8.
  expect(new TextDecoder().decode(text)).not.toContain('horse');
});

it('`remove` deletes only the given secret, but `clear` deletes all secrets', async () => {
  const store = new EncryptedStore();
  await Promise.all(['user', 'creds', 'idToken'].map((key) => store.set(key, secret)));
  await store.remove('user');
  expect(await Promise.all([store.get('user'), store.get('creds')])).toEqual([null, secret]);
  await store.clear();
  expect(await Promise.all([store.get('creds'), store.get('idToken')])).toEqual([null, null]);
});

it('stores, reads and deletes secrets in the order of the calls, even if the caller doesn’t await each call', async () => {
  const store = new EncryptedStore();
  void store.set('user', secret);
  const read = store.get('user');
  void store.clear();
  expect([await read, await store.get('user')]).toEqual([secret, null]);
});

it('browser tabs that start at the same time share one encryption key, so they can decrypt each other’s data', async () => {
  // With no stored key, the instances compete to create one, and `add` keeps only the first.
  await deleteKey();
  const tabs = [new EncryptedStore(), new EncryptedStore(), new EncryptedStore()];
  await Promise.all(tabs.map((tab, index) => tab.set(`tab${index}`, secret)));
  // Each tab reads its neighbour's value: tab 0 reads `tab1`, and tab 2 wraps round to `tab0`.
  const read = await Promise.all(tabs.map((tab, index) => tab.get(`tab${(index + 1) % tabs.length}`)));
  expect(read).toEqual([secret, secret, secret]);
});

async function storedIn(store: string, key: string): Promise<unknown> {
  return settled((await database()).transaction(store).objectStore(store).get(key));
}

async function deleteKey(): Promise<void> {
  await settled((await database()).transaction('keys', 'readwrite').objectStore('keys').delete('key'));
}

/**
 * Opening without a version doesn't create the object stores, so an `EncryptedStore` must have
 * opened the database before.
 */
function database(): Promise<IDBDatabase> {
  return settled(indexedDB.open('secure-store'));
}

function settled<T>(request: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error ?? new Error('The IndexedDB request failed.'));
  });
}
