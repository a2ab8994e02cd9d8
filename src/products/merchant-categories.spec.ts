/*
 * Checks the life of the cached categories with a simulated back end: one request fills the cache,
 * later calls are answered from it, and signing out empties it.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { SessionEvents } from '../core/session/session-events';
import { MerchantCategories } from './merchant-categories';

it('loads the categories from the back end only once for each sign-in', () => {
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
  const categories = TestBed.inject(MerchantCategories);
  const server = TestBed.inject(HttpTestingController);
  const told: unknown[] = [];
  const ask = () =>
    categories.get().subscribe({
      next: (list) => told.push(...list.map(({ label }) => label)),
      complete: () => told.push('complete'),
    });
  ask();
  server.expectOne('/api/categories').flush([{ id: 1, name: 'Tea' }]);
  // No request is expected here. The cached list arrives at once and the observable completes,
  // just as after a real request.
  ask();
  expect(told).toEqual(['Tea', 'complete', 'Tea', 'complete']);

  TestBed.inject(SessionEvents).signedOut.next();
  ask();
  const late = server.expectOne('/api/categories');
  // Signing out while the request is still open must cancel it. Otherwise a late answer would fill
  // the cache with the previous user's categories.
  TestBed.inject(SessionEvents).signedOut.next();
  expect(late.cancelled).toBe(true);
  expect(categories.areFetched).toBe(false);
});
