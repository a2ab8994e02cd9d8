/*
 * Shows one of three rows, decided by two signals that the template tests in order. The model that
 * `CardTerminalService` reports comes first, so a device picked by hand shows only while no model
 * is known. The model is read again on each page entry. The picked name comes from the device
 * sheet and lives only in this page's signal, where disconnecting clears it and the template falls
 * back to the search row.
 */
import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { cardOutline, checkmarkCircle } from 'ionicons/icons';
import { ListRowComponent } from '../../components/list-row-component';
import { OverlayService } from '../../components/overlays/overlay-service';
import { HeaderComponent } from '../../components/page/header-component';
import { CardTerminalService } from '../../core/terminal/card-terminal-service';
import { AvailableSurepayDeviceComponent } from './available-surepay-device-component';

/**
 * The settings page for payment devices, which are handheld devices with a built-in card terminal. If the app runs on
 * such a device, the page shows the model of the device. Otherwise, the user can search for a payment device.
 */
@Component({
  selector: 'app-surepay-device',
  template: `
    <app-header buttonType="back" backTo="/settings" [title]="'Payment Devices' | translate" />
    <ion-content>
      <main>
        @if (deviceModel(); as model) {
          <app-list-row isReadOnly heading="Surepay {{ model }}">
            <ion-icon start color="success" [icon]="icons.connected" aria-hidden="true" />
          </app-list-row>
        } @else if (selectedDevice()) {
          <app-list-row isReadOnly [heading]="selectedDevice()">
            <ion-icon start color="success" [icon]="icons.connected" aria-hidden="true" />
            <ion-button fill="clear" color="danger" (click)="disconnectDevice()">
              {{ 'Disconnect' | translate }}
            </ion-button>
          </app-list-row>
          <ion-button id="find-other-devices" fill="clear" (click)="openDevicesModal()">
            {{ 'Find Other Devices' | translate }}
          </ion-button>
        } @else {
          <app-list-row isReadOnly [heading]="'Surepay' | translate">
            <ion-icon start [icon]="icons.device" aria-hidden="true" />
            <ion-button id="find-devices" fill="clear" (click)="openDevicesModal()">
              {{ 'Find Devices' | translate }}
            </ion-button>
          </app-list-row>
        }
      </main>
    </ion-content>
  `,
  styles: `
    main {
      max-inline-size: 48rem;
      margin-inline: auto;
    }
    ion-icon {
      flex: none;
      font-size: 1.375rem;
    }
  `,
  imports: [HeaderComponent, IonButton, IonContent, IonIcon, ListRowComponent, TranslatePipe],
})
export class SurepayDevicePage {
  private readonly terminals = inject(CardTerminalService);
  private readonly overlays = inject(OverlayService);

  protected readonly icons = { connected: checkmarkCircle, device: cardOutline };

  /** The model of the payment device that the app runs on. `undefined` on any other device. */
  readonly deviceModel = signal<string | undefined>(undefined);
  /**
   * The name that the device sheet returned. The template only checks whether it is truthy, and
   * nothing here stores it beyond the life of the page.
   */
  readonly selectedDevice = signal('');

  /**
   * Ionic runs this hook each time the page is about to be shown, also when it returns to a page
   * kept in the navigation stack, where a constructor wouldn't run again. The promise can be
   * dropped because `getDeviceModel` catches its own errors.
   */
  ionViewWillEnter(): void {
    void this.getDeviceModel();
  }

  async getDeviceModel(): Promise<void> {
    try {
      // The signal is set only after the lookup succeeds. If the lookup throws, the previous value
      // stays: `undefined` on the first visit, so the user can still search for a device.
      this.deviceModel.set(await this.terminals.paymentDeviceModel());
    } catch (error) {
      console.warn('The app could not find out whether this device is a payment device.', error);
    }
  }

  async openDevicesModal(): Promise<void> {
    const name = await this.overlays.openSheet(AvailableSurepayDeviceComponent);
    // A sheet that closes without a name leaves the earlier choice in place, so opening "Find
    // Other Devices" and dismissing it doesn't drop the selected device.
    if (name) this.selectedDevice.set(name);
  }

  disconnectDevice(): void {
    this.selectedDevice.set('');
  }
}
