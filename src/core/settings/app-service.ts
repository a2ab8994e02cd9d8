import { HttpClient } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import type { Observable } from 'rxjs';
import { inBackground } from '../http/back-end-request';

export interface SubscribedApp {
  /**
   * One of the names in `AppName`. The back end may capitalise the name differently, so ignore the case when comparing
   * names.
   */
  readonly name: string;
}

/** Loads the apps and sales channels that the merchant has subscribed to. */
@Service()
export class AppService {
  private readonly http = inject(HttpClient);

  getSubscribedApps(): Observable<SubscribedApp[]> {
    return this.http.get<SubscribedApp[]>('/api/subscribed-apps', { context: inBackground() });
  }
}
