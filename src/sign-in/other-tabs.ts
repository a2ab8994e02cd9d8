import { Service } from '@angular/core';
import { fromEvent, map } from 'rxjs';

/**
 * Tells the app's other tabs that the sign-in has ended in this tab. All tabs share the same storage, and this tab has
 * cleared it because the user has signed out or a different user has signed in.
 */
@Service()
export class OtherTabs {
  private readonly channel = new BroadcastChannel('sign-in');

  readonly signInEnded = fromEvent(this.channel, 'message').pipe(map(() => undefined));

  tellSignInEnded(): void {
    this.channel.postMessage('ended');
  }
}
