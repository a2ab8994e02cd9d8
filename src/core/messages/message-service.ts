import { inject, Service } from '@angular/core';
import type { ToastButton } from '@ionic/angular';
import { ToastController } from '@ionic/angular/toast-controller';
import { checkmarkCircle, close } from '../first-icons';
import { SessionEvents } from '../session/session-events';
import { htmlEntities } from '../text/html-entities';
import { injectText } from '../text/inject-text';
import { htmlMessage } from './html-message';
import { placeMessage } from './place-message';

const DEFAULT_MS = 2_000;
const ERROR_LIST_MS = 20_000;
/** How long a message stays open if it shows the customer's change. The cashier needs this time to count the money. */
const MONEY_MS = 10_000;

/** Shows short messages, which the user can close with a tap. Callers pass texts that are already translated. */
@Service()
export class MessageService {
  private readonly toasts = inject(ToastController);
  private readonly session = inject(SessionEvents);
  private readonly text = injectText();

  private normalToast: HTMLIonToastElement | undefined;

  async success(message: string, duration?: number, dark = false): Promise<void> {
    await this.toast('toast-success', message, duration, {
      cssClass: 'text-center',
      color: dark ? 'dark' : 'primary',
    });
  }

  /**
   * Tells the cashier that the sale has been saved. `due` lists the amounts that the cashier still has to give to the
   * customer, such as the change. The message shows them in large letters.
   */
  async sold(
    message: string,
    due: readonly string[],
    duration = due.length > 0 ? MONEY_MS : DEFAULT_MS,
  ): Promise<void> {
    const toast = await this.toast('toast-success', message, duration, {
      cssClass: ['text-center', 'sold'],
      color: 'dark',
      header: due.join('\n') || undefined,
    });
    this.closeAtSignOut(toast);
  }

  async returned(message: string, duration?: number): Promise<void> {
    await this.toast('return-toast', message, duration, {});
  }

  async warning(message: string, duration?: number): Promise<void> {
    await this.toast('warning-toast', message, duration, { cssClass: 'text-center', color: 'warning' });
  }

  async error(message: string, duration?: number): Promise<void> {
    await this.toast('error-toast', message, duration, { cssClass: 'text-center', color: 'danger' });
  }

  /** Shows the message "Something went wrong". Use it for errors that have no message of their own. */
  failure(): Promise<void> {
    return this.error(this.text('Something Went Wrong'));
  }

  /** Tells the user that an action doesn't work without a network. */
  offline(duration?: number): Promise<void> {
    return this.warning(this.text('unable_to_use'), duration);
  }

  /**
   * Shows several texts as paragraphs of one message. The message closes after 20 seconds or the given duration, unless
   * the user closes it earlier. Call the returned function to close the message from code.
   */
  async errorList(lines: readonly string[], duration?: number): Promise<() => void> {
    const toast: HTMLIonToastElement = await this.toasts.create({
      ...htmlMessage,
      id: 'error-toast',
      // `<bdi>` is for English texts from the back end. Without it, their full stop would be on the wrong side in an
      // Arabic message.
      message: lines.map((line) => `<p><bdi>${withWholeNumbers(htmlEntities(line))}</bdi></p>`).join(''),
      duration: duration || ERROR_LIST_MS,
      cssClass: 'text-center',
      color: 'danger',
      buttons: [this.closeButton(() => void toast.dismiss())],
    });
    this.closeAtSignOut(toast);
    await present(toast);
    return () => void toast.dismiss();
  }

  /**
   * Closes the topmost message and shows the given message instead. `withClose` adds a check mark and a close button to
   * the message. If `closeOnly` is set together with `withClose`, the message has only the close button. `closeOnly`
   * alone has no effect.
   */
  async normal(message: string, withClose = false, duration?: number, closeOnly = false): Promise<void> {
    await (await this.toasts.getTop())?.dismiss();
    const buttons: ToastButton[] = [];
    if (withClose) {
      if (!closeOnly) buttons.push({ side: 'start', icon: checkmarkCircle, handler: () => false });
      buttons.push(this.closeButton(() => void this.dismissNormal()));
    }
    this.normalToast = await this.toast('normal-toast', message, duration, {
      cssClass: 'toastBottom',
      animated: false,
      buttons,
    });
    this.closeAtSignOut(this.normalToast);
  }

  /** Closes success messages, such as the one that says how much change to give the customer after a sale. */
  async dismissSuccessMessages(): Promise<void> {
    await dismissAll('#toast-success, #return-toast, #normal-toast');
  }

  async dismissErrors(): Promise<void> {
    await dismissAll('#error-toast');
  }

  async dismissNormal(): Promise<void> {
    await this.normalToast?.dismiss();
    this.normalToast = undefined;
  }

  private async toast(
    id: string,
    message: string,
    duration: number | undefined,
    options: Parameters<ToastController['create']>[0],
  ): Promise<HTMLIonToastElement> {
    const toast = await this.toasts.create({
      ...htmlMessage,
      id,
      message: withWholeNumbers(htmlEntities(message)),
      duration: duration || DEFAULT_MS,
      animated: true,
      ...options,
    });
    await present(toast);
    return toast;
  }

  /** Closes the message at sign-out, because it may contain details of a sale that the next user shouldn't see. */
  private closeAtSignOut(toast: HTMLIonToastElement): void {
    const watch = this.session.signedOut.subscribe(() => void toast.dismiss());
    void toast.onDidDismiss().then(() => watch.unsubscribe());
  }

  private closeButton(handler: () => void): ToastButton {
    const label = this.text('Close');
    return {
      side: 'end',
      icon: close,
      htmlAttributes: { 'aria-label': label },
      handler,
    };
  }
}

/**
 * Keeps invoice numbers such as S20270102-153 on one line. After a line break within such a number, the hyphen would be
 * on the wrong side in an Arabic text. The message is in a shadow root, where the app's CSS has no effect, so this
 * function adds `<nobr>` instead.
 */
function withWholeNumbers(html: string): string {
  return html.replaceAll(/\w+(?:-\w+)+/g, '<nobr>$&</nobr>');
}

async function dismissAll(selector: string): Promise<void> {
  const open = document.querySelectorAll<HTMLIonToastElement>(selector);
  await Promise.all(Array.from(open, (toast) => toast.dismiss()));
}

function present(toast: HTMLIonToastElement): Promise<void> {
  placeMessage(toast);
  toast.addEventListener('click', () => void toast.dismiss());
  return toast.present();
}
