import { ApplicationRef, inject, Service, signal } from '@angular/core';
import {
  type ActivatedRouteSnapshot,
  ChildrenOutletContexts,
  type NavigationError,
  PRIMARY_OUTLET,
  RedirectCommand,
  Router,
} from '@angular/router';
import { IonicRouteStrategy } from '@ionic/angular/ionic-route-strategy';
import { MessageService } from '../core/messages/message-service';
import { FirstPageService } from '../sign-in/first-page-service';

/**
 * Replaces the outlet in which the pages appear. If a page fails while it is opening, parts of it can stay on the
 * screen, and this is the only way to remove them.
 */
@Service()
export class PageOutlet {
  private readonly app = inject(ApplicationRef);
  private readonly contexts = inject(ChildrenOutletContexts);
  private readonly exists = signal(true);
  readonly isThere = this.exists.asReadonly();

  /**
   * Whether the router outlet is empty. After an error, the app replaces the outlet, and the new one stays empty until
   * the next page opens.
   */
  get isEmpty(): boolean {
    return this.contexts.getContext(PRIMARY_OUTLET)?.outlet?.isActivated === false;
  }

  renew(): void {
    this.exists.set(false);
    this.app.tick();
    // Clear `route`, because it still contains the page that has failed. Otherwise, the new outlet that the next lines
    // create would open that page again.
    this.contexts.getOrCreateContext(PRIMARY_OUTLET).route = null;
    this.exists.set(true);
    this.app.tick();
  }
}

/**
 * Prevents the router from reusing a page that no longer exists. When a page fails to open, the app may replace the
 * router outlet, which also removes the previous page. The router then has to create the previous page again.
 */
export class PageReuse extends IonicRouteStrategy {
  private readonly outlet = inject(PageOutlet);

  override shouldReuseRoute(future: ActivatedRouteSnapshot, current: ActivatedRouteSnapshot): boolean {
    const isPage = future.routeConfig !== null;
    return super.shouldReuseRoute(future, current) && !(isPage && this.outlet.isEmpty);
  }
}

/**
 * Whether the router is opening a page because another page has failed. If so, the settings page opens even for users
 * without the permission for it, because it may be the only page that still works.
 */
export const isAfterFailedPage = (): boolean => inject(Router).currentNavigation()?.extras.info !== undefined;

/**
 * Shows an error message when a page can't be opened, and chooses the page to show instead: the previous page if it is
 * still open, otherwise the home page. If the home page itself has failed, the settings open.
 */
export function afterFailedPage({ error, url, target }: NavigationError): RedirectCommand | undefined {
  console.error(`The page ${url} could not be opened.`, error);
  void inject(MessageService).failure();
  const [router, outlet] = [inject(Router), inject(PageOutlet)];
  const hasLeftPageBefore = router.routerState.snapshot === target;
  if (!hasLeftPageBefore && !outlet.isEmpty) return undefined;

  outlet.renew();
  const tried = [
    url.split('?')[0],
    ...((router.currentNavigation()?.extras.info as string[] | undefined) ?? []),
  ];
  const page = [inject(FirstPageService).address(), '/settings'].find((other) => !tried.includes(other));
  if (!page) return undefined;
  return new RedirectCommand(router.parseUrl(page), {
    info: [page, ...tried],
    onSameUrlNavigation: 'reload',
    replaceUrl: true,
  });
}
