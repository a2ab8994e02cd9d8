/*
 * Lets the user pick a Bluetooth printer and passes it on for pairing. Creating the dialog starts
 * a chain: prepare Bluetooth, make sure it is on, begin an open-ended scan, then load the paired
 * devices. Both sources end up in signals that identify a device by its address, and the displayed
 * lists, the chosen device and its mark are computed from them, so a late scan result or a tap
 * updates the view by itself. The scan and its spinner timer live outside the signals and have to
 * be ended through `stopScan`.
 */
import { Component, computed, DestroyRef, inject, input, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { bluetoothOutline } from 'ionicons/icons';
import { OverlayFrameComponent } from '../../components/overlays/overlay-frame-component';
import { OverlayRef } from '../../components/overlays/overlay-ref';
import { MessageService } from '../../core/messages/message-service';
import { UsageEvents } from '../../core/session/usage-events';
import { injectText } from '../../core/text/inject-text';
import type { BluetoothDevice } from '../../platform/printers/bluetooth';
import { BluetoothService } from '../outputs/bluetooth-service';
import { PairPrintersService } from '../pair-printers-service';
import { DeviceListComponent, type ListedDevice } from './device-list-component';
import { PermissionAlertService } from './permission-alert-service';

/**
 * How long a spinner is shown while the app searches for Bluetooth devices. The search continues after that, so a
 * printer that is switched on later still appears in the list.
 */
const SPINNER_MS = 7_000;

/**
 * A dialog in which the user chooses a Bluetooth printer and connects to it. The dialog closes with the result `true`
 * when the printer is connected.
 */
@Component({
  selector: 'app-search-bluetooth-device',
  template: `
    <app-overlay-frame [heading]="'Bluetooth' | translate">
      <app-device-list
        id="paired-devices"
        [heading]="'Paired Devices' | translate"
        [devices]="listedPaired()"
        [isSearching]="gettingPairedDevices()"
        (refreshed)="listPairedDevices()"
        (chosen)="chosenAddress.set($event)"
      />
      <app-device-list
        id="unpaired-devices"
        [heading]="'Un-Paired Devices' | translate"
        [devices]="listedUnpaired()"
        [isSearching]="gettingUnPairedDevices()"
        (refreshed)="listUnpairedDevices()"
        (chosen)="chosenAddress.set($event)"
      />
      <ion-button id="connect-device" mainAction [disabled]="isConnecting()" (click)="selectDevice()">
        <ion-icon slot="start" [icon]="icon" aria-hidden="true" />
        {{ 'Connect Bluetooth Devices' | translate }}
      </ion-button>
    </app-overlay-frame>
  `,
  imports: [DeviceListComponent, IonButton, IonIcon, OverlayFrameComponent, TranslatePipe],
})
export class SearchBluetoothDeviceComponent {
  private readonly bluetooth = inject(BluetoothService);
  private readonly pairing = inject(PairPrintersService);
  private readonly messages = inject(MessageService);
  private readonly text = injectText();
  private readonly permissionAlert = inject(PermissionAlertService);
  readonly overlay = inject<OverlayRef<boolean>>(OverlayRef);

  protected readonly icon = bluetoothOutline;

  readonly printerModel = input.required<string>();

  readonly pairedList = signal<readonly BluetoothDevice[]>([]);
  private readonly scanned = signal<readonly BluetoothDevice[]>([]);
  /**
   * A scan can report a device before the paired list has loaded. Filtering here, not on arrival,
   * moves it over by itself: with A and B scanned, B alone remains once A turns up in the paired
   * list.
   */
  readonly unpairedDevices = computed(() =>
    this.scanned().filter(({ address }) => this.pairedList().every((paired) => paired.address !== address)),
  );
  protected readonly listedPaired = computed(() => this.pairedList().map(this.toListed));
  protected readonly listedUnpaired = computed(() => this.unpairedDevices().map(this.toListed));
  readonly gettingPairedDevices = signal(false);
  readonly gettingUnPairedDevices = signal(false);

  /**
   * Holds the address, not the device, so the choice survives when a list is loaded again or the
   * device moves from one list to the other.
   */
  protected readonly chosenAddress = signal<string | undefined>(undefined);
  /**
   * The device that the user has chosen. Until the user taps a device, the first paired device counts as chosen,
   * because the printer is usually paired already.
   */
  readonly chosen = computed(
    () =>
      [...this.pairedList(), ...this.unpairedDevices()].find(
        ({ address }) => address === this.chosenAddress(),
      ) ?? this.pairedList()[0],
  );
  readonly isConnecting = signal(false);

  private endScan: (() => void) | undefined;
  private spinnerTimer: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    inject(UsageEvents).showScreen('SearchBluetoothDevice');
    // Without this, the search and its timer would outlive the dialog.
    inject(DestroyRef).onDestroy(() => this.stopScan());
    void this.start();
  }

  async listPairedDevices(): Promise<void> {
    this.gettingPairedDevices.set(true);
    try {
      // The earlier list stays visible while the new one loads, and also when loading fails.
      this.pairedList.set(await this.bluetooth.getPairedDevicesList());
    } catch (error) {
      console.warn('The list of paired Bluetooth devices could not be loaded.', error);
    } finally {
      this.gettingPairedDevices.set(false);
    }
  }

  /** Searches for devices that aren't paired yet, and adds them to the devices that earlier searches have found. */
  listUnpairedDevices(): void {
    // Ends the earlier search and its timer first. After a refresh at 5 seconds, the old timer
    // would otherwise hide the new spinner 2 seconds later.
    this.stopScan();
    this.gettingUnPairedDevices.set(true);
    this.spinnerTimer = setTimeout(() => this.gettingUnPairedDevices.set(false), SPINNER_MS);
    this.endScan = this.bluetooth.getUnpairedDevices((device) => {
      // Results of earlier searches are kept, so a device that is found again is skipped and its
      // first entry stays.
      const isNew = this.scanned().every(({ address }) => address !== device.address);
      if (isNew) this.scanned.update((devices) => [...devices, device]);
    });
  }

  async selectDevice(): Promise<void> {
    const device = this.chosen();
    // Nothing is chosen while no device is paired and none has been tapped, even if the scan has
    // found some.
    if (!device?.address) {
      await this.messages.error(this.text('Please select device to connect'));
      return;
    }
    this.isConnecting.set(true);
    const isConnected = await this.pairing.addBluetoothPrinter(device, this.printerModel());
    this.isConnecting.set(false);
    // On `false` the dialog stays open with the button enabled again, so the user can try once
    // more or choose another device.
    if (isConnected) await this.overlay.close(true);
  }

  private async start(): Promise<void> {
    try {
      await this.bluetooth.initialize();
    } catch (error) {
      console.warn('The app has no permission to search for Bluetooth devices.', error);
      await this.permissionAlert.show(
        this.text('No Permission'),
        this.text('Please allow Location and Nearby Device scan permissions from setting'),
        () => void this.overlay.cancel(),
      );
      return;
    }
    // Asks to turn Bluetooth on only if the check finds it off.
    const isOn = (await this.bluetooth.checkConnection()) || (await this.bluetooth.connectWithBluetooth());
    if (!isOn) {
      await this.messages.error(this.text('Please enable bluetooth'));
      return;
    }
    // The scan starts without being awaited, so both lists fill at the same time.
    this.listUnpairedDevices();
    await this.listPairedDevices();
  }

  /**
   * May be called when nothing is running. It leaves the spinner signal alone, which
   * `listUnpairedDevices` sets right afterwards.
   */
  private stopScan(): void {
    clearTimeout(this.spinnerTimer);
    this.endScan?.();
    this.endScan = undefined;
  }

  /**
   * An arrow function keeps `this` when it is passed to `map`. Because it reads `chosen`, both
   * lists are computed again when the choice changes.
   */
  private readonly toListed = (device: BluetoothDevice): ListedDevice => {
    const { name, address } = device;
    const isChosen = address === this.chosen()?.address;
    // A device without a name shows its address as the name and gets no note, so the address
    // doesn't appear twice.
    return { id: address, name: name || address, note: name ? address : undefined, isChosen };
  };
}
