/*
 * Runs the customer sync and search against a test device with a local database for each signed-in
 * merchant. The sync tests start a background sync and then poll the stored marker or another
 * visible effect, because starting a sync returns nothing to wait for. The search test skips the
 * sync and puts its customers straight into the database.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { LocalDatabase } from '../database/local-database';
import { TestDevice } from '../device.testing';
import { CustomerCacheService } from './customer-cache-service';

let device: TestDevice;
let database: LocalDatabase;
let cache: CustomerCacheService;

beforeEach(async () => {
  device = await TestDevice.open();
  database = await device.signIn('manager@example.com');
  cache = TestBed.inject(CustomerCacheService);
});
afterEach(() => device.close());

/**
 * `undefined` until a complete download has been stored. The default is the first merchant's
 * database, even after another merchant signs in.
 */
const marker = async (of = database) => (await of.config.get('customerLastTime'))?.value;

async function sync(of = database): Promise<void> {
  // Wait until no sync is running, because a new sync doesn't start while another one is running.
  await device.until(async () => expect((await navigator.locks.query()).held).toEqual([]));
  // Read this before starting the sync. Otherwise a fast sync could change the marker first, and
  // the wait below would never end.
  const before = await marker(of);
  cache.fetchCustomersOnInterval();
  await device.until(async () => expect(await marker(of)).not.toBe(before));
}

it('loads all customers in the first sync, and after that only the changes', async () => {
  await device.callDevSwitch('customers', { count: 1500 });
  // An earlier, interrupted sync may have stored a customer who was then deleted in the back end. The first complete
  // sync has to remove this customer from the device.
  await database.customers.put({ id: 999_999 });
  await sync();
  expect(await database.customers.count()).toBe(1500);

  const first = await database.customers.toCollection().first();
  await device.callDevSwitch('customers', { change: 5, delete: 2 });
  await sync();
  expect(await database.customers.count()).toBe(1498);
  expect(await database.customers.get(first?.id ?? 0)).not.toEqual(first);
  // The second sync found a marker, so it asked for changes and didn't download the file again.
  expect(device.requests.filter((path) => path.startsWith('/files'))).toHaveLength(1);
});

it('stores no customers if the download fails, or if another merchant signs in during the download', async () => {
  const warning = vi.spyOn(console, 'warn').mockReturnValue();
  device.beforeRequest = (path) => {
    if (path.startsWith('/files')) throw new Error('The network is gone.');
  };
  // `sync()` can't be used here, because a failed download leaves the marker unchanged.
  cache.fetchCustomersOnInterval();
  await device.until(() => expect(warning).toHaveBeenCalled());
  warning.mockRestore();

  let south: LocalDatabase | undefined;
  device.beforeRequest = async (path) => {
    // `??=` keeps the second merchant's own download from signing in again.
    if (path.startsWith('/files')) south ??= await device.signIn('owner@south.example.com');
  };
  cache.fetchCustomersOnInterval();
  await device.until(() => expect(south).toBeDefined());
  // This first waits until the interrupted sync has released its lock, so the check below can't
  // run too early.
  await sync(south);
  expect([await marker(), await database.customers.count()]).toEqual([undefined, 0]);
});

it('finds up to ten customers by name, code or phone number, sorted by ID', async () => {
  // These get the IDs 100 to 2199. All of them match the last query, which returns only the lowest
  // ten.
  const others = Array.from({ length: 2100 }, (_, index) => ({ id: index + 100, name: `عميل ${index}` }));
  await cache.pushToOfflineCustomers([
    { id: 5000, name: 'Salem', mobileNumber: '+966501234567' },
    { id: 1, code: 'cal-9' },
    { id: 2, name: 'أسامة مصطفى' },
    ...others,
  ]);
  const found = async (query: string) => (await cache.searchCustomers(query)).result?.map(({ id }) => id);
  // Start all searches at the same time, as happens when a cashier types quickly.
  const queries = ['AL', '0123', '٠٥٠١٢٣٤٥٦٧', '501234567', 'اسامه مصطفي', 'عميل'];
  expect(await Promise.all(queries.map(found))).toEqual([
    [1, 5000],
    [5000],
    [5000],
    [5000],
    [2],
    [100, 101, 102, 103, 104, 105, 106, 107, 108, 109],
  ]);
});
