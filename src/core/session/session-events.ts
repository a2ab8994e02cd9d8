import { Service } from '@angular/core';
import { Subject } from 'rxjs';

/**
 * Tells all services that the user has signed out. The services then clear their caches, stop their syncs, and ignore
 * the responses to this user's requests. The app deletes the stored data after this event.
 */
@Service()
export class SessionEvents {
  readonly signedOut = new Subject<void>();
}
