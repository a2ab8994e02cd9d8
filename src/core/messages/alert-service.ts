import { inject, Service } from '@angular/core';
import type { AlertButton } from '@ionic/angular';
import { AlertController } from '@ionic/angular/alert-controller';
import { addIcons } from 'ionicons';
import { Subject } from 'rxjs';
import { closeOutline } from '../first-icons';
import { htmlEntities } from '../text/html-entities';
import { injectText } from '../text/inject-text';
import { htmlMessage } from './html-message';

// The close button in an alert's HTML refers to this icon by its name, so the name has to be registered.
addIcons({ closeOutline });

export interface AlertContent {
  readonly header?: string;
  readonly subHeader?: string;
  readonly message?: string;
  readonly buttons: AlertButton[];
  readonly cssClass?: 'velmo-alert-type-1' | 'velmo-alert-type-2';
  /** Adds a close button with this icon to the alert. The value is the icon's name. */
  readonly closeIcon?: string;
  /**
   * Adds a close button that also signs the user out. Don't set `closeIcon` as well, because the alert would then have
   * two close buttons.
   * @deprecated This app doesn't use it. Kept for other apps that share this code.
   */
  readonly closeMode?: 'logoutOnCancel';
  readonly backdropDismiss?: boolean;
}

@Service()
export class AlertService {
  private readonly alerts = inject(AlertController);
  private readonly text = injectText();

  /**
   * Emits when the user taps the close button of an alert with `closeMode: 'logoutOnCancel'`. The app listens to this
   * event and signs the user out.
   */
  readonly logoutRequested = new Subject<void>();

  async showAlert(content: AlertContent): Promise<void> {
    await this.present(content);
  }

  /** Shows the alert and returns the role of the button that closed it, or `undefined` if the button has no role. */
  async ask(content: AlertContent): Promise<string | undefined> {
    const alert = await this.present(content);
    const { role } = await alert.onWillDismiss();
    return role;
  }

  private async present(content: AlertContent): Promise<HTMLIonAlertElement> {
    // eslint-disable-next-line @typescript-eslint/no-deprecated -- The option still has to work for other projects.
    const { closeIcon, closeMode, message = '', backdropDismiss = false, ...texts } = content;
    const closeControls =
      (closeIcon ? iconButton('close-alert', closeIcon) : '') +
      (closeMode === 'logoutOnCancel' ? iconButton('close-and-logout', 'close-outline') : '');
    const alert = await this.alerts.create({
      ...htmlMessage,
      ...texts,
      message: htmlEntities(message) + closeControls,
      backdropDismiss,
      mode: 'md',
    });
    await alert.present();

    const onClose = (id: string, close: () => void) => {
      const button = alert.querySelector(`#${id}`);
      // Set the label in code. If it were part of the message's HTML, the alert would remove it, as it does with most
      // attributes.
      button?.setAttribute('aria-label', this.text('Close'));
      button?.addEventListener('click', close);
    };
    onClose('close-alert', () => void this.alerts.dismiss());
    onClose('close-and-logout', () => {
      void this.alerts.dismiss();
      this.logoutRequested.next();
    });
    return alert;
  }
}

function iconButton(id: string, icon: string): string {
  return `<button id="${id}"><ion-icon name="${icon}"></ion-icon></button>`;
}
