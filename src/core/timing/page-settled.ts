import { NavigationEnd, type Router } from '@angular/router';
import { filter, firstValueFrom } from 'rxjs';

/** Settles once no page is being changed: on the way from the sign-in page the merchant isn’t settled yet. */
export async function pageSettled(router: Router): Promise<void> {
  if (!router.currentNavigation()) return;
  await firstValueFrom(router.events.pipe(filter((event) => event instanceof NavigationEnd)));
}
