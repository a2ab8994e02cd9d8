import { Service } from '@angular/core';
import { fromEvent, map } from 'rxjs';

/**
 * Tells the app's other tabs when the user signs out in this tab, or when a different user signs in. The other tabs
 * then reload the app, because this tab has cleared the storage that all tabs share.
 */
@Service()
export class OtherTabs {
  private readonly channel = new BroadcastChannel('sign-in');

  readonly signInEnded = fromEvent(this.channel, 'message').pipe(map(() => undefined));

  tellSignInEnded(): void {
    this.channel.postMessage('ended');
  }
}
