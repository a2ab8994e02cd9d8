import { inject, Service } from '@angular/core';
import { type PreloadingStrategy, type Route, Router } from '@angular/router';
import { EMPTY, from, lastValueFrom, type Observable } from 'rxjs';
import { fetchInTurn, fetchWhatWaits } from '../core/timing/fetch-ahead';

/** Fetches the other pages and the dialogs once a user's first one is open: then they open at once, network or not. */
@Service()
export class PreloadAfterSignIn implements PreloadingStrategy {
  private readonly router = inject(Router);

  preload(_route: Route, load: () => Observable<unknown>): Observable<unknown> {
    if (this.router.url.startsWith('/auth')) return EMPTY;
    fetchWhatWaits();
    return from(fetchInTurn(() => lastValueFrom(load(), { defaultValue: undefined })));
  }
}
