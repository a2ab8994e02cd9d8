import type { Router } from '@angular/router';
import { firstValueFrom } from 'rxjs';

/**
 * Waits until the router has finished opening a page. Until then, `router.url` is still the URL of the previous page.
 * Opening a page can succeed, fail or be cancelled, and the router emits a different event for each outcome. So this
 * function doesn't wait for one particular event, but checks after every event whether the router has finished.
 */
export async function navigationEnded(router: Router): Promise<void> {
  while (router.currentNavigation()) await firstValueFrom(router.events);
}
