/*
 * Collects the model, name and address of a new printer and sends the user down the path that fits
 * the model. A network printer is checked and saved here, a Bluetooth printer is connected in a
 * dialog, a USB printer is looked up directly, and Epson printers have a search page of their own.
 * The form is a chain of signals: the chosen model sets the defaults, the trimmed texts feed the
 * checks, and the error texts show the results of these checks only for fields that have been
 * touched.
 */
import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { Store } from '@ngxs/store';
import { bluetoothOutline, printOutline, searchOutline } from 'ionicons/icons';
import { ChoiceRowComponent } from '../../components/choice-row-component';
import { FieldErrorComponent } from '../../components/field-error-component';
import { OverlayService } from '../../components/overlays/overlay-service';
import { HeaderComponent } from '../../components/page/header-component';
import { PrinterConnectionType } from '../../core/app-constants';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import { MessageService } from '../../core/messages/message-service';
import { UsageEvents } from '../../core/session/usage-events';
import { injectText } from '../../core/text/inject-text';
import { toWesternDigits } from '../../core/text/to-western-digits';
import { Device } from '../../platform/device/device';
import { SetTemplateSettings } from '../../state/shared-state-actions';
import { PairPrintersService } from '../pair-printers-service';
import { SavedPrinters } from '../saved/saved-printers';
import { isNetworkAddress } from './is-network-address';
import { type PrinterModel, printerModelsFor } from './printer-models';
import { SearchBluetoothDeviceComponent } from './search-bluetooth-device-component';

/**
 * The page on which the user adds a printer. For a network printer, the user enters the address. Other printers are
 * found with a search.
 */
@Component({
  selector: 'app-printer',
  templateUrl: './printer-page.html',
  styleUrl: './printer-page.css',
  imports: [
    ChoiceRowComponent,
    FieldErrorComponent,
    HeaderComponent,
    IonButton,
    IonContent,
    IonFooter,
    IonIcon,
    IonInput,
    IonSelect,
    IonSelectOption,
    IonToolbar,
    TranslatePipe,
  ],
})
export class PrinterPage {
  private readonly text = injectText();
  private readonly messages = inject(MessageService);
  private readonly navigation = inject(NavController);
  private readonly overlays = inject(OverlayService);
  private readonly pairing = inject(PairPrintersService);
  private readonly saved = inject(SavedPrinters);

  protected readonly icons = { bluetooth: bluetoothOutline, search: searchOutline, usb: printOutline };
  protected readonly connections = PrinterConnectionType;
  private readonly platform = inject(Device).platform;
  readonly printerModels = printerModelsFor(this.platform);
  /** USB printers can't be connected to an iPhone. */
  protected readonly offersUsb = this.platform !== 'ios';
  readonly isLookingForUsb = signal(false);

  /**
   * Choosing another model resets the two linked signals below, the connection and the name. A
   * name that the user typed before is then replaced by the name of the new model.
   */
  readonly printerModel = signal<PrinterModel | undefined>(undefined);
  /**
   * An empty list of connections marks an Epson model. Without a chosen model, the comparison is
   * `undefined === 0`, so the result is `false`.
   */
  readonly isEpsonPrinter = computed(() => this.printerModel()?.connections.length === 0);
  /**
   * Starts with the first connection of the model and can then be changed by the user. For
   * example, "TA Printer" gives `ETHERNET` and "Aibecy LU-H815-4" gives `BLUETOOTH`. Without a
   * model, or with an Epson model, there is no first connection, so the fallback applies.
   */
  readonly selectedConnection = linkedSignal(
    () => this.printerModel()?.connections[0] ?? PrinterConnectionType.BLUETOOTH,
  );
  readonly offeredConnections = computed(() =>
    (this.printerModel()?.connections ?? []).map((value) => ({
      value,
      label: this.text(value),
    })),
  );

  /** The text in the fields for the printer's name and address, including leading and trailing spaces. */
  readonly printerName = linkedSignal(() => this.printerModel()?.name ?? '');
  readonly printerIpAddress = signal('');
  private readonly name = computed(() => this.printerName().trim());
  /**
   * `isNetworkAddress` accepts only the digits 0 to 9, so the text goes through `toWesternDigits`
   * before it is checked, compared and saved.
   */
  private readonly address = computed(() => toWesternDigits(this.printerIpAddress()).trim());

  /** Which fields the user has already visited. The other fields don't show an error yet. */
  readonly touched = signal({ model: false, name: false, address: false });
  /**
   * Hides the errors of the name and the address once the printer is being saved. From then on,
   * the checks would find the new printer itself among the saved ones and report that it already
   * exists.
   */
  readonly isAdded = signal(false);

  /**
   * Returns the text of the problem, or an empty string if there is none, so callers can test it
   * like a boolean. The comparison is exact after trimming: "Bar " clashes with a saved "Bar", but
   * "bar" doesn't.
   */
  private readonly nameProblem = computed(() => {
    if (!this.name()) return 'Enter Printer Name';
    const isKnown = this.saved.all().some(({ printerName }) => printerName === this.name());
    return isKnown ? 'Already exist, please enter different name' : '';
  });
  /**
   * An empty field needs no check of its own: it splits into one part instead of four, so
   * `isNetworkAddress` rejects it. Host names pass as well as IPv4 addresses.
   */
  private readonly addressProblem = computed(() => {
    if (!isNetworkAddress(this.address())) return 'Enter IP Address';
    const isKnown = this.saved.all().some(({ printerAddress }) => printerAddress === this.address());
    return isKnown ? 'Already exist, please enter different IP address' : '';
  });
  readonly modelError = computed(() =>
    this.touched().model && !this.printerModel() ? 'Select Printer Model' : '',
  );
  readonly nameError = computed(() => (this.touched().name && !this.isAdded() ? this.nameProblem() : ''));
  readonly addressError = computed(() =>
    this.touched().address && !this.isAdded() ? this.addressProblem() : '',
  );

  constructor() {
    inject(UsageEvents).showScreen('Printer');
    // Load the current names of the receipt templates: a new printer is saved together with the name of its template,
    // and the merchant may have renamed this template recently.
    if (inject(OnlineOfflineService).isOnline) inject(Store).dispatch(new SetTemplateSettings());
  }

  touch(field: 'model' | 'name' | 'address'): void {
    // Creates a new object, because a signal compares objects by identity and wouldn't notify its
    // readers if the old one were changed in place.
    this.touched.update((touched) => ({ ...touched, [field]: true }));
  }

  async searchForBluetoothDevices(): Promise<void> {
    const printerModel = this.printerModel()?.name;
    // The dialog needs the model as an input, so the search can't begin without one. Touching the
    // field also shows the error next to it, in addition to the message.
    if (!printerModel) {
      this.touch('model');
      await this.messages.error(this.text('Please select your printer model'));
      return;
    }
    const isConnected = await this.overlays.openDialog(SearchBluetoothDeviceComponent, {
      id: 'bluetoothDevices',
      inputs: { printerModel },
    });
    // Without a connection, the page stays open, so that the user can try again or choose another
    // way.
    if (isConnected) this.navigation.back();
  }

  async checkUSBDeviceConnection(): Promise<void> {
    this.isLookingForUsb.set(true);
    // Doesn't throw if the search fails: `addUsbPrinter` logs the error and returns `undefined`,
    // so a failed search and a missing printer lead to the same message.
    const state = await this.pairing.addUsbPrinter();
    this.isLookingForUsb.set(false);
    // Hands the printer to the next page as navigation state. That page replaces this one, so
    // going back doesn't return to the form.
    if (state) await this.navigation.navigateForward('/settings/added-printers', { replaceUrl: true, state });
    else await this.messages.error(this.text('No device found'));
  }

  savePrinter(): void {
    // Marks all fields as visited first, so that an attempt to save shows the errors of fields
    // that the user has skipped.
    this.touched.set({ model: true, name: true, address: true });
    const printerModel = this.printerModel()?.name;
    // Uses the problems and not the displayed errors, because those also depend on `touched` and
    // `isAdded`.
    if (!printerModel || this.nameProblem() || this.addressProblem()) return;
    const printer = { printerModel, printerName: this.name(), printerAddress: this.address() };
    // Has to come before the printer is added, or the form could briefly show "Already exist" for
    // the printer just saved.
    this.isAdded.set(true);
    this.pairing.addNetworkPrinter(printer);
    this.navigation.back();
  }

  /**
   * Opens the page that searches for Epson printers. It replaces this page, so that the user doesn't return here when
   * going back.
   */
  async openFindPrinter(): Promise<void> {
    await this.navigation.navigateForward('/settings/list-bluetooth', { replaceUrl: true });
  }
}
