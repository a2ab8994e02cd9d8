import {
  Component,
  computed,
  inject,
  input,
  linkedSignal,
  model,
  type Signal,
  type WritableSignal,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import type { SalePayment } from '../../calc/service-common/pos-invoice/sale-request';
import { OverlayService } from '../../components/overlays/overlay-service';
import { CardTerminalService } from '../../core/terminal/card-terminal-service';
import { fetchAhead } from '../../core/timing/fetch-ahead';
import { terminalShare } from '../tender/tender';

const loadDeviceList = fetchAhead(() => import('./available-surepay-device-component'));

/**
 * Creates the state of the "Pay With Surepay" switch. The switch is on by default: cards are charged on this device.
 * The cashier can turn it off to charge the card at another terminal.
 *
 * After this device has charged a card for the sale, the switch is always on. If the back end then refuses the sale,
 * the cashier has to try again. This device charges only the amount that is still missing. Another terminal would
 * charge the full amount again.
 */
export function chargesOnDevice({ movedByCard }: { movedByCard: Signal<number> }): WritableSignal<boolean> {
  return linkedSignal({ source: movedByCard, computation: () => true });
}

/**
 * Lets the cashier choose whether to charge the card with the terminal that is built into this device. The cashier
 * turns the switch off to use another terminal of the shop, for example because the device's card application is down.
 * Only shown on devices with a built-in terminal.
 */
@Component({
  selector: 'app-surepay-switch',
  template: `
    @if (isOffered()) {
      <div class="option">
        <ion-toggle
          id="surepay"
          [checked]="isOn()"
          [disabled]="disabled()"
          (ionChange)="isOn.set($event.detail.checked)"
        >
          {{ 'Pay With Surepay' | translate }}
        </ion-toggle>
        @if (isOn()) {
          <ion-button id="surepay-device" fill="clear" (click)="openDevicesModal()">{{
            device()
          }}</ion-button>
        }
      </div>
    }
  `,
  styles: `
    .option {
      margin-block-start: var(--till-space-3);
      padding-inline: var(--till-space-4);
      border: 1px solid var(--till-border);
      border-radius: var(--till-radius);
    }
    ion-toggle {
      display: flex;
      align-items: center;
      justify-content: space-between;
      min-block-size: 3.25rem;
    }
    ion-button {
      --padding-start: 0;
      margin: 0;
    }
  `,
  imports: [IonButton, IonToggle, TranslatePipe],
})
export class SurepaySwitchComponent {
  private readonly terminals = inject(CardTerminalService);
  private readonly overlays = inject(OverlayService);

  readonly payments = input.required<readonly SalePayment[]>();
  readonly isOn = model.required<boolean>();
  readonly disabled = input(false);

  protected readonly device = this.terminals.ownModel;
  readonly isOffered = computed(
    () => terminalShare(this.payments(), this.terminals.isPaymentDevice).terminal === 'surepay',
  );

  async openDevicesModal(): Promise<void> {
    const { AvailableSurepayDeviceComponent } = await loadDeviceList();
    await this.overlays.openSheet(AvailableSurepayDeviceComponent);
  }
}
