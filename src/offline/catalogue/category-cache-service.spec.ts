/*
 * Checks when category tiles reach the device and when they don't, by writing through the cache
 * service and reading back through the store service. Each test gets its own signed-in device,
 * which is closed afterwards.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { LayoutCategory } from '../../registers/register-types';
import { TestDevice } from '../device.testing';
import { CategoryCacheService } from './category-cache-service';
import { CategoryStoreService } from './category-store-service';

let device: TestDevice;

beforeEach(async () => {
  device = await TestDevice.open();
  await device.signIn('manager@example.com');
});
afterEach(() => device.close());

const tile = (id: number): LayoutCategory => ({ id, name: `Tile ${id}`, seq: id, LayoutProducts: [] });

it('the product categories of the sale screen stay stored on the device when the network is lost', async () => {
  const cache = TestBed.inject(CategoryCacheService);
  const stored = (layoutId = 7) => TestBed.inject(CategoryStoreService).getLayoutCategories(layoutId);
  cache.setCategoryData([tile(1), tile(2)], 6);
  cache.setCategoryData([tile(2), tile(3)], 7);
  // setCategoryData returns before the write is done, so the test polls until the second list
  // shows up.
  await device.until(async () => expect(await stored()).toEqual([tile(2), tile(3)]));
  // The tiles of layout 6 were replaced in the same table, so asking for them finds another
  // layout's ID.
  expect(await stored(6)).toBeUndefined();

  const online = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  // The connection is checked before setCategoryData returns, so the stub can be removed right
  // after the call. Had the empty list been written, the two tiles would be gone.
  cache.setCategoryData([], 7);
  online.mockRestore();
  expect(await stored()).toHaveLength(2);
});
