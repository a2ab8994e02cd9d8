import { Subject } from 'rxjs';

export interface SimulatedDevice {
  readonly platform: 'ios' | 'android' | 'desktop';
  readonly model: string;
  readonly manufacturer: string;
  /**
   * The build number of the installed app. The app compares it with the newest build number to check for updates. Empty
   * in a desktop browser.
   */
  readonly versionCode: string;
}

export interface SimulatedUsbPrinter {
  readonly deviceName: string;
  readonly vid: number;
  readonly pid: number;
}

/**
 * A printer as Epson's SDK reports it. Fields that don't apply, such as `ipAddress` for a Bluetooth printer, are empty
 * strings.
 */
export interface SimulatedEpsonPrinter {
  readonly deviceName: string;
  readonly target: string;
  readonly ipAddress: string;
  readonly macAddress: string;
  readonly bdAddress: string;
  /** Whether the printer accepts print jobs, but never finishes them. */
  readonly hangs?: boolean;
}

export interface SimulatedBluetoothDevice {
  readonly name?: string;
  readonly address: string;
  readonly isPaired?: boolean;
  readonly isOff?: boolean;
}

interface SimulatedState {
  readonly device: SimulatedDevice;
  readonly nfc: 'on' | 'off' | 'missing';
  readonly bluetooth: 'on' | 'off' | 'missing';
  /** Whether the user allows push notifications when the app asks for permission. */
  readonly pushAllowed: boolean;
  /** With "prompt", the app still has to ask for permission, and the simulated user then refuses. */
  readonly cameraPermission: 'granted' | 'denied' | 'prompt';
  /** Whether the user allows the app to search for Bluetooth devices. */
  readonly bluetoothAllowed: boolean;
  readonly bluetoothDevices: readonly SimulatedBluetoothDevice[];
  /** The Android permissions that the user refuses, such as "BLUETOOTH_SCAN". */
  readonly refusedPermissions: readonly string[];
  readonly usbPrinters: readonly SimulatedUsbPrinter[];
  /** The Epson printers that are turned on and can be reached. */
  readonly epsonPrinters: readonly SimulatedEpsonPrinter[];
  readonly phoneTerminal: 'working' | 'broken';
  /** How simulated card terminals answer. "byAmount" declines amounts that end in .99, and approves all others. */
  readonly cards: 'byAmount' | 'approve' | 'decline' | 'neverAnswer';
  /** The ID of the card payment that is still in progress on the phone's built-in card terminal, if there is one. */
  readonly pendingPaymentId?: string;
}

/**
 * A call from the app to the simulated device or to a simulated cloud service, for example to print a receipt. Tests
 * read the calls to check what the app would do on a real device.
 */
export interface SimulatedCall {
  readonly name: string;
  readonly details: unknown;
}

const storageKey = 'simulator';
/**
 * The simulator remembers only this many calls with the same name. This saves memory, because a call to print a receipt
 * contains the whole receipt.
 */
const maxCallsPerName = 20;

const desktopBrowser: SimulatedState = {
  device: { platform: 'desktop', model: '', manufacturer: '', versionCode: '' },
  nfc: 'on',
  bluetooth: 'on',
  pushAllowed: true,
  cameraPermission: 'granted',
  bluetoothAllowed: true,
  bluetoothDevices: [],
  refusedPermissions: [],
  usbPrinters: [],
  epsonPrinters: [],
  phoneTerminal: 'working',
  cards: 'byAmount',
};

const epsonPrinter: SimulatedEpsonPrinter = {
  deviceName: 'TM-M30',
  target: 'TCP:192.168.1.60',
  ipAddress: '192.168.1.60',
  macAddress: '00:26:AB:12:34:56',
  bdAddress: '',
};

const bluetoothPrinter: SimulatedBluetoothDevice = {
  name: 'Pocket Printer',
  address: '66:22:3A:10:00:01',
  isPaired: true,
};

const simulatedDevices: Record<SimulatedDevice['platform'], SimulatedDevice> = {
  desktop: desktopBrowser.device,
  android: { platform: 'android', model: 'SM-A546E', manufacturer: 'samsung', versionCode: '251' },
  ios: { platform: 'ios', model: 'iPhone15,2', manufacturer: 'Apple', versionCode: '251' },
};

/**
 * Controls the simulated device and cloud services. Use it as `window.simulator` in the browser's console and in
 * end-to-end tests. Its state is kept when the page is reloaded, but not when the tab is closed.
 */
export class Simulator {
  /**
   * The app's calls to the simulated device and cloud services, the oldest first. If there are many calls with the same
   * name, only the latest ones are kept.
   */
  readonly calls: SimulatedCall[] = [];

  readonly printerPlugged = new Subject<SimulatedUsbPrinter>();
  readonly printerUnplugged = new Subject<SimulatedUsbPrinter>();
  readonly codeScanned = new Subject<string>();
  readonly pushReceived = new Subject<Readonly<Record<string, unknown>>>();
  readonly pushTapped = new Subject<Readonly<Record<string, unknown>>>();

  private current = readState();

  get state(): SimulatedState {
    return this.current;
  }

  /**
   * Simulates another device, as in `simulator.device({ platform: 'android' })`. Reload the page afterwards, so that
   * the app starts on this device.
   */
  device(device: Pick<SimulatedDevice, 'platform'> & Partial<SimulatedDevice>): void {
    this.set({ device: { ...simulatedDevices[device.platform], ...device } });
  }

  set(changes: Partial<SimulatedState>): void {
    this.current = { ...this.current, ...changes };
    sessionStorage.setItem(storageKey, JSON.stringify(this.current));
  }

  pressBack(): void {
    document.dispatchEvent(new Event('backbutton'));
  }

  toBackground(): void {
    this.setHidden(true);
  }

  toForeground(): void {
    this.setHidden(false);
  }

  /** Makes the device report that it has no network. The app's requests still work. */
  loseNetwork(): void {
    this.setOnline(false);
  }

  regainNetwork(): void {
    this.setOnline(true);
  }

  plugPrinter(
    printer: SimulatedUsbPrinter = { deviceName: 'USB Thermal Printer', vid: 1155, pid: 22339 },
  ): void {
    this.set({ usbPrinters: [...this.withoutPrinter(printer.deviceName), printer] });
    this.printerPlugged.next(printer);
  }

  unplugPrinter(deviceName = 'USB Thermal Printer'): void {
    const printer = this.state.usbPrinters.find((plugged) => plugged.deviceName === deviceName);
    if (!printer) throw new Error(`No USB printer "${deviceName}" is plugged in.`);
    this.set({ usbPrinters: this.withoutPrinter(deviceName) });
    this.printerUnplugged.next(printer);
  }

  /**
   * Adds a USB printer, a Bluetooth printer and an Epson network printer. Network printers of other makers don't have
   * to be added: the back end on the developer's computer simulates them at 192.168.1.50 to 192.168.1.52.
   */
  addDemoPrinters(): void {
    this.set({ epsonPrinters: [epsonPrinter], bluetoothDevices: [bluetoothPrinter] });
    this.plugPrinter();
  }

  /** Simulates the camera reading this code. Only works while the app is scanning with the camera. */
  scan(code: string): void {
    this.codeScanned.next(code);
  }

  /** Simulates a push notification that arrives while the app is open. */
  receivePush(data: Readonly<Record<string, unknown>>): void {
    this.pushReceived.next(data);
  }

  /** Simulates a tap on a push notification in the system's notification list. */
  tapPush(data: Readonly<Record<string, unknown>>): void {
    this.pushTapped.next(data);
  }

  /**
   * Turns the simulated phone into the card terminal with the ID `tid`. On a real phone, the user does this on the
   * app's page for card terminals.
   */
  connectTerminal(tid = '10000001'): void {
    // Make the app believe that a card terminal is connected. The app reads its connected terminal from this key.
    localStorage.setItem('nearpayConnectedTerminalData', JSON.stringify({ id: 1, tid, is_connected: true }));
  }

  /**
   * Simulates a customer who holds a card to the terminal. Returns whether the terminal approves the payment or refund.
   * The amount is in halalas, which are hundredths of a riyal.
   */
  presentCard(name: string, request: unknown, halalas: number): Promise<boolean> {
    this.record(name, request);
    const { cards } = this.state;
    if (cards === 'neverAnswer') return new Promise(() => undefined);
    return Promise.resolve(cards === 'approve' || (cards === 'byAmount' && halalas % 100 !== 99));
  }

  record(name: string, details?: unknown): void {
    this.calls.push({ name, details });
    const alike = this.calls.filter((call) => call.name === name);
    if (alike[0] && alike.length > maxCallsPerName) this.calls.splice(this.calls.indexOf(alike[0]), 1);
  }

  private withoutPrinter(deviceName: string): readonly SimulatedUsbPrinter[] {
    return this.state.usbPrinters.filter((plugged) => plugged.deviceName !== deviceName);
  }

  private setHidden(hidden: boolean): void {
    override(document, 'hidden', hidden);
    override(document, 'visibilityState', hidden ? 'hidden' : 'visible');
    document.dispatchEvent(new Event('visibilitychange'));
  }

  private setOnline(online: boolean): void {
    override(navigator, 'onLine', online);
    window.dispatchEvent(new Event(online ? 'online' : 'offline'));
  }
}

function readState(): SimulatedState {
  const kept = sessionStorage.getItem(storageKey);
  return kept === null
    ? desktopBrowser
    : { ...desktopBrowser, ...(JSON.parse(kept) as Partial<SimulatedState>) };
}

/** Changes a property that is read-only in the browser, such as `navigator.onLine`. */
function override<T extends object, K extends keyof T>(target: T, property: K, value: T[K]): void {
  Object.defineProperty(target, property, { configurable: true, get: () => value });
}

declare global {
  interface Window {
    /** Only set in builds that simulate the device and the cloud services. */
    simulator?: Simulator;
  }
}
