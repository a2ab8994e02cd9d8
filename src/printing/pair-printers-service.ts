import { inject, Service } from '@angular/core';
import { Store } from '@ngxs/store';
import { PosSettingKey, PrinterConnectionType, SETTING_VALUE_ON } from '../core/app-constants';
import { LoaderService } from '../core/messages/loader-service';
import { MessageService } from '../core/messages/message-service';
import { SALE_RECEIPT_ID } from '../core/settings/print-template';
import { settingValueOf } from '../core/settings/setting-value-of';
import { injectText } from '../core/text/inject-text';
import type { BluetoothDevice } from '../platform/printers/bluetooth';
import type { EposDeviceInfo } from '../platform/printers/epson-printers';
import { UsbSerial } from '../platform/printers/usb-serial';
import { SharedState } from '../state/shared-state';
import { BluetoothService } from './outputs/bluetooth-service';
import { epsonSeriesOf } from './outputs/epson-series';
import type { ConnectedPrinter } from './saved/connected-printer';
import type { SavedPrinter } from './saved/saved-printer';
import { SavedPrinters } from './saved/saved-printers';

/** Saves the printers that the user has found with a search or entered by hand. */
@Service()
export class PairPrintersService {
  private readonly store = inject(Store);
  private readonly saved = inject(SavedPrinters);
  private readonly bluetooth = inject(BluetoothService);
  private readonly usb = inject(UsbSerial);
  private readonly messages = inject(MessageService);
  private readonly loader = inject(LoaderService);
  private readonly text = injectText();

  /** Saves a network printer. Returns `false` if a printer with this address is already saved. */
  addNetworkPrinter(
    printer: Required<Pick<SavedPrinter, 'printerName' | 'printerAddress' | 'printerModel'>>,
  ): boolean {
    return this.saved.add({
      connectionType: PrinterConnectionType.ETHERNET,
      ...printer,
      ...this.firstTemplates(),
    });
  }

  /**
   * Connects to a Bluetooth printer and saves it. Returns `false` if the connection fails. If the printer is already
   * saved, shows a warning and returns `true`.
   */
  async addBluetoothPrinter({ name, address }: BluetoothDevice, printerModel: string): Promise<boolean> {
    await this.loader.presentSpinner();
    const isConnected = await this.bluetooth.connect(address);
    await this.loader.dismissSpinner();
    if (!isConnected) return false;
    const isNew = await this.add({
      isAssign: false,
      connectionType: PrinterConnectionType.BLUETOOTH,
      printerAddress: address,
      printerModel,
      printerName: name,
      target: `BT:${address}`,
      ...this.firstTemplates(),
    });
    if (isNew) await this.messages.normal(this.text('Successfully connected'));
    return true;
  }

  async addEpsonPrinter(found: EposDeviceInfo): Promise<void> {
    const { ipAddress, macAddress, bdAddress, deviceName, target } = found;
    await this.add({
      isAssign: false,
      connectionType: ipAddress ? PrinterConnectionType.ETHERNET : PrinterConnectionType.BLUETOOTH,
      printerAddress: ipAddress || bdAddress,
      printerModel: epsonSeriesOf(deviceName),
      printerName: deviceName,
      target,
      address: ipAddress ? macAddress : bdAddress,
      ...this.firstTemplates(),
    });
  }

  /**
   * Saves the printer that is connected to the device's USB port. Also finds a printer that was connected before the
   * app started. Returns `undefined` if no USB printer is connected.
   */
  async addUsbPrinter(): Promise<ConnectedPrinter | undefined> {
    const found = await this.usb.findDevice('CdcAcmSerialDriver').catch((error: unknown) => {
      console.warn('The search for a USB printer failed.', error);
      return undefined;
    });
    if (!found) return undefined;
    this.saved.attached(found);
    return {
      printerName: found.deviceName,
      printerModel: '',
      connectionType: PrinterConnectionType.USB,
      printerMACAddress: '',
      printerPid: found.pid,
      printerVid: found.vid,
      isConnected: true,
      autoConnect: true,
    };
  }

  private async add(printer: SavedPrinter): Promise<boolean> {
    const isNew = this.saved.add(printer);
    if (!isNew) await this.messages.warning(this.text('This printer is already added'));
    return isNew;
  }

  /**
   * Decides what a new printer prints. If the shop prints only sale receipts, the printer prints these without further
   * settings. If the shop also prints other documents, such as kitchen tickets, the printer prints nothing until the
   * user has chosen its documents.
   */
  private firstTemplates(): Pick<SavedPrinter, 'templates'> {
    const settings = this.store.selectSnapshot(SharedState.getPosSettings);
    if (settingValueOf(settings, PosSettingKey.MultiTemplate) === SETTING_VALUE_ON) return {};
    const templates = this.store.selectSnapshot(SharedState.getTemplateSettings);
    const name = templates.find(({ id }) => id === SALE_RECEIPT_ID)?.name;
    return { templates: [{ id: SALE_RECEIPT_ID, copies: 1, name }] };
  }
}
