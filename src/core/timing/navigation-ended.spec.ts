/*
 * Checks that `navigationEnded` returns however a navigation ends: with success, with an error, or
 * replaced by another one. Waiting only for a `NavigationEnd` event would hang in the last two
 * cases.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { expect, it } from 'vitest';
import { navigationEnded } from './navigation-ended';

@Component({ selector: 'app-page', template: '' })
class Page {}

it.each([
  ['has ended', ['/page']],
  ['has failed', ['/unfetched']],
  ['was replaced by one to the open page', ['/slow', '/']],
])('stops waiting when the navigation %s', async (_, urls) => {
  TestBed.configureTestingModule({
    providers: [
      provideRouter([
        { path: '', pathMatch: 'full', component: Page },
        { path: 'page', component: Page },
        { path: 'slow', loadComponent: () => new Promise<typeof Page>(() => undefined) },
        { path: 'unfetched', loadComponent: () => Promise.reject(new Error('No network.')) },
      ]),
    ],
  });
  const router = TestBed.inject(Router);
  await router.navigateByUrl('/');
  // Not awaited, because the page at "/slow" never loads and the next navigation has to start
  // meanwhile. The `catch` keeps the failed load of "/unfetched" from becoming an unhandled
  // rejection.
  for (const url of urls) void router.navigateByUrl(url).catch(() => undefined);

  await navigationEnded(router);

  expect(router.currentNavigation()).toBeNull();
});
