import { HttpClient } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import type { Observable } from 'rxjs';
import { inBackground } from '../http/back-end-request';

export interface SubscribedApp {
  /** One of `AppName`, in upper or lower case. */
  readonly name: string;
}

/** Loads the merchant's subscribed apps and sales channels. */
@Service()
export class AppService {
  private readonly http = inject(HttpClient);

  getSubscribedApps(): Observable<SubscribedApp[]> {
    return this.http.get<SubscribedApp[]>('/api/subscribed-apps', { context: inBackground() });
  }
}
