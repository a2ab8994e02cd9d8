import { Service } from '@angular/core';
import { fromEvent, map } from 'rxjs';

/**
 * Tells the app's other tabs that the user has signed out. They then reload the app, because all tabs share one
 * storage.
 */
@Service()
export class OtherTabs {
  private readonly channel = new BroadcastChannel('sign-in');

  readonly signInEnded = fromEvent(this.channel, 'message').pipe(map(() => undefined));

  tellSignInEnded(): void {
    this.channel.postMessage('ended');
  }
}
