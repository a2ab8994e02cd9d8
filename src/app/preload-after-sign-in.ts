import { inject, Service } from '@angular/core';
import { type PreloadingStrategy, type Route, Router } from '@angular/router';
import { EMPTY, from, lastValueFrom, type Observable } from 'rxjs';
import { queueFetch, startFetchingAhead } from '../core/timing/fetch-ahead';

/**
 * Loads the code of all other pages and dialogs as soon as a signed-in user has opened the first page. The other pages
 * then open quickly, even without a network.
 */
@Service()
export class PreloadAfterSignIn implements PreloadingStrategy {
  private readonly router = inject(Router);

  preload(_route: Route, load: () => Observable<unknown>): Observable<unknown> {
    if (this.router.url.startsWith('/auth')) return EMPTY;
    startFetchingAhead();
    return from(queueFetch(() => lastValueFrom(load(), { defaultValue: undefined })));
  }
}
