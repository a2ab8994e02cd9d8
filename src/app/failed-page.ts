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

/** Where the pages appear. One that failed while it opened leaves its pieces there, and goes only with the outlet. */
@Service()
export class PageOutlet {
  private readonly app = inject(ApplicationRef);
  private readonly contexts = inject(ChildrenOutletContexts);
  private readonly exists = signal(true);
  readonly isThere = this.exists.asReadonly();

  /** True until the next page opens. */
  get isEmpty(): boolean {
    return this.contexts.getContext(PRIMARY_OUTLET)?.outlet?.isActivated === false;
  }

  renew(): void {
    this.exists.set(false);
    this.app.tick();
    // Or the new outlet would begin with the page that failed.
    this.contexts.getOrCreateContext(PRIMARY_OUTLET).route = null;
    this.exists.set(true);
    this.app.tick();
  }
}

/** Opens a page anew, where the router takes it for the open one, but its outlet is gone. */
export class PageReuse extends IonicRouteStrategy {
  private readonly outlet = inject(PageOutlet);

  override shouldReuseRoute(future: ActivatedRouteSnapshot, current: ActivatedRouteSnapshot): boolean {
    const isPage = future.routeConfig !== null;
    return super.shouldReuseRoute(future, current) && !(isPage && this.outlet.isEmpty);
  }
}

/** Whoever comes from there has no better page to go to. */
export const isAfterFailedPage = (): boolean =>
  inject(Router).currentNavigation()?.extras.info !== undefined;

/**
 * A tap is never left without an answer, nor a till without a page. Where the code of a page couldn't be fetched,
 * say, the page before stays. One that fails while it opens has taken its place already: then the first page opens,
 * or the settings if that one failed.
 */
export function afterFailedPage({ error, url, target }: NavigationError): RedirectCommand | undefined {
  console.error(error);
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
