import type { Router } from '@angular/router';
import { firstValueFrom } from 'rxjs';

/**
 * Waits until no page is being opened any more. Until then, `router.url` is still the URL of the previous page. The
 * navigation may also fail or be cancelled, so this function doesn't wait for a certain event.
 */
export async function navigationEnded(router: Router): Promise<void> {
  while (router.currentNavigation()) await firstValueFrom(router.events);
}
