/*
 * Renders a list that its parent owns: the heading, the devices and the search state come in as
 * inputs, and the component keeps no copy of them. Taps go back out as events, a tap on a row with
 * the device's id and a tap on the button without a value, and the parent decides what follows.
 * With an empty list, the text depends on `isSearching`, so "No device found" appears only when no
 * search is running.
 */
import { Component, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { checkmark, refreshOutline } from 'ionicons/icons';
import { ListRowComponent } from '../../components/list-row-component';

export interface ListedDevice {
  readonly id: string;
  readonly name: string;
  readonly note?: string;
  /**
   * Only adds a check mark. The row can still be tapped and emits `chosen` like the others.
   */
  readonly isChosen?: boolean;
}

/** Lists the devices that a search has found so far, with a button to search again. */
@Component({
  selector: 'app-device-list',
  template: `
    <header>
      <h3>{{ heading() }}</h3>
      <ion-button
        class="icon-button"
        fill="clear"
        [disabled]="isSearching()"
        [attr.aria-label]="'Refresh' | translate"
        (click)="refreshed.emit()"
      >
        @if (isSearching()) {
          <ion-spinner slot="icon-only" name="crescent" />
        } @else {
          <ion-icon slot="icon-only" [icon]="icons.refresh" aria-hidden="true" />
        }
      </ion-button>
    </header>
    @for (device of devices(); track device.id) {
      <app-list-row [heading]="device.name" [note]="device.note" (chosen)="chosen.emit(device.id)">
        @if (device.isChosen) {
          <ion-icon end [icon]="icons.chosen" role="img" [attr.aria-label]="'Selected' | translate" />
        }
      </app-list-row>
    } @empty {
      <p role="status">{{ (isSearching() ? 'Finding Devices' : 'No device found') | translate }}</p>
    }
  `,
  styles: `
    :host {
      display: block;
      margin-inline: calc(-1 * var(--till-space-4));
    }
    header {
      display: flex;
      align-items: center;
      justify-content: space-between;
      padding-inline: var(--till-space-4) var(--till-space-2);
      border-block-end: 1px solid var(--till-border);
      background: var(--till-ground);
    }
    h3 {
      margin: 0;
      font-size: var(--till-text-md);
      font-weight: 600;
    }
    p {
      margin: 0;
      padding: var(--till-space-4);
      color: var(--till-text-muted);
    }
    ion-spinner {
      inline-size: 1.25rem;
      block-size: 1.25rem;
    }
    ion-icon[end] {
      color: var(--till-accent);
      font-size: 1.5rem;
    }
  `,
  imports: [IonButton, IonIcon, IonSpinner, ListRowComponent, TranslatePipe],
})
export class DeviceListComponent {
  protected readonly icons = { chosen: checkmark, refresh: refreshOutline };

  /** The heading, already translated. */
  readonly heading = input.required<string>();
  readonly devices = input.required<readonly ListedDevice[]>();
  /**
   * While this is `true`, the button is disabled, so a tap can't ask for a second search during
   * the first.
   */
  readonly isSearching = input.required<boolean>();

  readonly refreshed = output();
  readonly chosen = output<string>();
}
