import { Service } from '@angular/core';
import { fromEvent, map } from 'rxjs';

/**
 * The till may be open in several tabs, which share what is stored. The one that signs out, or signs in somebody
 * else, clears it; the others only hear of it.
 */
@Service()
export class OtherTabs {
  private readonly channel = new BroadcastChannel('sign-in');

  /** The sign-in of this tab was ended in another one. */
  readonly signInEnded = fromEvent(this.channel, 'message').pipe(map(() => undefined));

  tellSignInEnded(): void {
    this.channel.postMessage('ended');
  }
}
