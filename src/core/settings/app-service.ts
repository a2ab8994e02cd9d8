import { HttpClient } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import type { Observable } from 'rxjs';
import { inBackground } from '../http/back-end-request';

export interface SubscribedApp {
  /**
   * The name of an add-on or online shop, such as "expenses". `AppName` lists the names that this app knows. Ignore the
   * case when comparing names, because the back end may capitalise them differently.
   */
  readonly name: string;
}

/** Loads the list of add-ons and online shops that the merchant has subscribed to. */
@Service()
export class AppService {
  private readonly http = inject(HttpClient);

  getSubscribedApps(): Observable<SubscribedApp[]> {
    return this.http.get<SubscribedApp[]>('/api/subscribed-apps', { context: inBackground() });
  }
}
