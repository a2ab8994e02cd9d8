import { inject, Service } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { MessageService } from '../messages/message-service';
import { signInPage } from '../session/sign-in-page';
import { StorageService } from '../storage/storage-service';
import { injectText } from '../text/inject-text';

const MESSAGE_MS = 5_000;

/** Leads a user whose sign-in has ended to the page for a new one. */
@Service()
export class SignInAgain {
  private readonly navigation = inject(NavController);
  private readonly storage = inject(StorageService);
  private readonly messages = inject(MessageService);
  private readonly text = injectText();
  private opening: Promise<boolean> | undefined;

  /**
   * No page of this user stays open below: somebody else may sign in. All requests of a page are refused
   * together; the second call joins the first, whose navigation it would cancel.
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
