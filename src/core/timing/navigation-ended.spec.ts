import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { expect, it } from 'vitest';
import { navigationEnded } from './navigation-ended';

@Component({ selector: 'app-page', template: '' })
class Page {}

it.each(['/page', '/unfetched'])(
  'stops waiting when the navigation to %s has ended or failed',
  async (url) => {
    const fail = () => Promise.reject(new Error('No network.'));
    TestBed.configureTestingModule({
      providers: [
        provideRouter([
          { path: 'page', component: Page },
          { path: 'unfetched', loadComponent: fail },
        ]),
      ],
    });
    const router = TestBed.inject(Router);
    const navigation = router.navigateByUrl(url).catch(() => undefined);

    await expect(navigationEnded(router)).resolves.toBeUndefined();

    await navigation;
  },
);
