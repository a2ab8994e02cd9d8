import { inject, Service } from '@angular/core';
import type { AlertButton } from '@ionic/angular';
import { AlertController } from '@ionic/angular/alert-controller';
import { addIcons } from 'ionicons';
import { closeOutline } from 'ionicons/icons';
import { Subject } from 'rxjs';
import { injectText } from '../text/inject-text';

// Icons inside markup are found by name.
addIcons({ closeOutline });

export interface AlertContent {
  readonly header?: string;
  readonly subHeader?: string;
  /** Markup: texts from outside pass through `htmlEntities` first. */
  readonly message?: string;
  readonly buttons: AlertButton[];
  readonly cssClass?: 'velmo-alert-type-1' | 'velmo-alert-type-2';
  /** Adds a close icon to the message. */
  readonly closeIcon?: string;
  /** Adds a close icon that also signs the user out. */
  readonly closeMode?: 'logoutOnCancel';
  readonly backdropDismiss?: boolean;
}

@Service()
export class AlertService {
  private readonly alerts = inject(AlertController);
  private readonly text = injectText();

  /** The user closed an alert that ends the sign-in. */
  readonly logoutRequested = new Subject<void>();

  async showAlert(content: AlertContent): Promise<void> {
    await this.present(content);
  }

  /** The role of the button that closed it, if that has one. */
  async ask(content: AlertContent): Promise<string | undefined> {
    const alert = await this.present(content);
    const { role } = await alert.onWillDismiss();
    return role;
  }

  private async present(content: AlertContent): Promise<HTMLIonAlertElement> {
    const { closeIcon, closeMode, message = '', backdropDismiss = false, ...texts } = content;
    const closeControls =
      (closeIcon ? iconButton('close-alert', closeIcon) : '') +
      (closeMode === 'logoutOnCancel' ? iconButton('close-and-logout', 'close-outline') : '');
    const alert = await this.alerts.create({
      ...texts,
      message: message + closeControls,
      backdropDismiss,
      mode: 'md',
    });
    await alert.present();

    const onClose = (id: string, close: () => void) => {
      const button = alert.querySelector(`#${id}`);
      // The alert takes all but a few attributes out of its markup.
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
