import { Service } from '@angular/core';
import { fromEvent, map } from 'rxjs';

/**
 * Tells the app's other tabs that the user has signed out, or that a different user has signed in, in this tab. All
 * tabs share the same storage, which this tab has cleared.
 */
@Service()
export class OtherTabs {
  private readonly channel = new BroadcastChannel('sign-in');

  readonly signInEnded = fromEvent(this.channel, 'message').pipe(map(() => undefined));

  tellSignInEnded(): void {
    this.channel.postMessage('ended');
  }
}
