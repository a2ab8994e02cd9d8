import { inject, Service } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { MessageService } from '../messages/message-service';
import { signInPage } from '../session/sign-in-page';
import { StorageService } from '../storage/storage-service';
import { injectText } from '../text/inject-text';

const MESSAGE_MS = 5_000;

/** Opens the sign-in page when the user has to enter the password again. */
@Service()
export class SignInAgain {
  private readonly navigation = inject(NavController);
  private readonly storage = inject(StorageService);
  private readonly messages = inject(MessageService);
  private readonly text = injectText();
  private opening: Promise<boolean> | undefined;

  /**
   * Opens the sign-in page and closes all other pages, because a different user may sign in next. If several requests
   * fail together, each of them calls this method. Only the first call navigates, because a second navigation would
   * cancel the first.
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
