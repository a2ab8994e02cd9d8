/*
 * Opens small pages through the real router and Ionic outlet, lets chosen ones fail, and checks
 * which page the user ends up on. `afterFailedPage`, `PageReuse` and `PageOutlet` are the real
 * ones; the home address and the error message are stubbed. A page fails if its name is in
 * `broken`, which each test fills before it navigates.
 */
import { Component, inject, type Type } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import {
  provideRouter,
  RouteReuseStrategy,
  Router,
  withNavigationErrorHandler,
  withRouterConfig,
} from '@angular/router';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { provideIonicAngular } from '@ionic/angular/provide';
import { beforeEach, expect, it, vi } from 'vitest';
import { expectInConsole } from '../core/console.testing';
import { MessageService } from '../core/messages/message-service';
import { eventually } from '../core/timing/eventually.testing';
import { FirstPageService } from '../sign-in/first-page-service';
import { afterFailedPage, PageOutlet, PageReuse } from './failed-page';

let broken: string[];
function work(page: string): string {
  if (broken.includes(page)) throw new Error(`${page} is broken.`);
  return page;
}

@Component({ selector: 'app-first', template: '<p>{{ name }}</p>' })
class FirstPage {
  /**
   * Throws while the component is being constructed. The sell and settings pages throw later, when
   * their templates call `name()`, so both moments of failure are covered.
   */
  readonly name = work('first');
}
@Component({ selector: 'app-sell', template: '<p>{{ name() }}</p>' })
class SellPage {
  readonly name = () => work('sell');
}
@Component({ selector: 'app-settings', template: '<p>{{ name() }}</p>' })
class SettingsPage {
  readonly name = () => work('settings');
}
@Component({ selector: 'app-other', template: '<p>other</p>' })
class OtherPage {}
@Component({
  selector: 'app-root',
  template: '@if (hasOutlet()) {<ion-router-outlet />}',
  imports: [IonRouterOutlet],
})
class Root {
  /**
   * `PageOutlet.renew` turns this off and on again, which destroys the old outlet and creates a
   * new one.
   */
  readonly hasOutlet = inject(PageOutlet).isThere;
}

const failure = vi.fn();
let root: ComponentFixture<Root>;

beforeEach(() => {
  // The tests share this mock and count its calls.
  failure.mockReset();
  const page = (path: string, type: Type<unknown>) => ({ path, loadComponent: () => Promise.resolve(type) });
  TestBed.configureTestingModule({
    providers: [
      provideRouter(
        [
          page('first', FirstPage),
          page('sell', SellPage),
          page('settings', SettingsPage),
          page('other', OtherPage),
          { path: 'unfetched', loadComponent: () => Promise.reject(new Error('No network.')) },
        ],
        withNavigationErrorHandler(afterFailedPage),
        withRouterConfig({ resolveNavigationPromiseOnError: true, canceledNavigationResolution: 'computed' }),
      ),
      { provide: RouteReuseStrategy, useClass: PageReuse },
      provideIonicAngular({ animated: false }),
      { provide: FirstPageService, useValue: { address: () => '/first' } },
      { provide: MessageService, useValue: { failure } },
    ],
  });
  root = TestBed.createComponent(Root);
  root.detectChanges();
});

// An unfetched page fails before it is built, so in the first row the open page stays. A page that
// breaks while it is being built costs the previous page, too: after settings and sell, the home
// page opens, not the settings. If the home page itself broke, the settings open.
it.each([
  { way: ['/first', '/unfetched'], failing: [], shown: 'first' },
  { way: ['/unfetched'], failing: [], shown: 'first' },
  { way: ['/settings', '/sell'], failing: ['sell'], shown: 'first' },
  { way: ['/first', '/sell'], failing: ['sell'], shown: 'first' },
  { way: ['/sell', '/first'], failing: ['first'], shown: 'settings' },
  { way: ['/first'], failing: ['first'], shown: 'settings' },
  { way: ['/settings'], failing: ['settings'], shown: 'first' },
])(
  'if the user opens $way in this order and the last page fails, the $shown page opens instead',
  async ({ way, failing, shown }) => {
    const reason = failing[0] ? `${failing[0]} is broken.` : 'No network.';
    expectInConsole(`The page /${failing[0] ?? 'unfetched'} could not be opened. Error: ${reason}`);
    broken = failing;
    const router = TestBed.inject(Router);
    // With `resolveNavigationPromiseOnError`, a failed navigation resolves instead of rejecting,
    // so the loop needs no `try`.
    for (const address of way) await router.navigateByUrl(address);
    // The whole text must match, so leftovers of the failed page would fail the test, too.
    await eventually(() => expect((root.nativeElement as HTMLElement).textContent).toBe(shown));
    expect(router.url).toBe(`/${shown}`);
    expect(failure).toHaveBeenCalledOnce();
    expect(await router.navigateByUrl('/other')).toBe(true);
  },
);

// `/sell` fails and is replaced by `/first`. When that fails, `info` already lists `/first` and
// `/sell`, so `/settings` comes next. After its failure no page is left, and the navigation ends
// with `false` after three messages.
it('if neither the requested page nor its fallback pages can be opened, the app tries each one only once', async () => {
  broken = ['first', 'sell', 'settings'];
  expectInConsole(
    ...broken.map((page) => `The page /${page} could not be opened. Error: ${page} is broken.`),
  );
  expect(await TestBed.inject(Router).navigateByUrl('/sell')).toBe(false);
  expect(failure).toHaveBeenCalledTimes(3);
});
