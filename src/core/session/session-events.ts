import { Service } from '@angular/core';
import { Subject } from 'rxjs';

/**
 * Tells everybody who keeps something of the signed-in merchant that the sign-in ends: caches are
 * emptied, syncs stop, late answers are dropped. Whatever is written after this event is cleared.
 */
@Service()
export class SessionEvents {
  readonly signedOut = new Subject<void>();
}
