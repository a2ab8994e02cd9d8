import { NavigationEnd, NavigationError, type Router } from '@angular/router';
import { filter, firstValueFrom } from 'rxjs';

/**
 * Waits until the current navigation has ended or failed, if there is one. Until then, `router.url` is still the URL of
 * the previous page.
 */
export async function navigationEnded(router: Router): Promise<void> {
  if (!router.currentNavigation()) return;
  await firstValueFrom(
    router.events.pipe(filter((event) => event instanceof NavigationEnd || event instanceof NavigationError)),
  );
}
