import { HttpClient } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import type { Observable } from 'rxjs';
import { inBackground } from '../http/back-end-request';

export interface SubscribedApp {
  /**
   * The name of an add-on, such as "expenses", or of an online-shop platform on which the merchant sells. `AppName`
   * lists the names that this app knows. Ignore the case when comparing names, because the back end may capitalise them
   * differently.
   */
  readonly name: string;
}

/**
 * Loads the list of add-ons that the merchant has subscribed to. The list includes the online-shop platforms on which
 * the merchant sells.
 */
@Service()
export class AppService {
  private readonly http = inject(HttpClient);

  getSubscribedApps(): Observable<SubscribedApp[]> {
    return this.http.get<SubscribedApp[]>('/api/subscribed-apps', { context: inBackground() });
  }
}
