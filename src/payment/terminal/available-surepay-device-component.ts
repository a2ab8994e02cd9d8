/*
 * Searches for a connected payment device as soon as the dialog is created, and again whenever the
 * user taps Refresh. Two signals drive the template: `isSearching` decides whether the progress
 * text is shown, and after that `deviceName` decides between the device row and the hint that
 * nothing was found. A failed search ends in the same state as one without a result. Only a tap on
 * the row closes the dialog with a name.
 */
import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { checkmarkCircle, cloudOfflineOutline, refreshOutline } from 'ionicons/icons';
import { ListRowComponent } from '../../components/list-row-component';
import { OverlayFrameComponent } from '../../components/overlays/overlay-frame-component';
import { OverlayRef } from '../../components/overlays/overlay-ref';
import { StateComponent } from '../../components/state-component';
import { answerOf } from '../../core/http/answer-of';
import { Device } from '../../platform/device/device';
import { PaymentDevice } from '../../platform/device/payment-device';

/**
 * Passed to `answerOf` as the limit for the status request, in milliseconds: 5 seconds.
 */
const SEARCH_LIMIT_MS = 5_000;

/**
 * The dialog that looks for a payment device: a handheld device with a built-in card terminal. When the user taps on
 * the name of the device, the dialog closes and returns this name.
 */
@Component({
  selector: 'app-available-surepay-device',
  template: `
    <app-overlay-frame [heading]="'Available Surepay Devices' | translate">
      @if (isSearching()) {
        <app-state text="{{ 'Finding Devices' | translate }}..." />
      } @else if (deviceName()) {
        <h3>{{ 'Connected' | translate }}</h3>
        <app-list-row [heading]="deviceName()" (chosen)="overlay.close(deviceName())">
          <ion-icon start color="success" [icon]="icons.connected" aria-hidden="true" />
        </app-list-row>
      } @else {
        <app-state
          [icon]="icons.none"
          [text]="
            ('No Devices found' | translate) + '. ' + ('Make sure the the device is connected' | translate)
          "
        />
      }
      <ion-button mainAction fill="outline" [disabled]="isSearching()" (click)="refreshDevice()">
        <ion-icon slot="start" [icon]="icons.refresh" aria-hidden="true" />
        {{ 'Refresh' | translate }}
      </ion-button>
    </app-overlay-frame>
  `,
  styles: `
    h3 {
      margin: 0;
      font-size: var(--till-text-md);
      font-weight: 600;
    }
    app-list-row {
      margin-inline: calc(-1 * var(--till-space-4));
    }
    app-list-row ion-icon {
      flex: none;
      font-size: 1.375rem;
    }
  `,
  imports: [IonButton, IonIcon, ListRowComponent, OverlayFrameComponent, StateComponent, TranslatePipe],
})
export class AvailableSurepayDeviceComponent {
  private readonly device = inject(Device);
  private readonly paymentDevice = inject(PaymentDevice);
  /**
   * The template closes the dialog through this reference, so it can't be private.
   */
  readonly overlay = inject<OverlayRef<string>>(OverlayRef);

  /**
   * A template can read only members of its class, so the imported icons are exposed here.
   */
  protected readonly icons = {
    connected: checkmarkCircle,
    none: cloudOfflineOutline,
    refresh: refreshOutline,
  };

  /**
   * Starts as `true`, so that the hint about a missing device doesn't appear before the first
   * search has ended. While it is `true`, the template ignores `deviceName` and disables the
   * Refresh button, so taps can't start overlapping searches.
   */
  readonly isSearching = signal(true);
  /** The name of the connected payment device. Empty if none was found. */
  readonly deviceName = signal('');

  constructor() {
    void this.refreshDevice();
  }

  /**
   * The name is set before the search is marked as ended, so the result of the previous search
   * never shows up again in between. `findDevice` turns errors into an empty name, so the last
   * line is reached after a failure too.
   */
  async refreshDevice(): Promise<void> {
    this.isSearching.set(true);
    this.deviceName.set(await this.findDevice());
    this.isSearching.set(false);
  }

  private async findDevice(): Promise<string> {
    try {
      const { result } = await answerOf(this.paymentDevice.getSurepayConnectionStatus(true), SEARCH_LIMIT_MS);
      // The model is requested only if a device is connected. A model "X1" would give "Surepay
      // X1". The `await` inside the `try` block means that a failure to read the model is also
      // caught and counts as no device.
      return result ? `Surepay ${(await this.device.info()).model}` : '';
    } catch (error) {
      console.warn('The search for a payment device failed.', error);
      return '';
    }
  }
}
