/*
 * Fills the real `localStorage` twice: once when deleting dispensable copies makes enough room,
 * and once when it doesn't.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, expect, it } from 'vitest';
import { expectInConsole } from '../console.testing';
import { LocalKey } from './storage-keys';
import { StorageService } from './storage-service';

afterEach(() => localStorage.clear());

it('if the storage is full, deletes copies of back-end data to make room for the cart', () => {
  expectInConsole('set selectedCustomer:');
  localStorage.clear();
  const storage = TestBed.inject(StorageService);
  let overflows = 0;
  storage.overflowed.subscribe(() => overflows++);
  // Each text fits alone, but together they have 5.5 million characters, which is more than the
  // storage holds.
  const [large, small] = ['x'.repeat(3_000_000), 'y'.repeat(2_500_000)];

  storage.setItem(LocalKey.receiptPictures, large);
  storage.setItem(LocalKey.cartData, small);
  expect([storage.getItem(LocalKey.cartData), overflows]).toEqual([small, 0]);

  // The cart isn't dispensable, so the retry fails too. Nothing is stored, and `overflowed` emits
  // once.
  storage.setItem(LocalKey.selectedCustomer, large);
  expect([storage.getItem(LocalKey.selectedCustomer), overflows]).toEqual([null, 1]);
});
