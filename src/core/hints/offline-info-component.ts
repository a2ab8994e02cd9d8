/*
 * Shows a full-page picture with a close button, and records in the local storage that the device
 * has shown it. `HintService.explainOfflineMode()` reads that record before it creates the modal,
 * and returns early if it is there.
 */
import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { ModalController } from '@ionic/angular/modal-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { closeCircleOutline } from 'ionicons/icons';
import { LocalKey } from '../storage/storage-keys';
import { StorageService } from '../storage/storage-service';

/** Explains how the app works without a network. This explanation is shown only once per device. */
@Component({
  selector: 'app-offline-info',
  template: `
    <img src="assets/images/offline-info.jpg" [alt]="'offline_info' | translate" />
    <ion-button class="icon-button" fill="clear" [attr.aria-label]="'Close' | translate" (click)="dismiss()">
      <ion-icon slot="icon-only" [icon]="closeIcon" aria-hidden="true" />
    </ion-button>
  `,
  styles: `
    :host {
      display: block;
      block-size: 100%;
      background: var(--till-surface);
    }
    img {
      inline-size: 100%;
      block-size: 100%;
      object-fit: contain;
    }
    ion-button {
      position: absolute;
      inset-block-start: var(--till-space-3);
      left: var(--till-space-3);
      font-size: 1.25rem;
    }
  `,
  imports: [IonButton, IonIcon, TranslatePipe],
})
export class OfflineInfoComponent {
  private readonly modals = inject(ModalController);
  protected readonly closeIcon = closeCircleOutline;

  /**
   * The record is written on creation and not in `dismiss()`. So the explanation counts as seen
   * even if the app is closed while the picture is still open.
   */
  constructor() {
    inject(StorageService).setItem(LocalKey.visitedOfflineInfo, true);
  }

  /**
   * Without an id, Ionic closes the topmost overlay of this kind, which is this modal as long as
   * nothing is opened above it.
   */
  dismiss(): Promise<boolean> {
    return this.modals.dismiss({ dismissed: true });
  }
}
