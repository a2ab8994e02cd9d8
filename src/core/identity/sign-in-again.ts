import { inject, Service } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { MessageService } from '../messages/message-service';
import { signInPage } from '../session/sign-in-page';
import { StorageService } from '../storage/storage-service';
import { injectText } from '../text/inject-text';

const MESSAGE_MS = 5_000;

/** Sends a user whose sign-in has ended to the page for signing in. */
@Service()
export class SignInAgain {
  private readonly navigation = inject(NavController);
  private readonly storage = inject(StorageService);
  private readonly messages = inject(MessageService);
  private readonly text = injectText();
  private opening: Promise<boolean> | undefined;

  /**
   * Opens the sign-in page and closes all others, because a different user may sign in next. Several requests of a page
   * often fail together. Later calls join the first one, because a second navigation would cancel it.
   */
  open(): Promise<boolean> {
    return (this.opening ??= this.leave().finally(() => (this.opening = undefined)));
  }

  private async leave(): Promise<boolean> {
    const isOpen = await this.navigation.navigateRoot(signInPage(this.storage), { replaceUrl: true });
    void this.messages.warning(this.text('Your session has ended. Please log in again.'), MESSAGE_MS);
    return isOpen;
  }
}
