import { Service } from '@angular/core';
import { fromEvent, map } from 'rxjs';

/**
 * Tells the other tabs when the sign-in ends in this one. All tabs of the app share the same storage, and this tab has
 * cleared it because the user has signed out, or because a different user has signed in.
 */
@Service()
export class OtherTabs {
  private readonly channel = new BroadcastChannel('sign-in');

  /** Emits when the sign-in has ended in another tab. */
  readonly signInEnded = fromEvent(this.channel, 'message').pipe(map(() => undefined));

  tellSignInEnded(): void {
    this.channel.postMessage('ended');
  }
}
