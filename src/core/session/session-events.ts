import { Service } from '@angular/core';
import { Subject } from 'rxjs';

/** Tells all services that the user has signed out. They then clear their data and stop their syncs. */
@Service()
export class SessionEvents {
  readonly signedOut = new Subject<void>();
}
