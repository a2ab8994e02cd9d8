import { inject, Service } from '@angular/core';
import type { AlertButton } from '@ionic/angular';
import { AlertController } from '@ionic/angular/alert-controller';
import { addIcons } from 'ionicons';
import { closeOutline } from 'ionicons/icons';
import { Subject } from 'rxjs';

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

  /** The user closed an alert that ends the sign-in. */
  readonly logoutRequested = new Subject<void>();

  async showAlert(content: AlertContent): Promise<void> {
    const { closeIcon, closeMode, message = '', backdropDismiss = false, ...texts } = content;
    const closeControls =
      (closeIcon ? `<ion-icon id="close-alert" name="${closeIcon}" role="button"></ion-icon>` : '') +
      (closeMode === 'logoutOnCancel'
        ? '<ion-icon id="close-and-logout" name="close-outline" role="button"></ion-icon>'
        : '');
    const alert = await this.alerts.create({
      ...texts,
      message: message + closeControls,
      backdropDismiss,
      mode: 'md',
    });
    await alert.present();

    alert.querySelector('#close-alert')?.addEventListener('click', () => void this.alerts.dismiss());
    alert.querySelector('#close-and-logout')?.addEventListener('click', () => {
      void this.alerts.dismiss();
      this.logoutRequested.next();
    });
  }
}
