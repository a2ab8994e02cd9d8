import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { ModalController } from '@ionic/angular/modal-controller';
import { NavController } from '@ionic/angular/nav-controller';
import { PopoverController } from '@ionic/angular/popover-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { chevronBackOutline, warningOutline } from 'ionicons/icons';
import { closeAll } from '../../core/messages/close-all';
import { MessageService } from '../../core/messages/message-service';
import { LocalKey } from '../../core/storage/storage-keys';
import { StorageService } from '../../core/storage/storage-service';
import { InactiveTabService } from './inactive-tab-service';

/** Shown instead of the sell page while the register is in use on another device or in another browser. */
@Component({
  selector: 'app-inactive-tab',
  templateUrl: './inactive-tab-component.html',
  styleUrl: './inactive-tab-component.css',
  imports: [IonButton, IonButtons, IonContent, IonHeader, IonIcon, IonToolbar, TranslatePipe],
})
export class InactiveTabComponent {
  private readonly session = inject(InactiveTabService);
  private readonly navigation = inject(NavController);
  private readonly messages = inject(MessageService);

  protected readonly icons = { back: chevronBackOutline, warning: warningOutline };
  protected readonly register = inject(StorageService).getItem(LocalKey.registerName) ?? '';

  constructor() {
    // Close the dialogs of the previous page. Otherwise, the dialogs would cover this page.
    void closeAll(inject(PopoverController));
    void closeAll(inject(ModalController));
  }

  /** Takes over the register from the device that is currently selling, so that this device can sell instead. */
  async inactivateOther(): Promise<void> {
    await this.session.bookRegisterSession(true, true);
    if (this.session.isSessionPage()) await this.messages.failure();
  }

  /** Opens the page on which the cashier chooses another register, because another device uses the current one. */
  async switcRegister(): Promise<void> {
    await this.navigation.navigateRoot('/switch-location');
  }
}
