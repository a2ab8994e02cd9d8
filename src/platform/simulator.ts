import { Subject } from 'rxjs';

/** The device that the app believes to run on. */
export interface SimulatedDevice {
  readonly platform: 'ios' | 'android' | 'desktop';
  readonly model: string;
  readonly manufacturer: string;
  /** Compared with the store's version; a desktop browser has none. */
  readonly versionCode: string;
}

export interface SimulatedUsbPrinter {
  readonly deviceName: string;
  readonly vid: number;
  readonly pid: number;
}

/** As Epson's kit finds it. What doesn't apply is empty. */
export interface SimulatedEpsonPrinter {
  readonly deviceName: string;
  readonly target: string;
  readonly ipAddress: string;
  readonly macAddress: string;
  readonly bdAddress: string;
  /** takes jobs and never ends them */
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
  /** The user's answer when the app asks for permission to send pushes. */
  readonly pushAllowed: boolean;
  /** "prompt": the user is asked and refuses. */
  readonly cameraPermission: 'granted' | 'denied' | 'prompt';
  /** Whether the app may look for Bluetooth devices. */
  readonly bluetoothAllowed: boolean;
  readonly bluetoothDevices: readonly SimulatedBluetoothDevice[];
  /** What the user of an Android device doesn't allow, such as "BLUETOOTH_SCAN". */
  readonly refusedPermissions: readonly string[];
  readonly usbPrinters: readonly SimulatedUsbPrinter[];
  /** Those that are on and in reach. */
  readonly epsonPrinters: readonly SimulatedEpsonPrinter[];
  readonly phoneTerminal: 'working' | 'broken';
  /** What card terminals say. "byAmount": no to amounts that end in .99, yes to all others. */
  readonly cards: 'byAmount' | 'approve' | 'decline' | 'neverAnswer';
  /** What the phone's terminal was asked to charge, until it answers. */
  readonly unanswered?: string;
}

/** Something the app asked of the device or a cloud that a browser can't show. */
export interface SimulatedCall {
  readonly name: string;
  readonly details: unknown;
}

const storageKey = 'simulator';
/** Printed pages are large. */
const keptOfEachName = 20;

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
 * Steers the local device and cloud services from the browser's console and from journeys, as
 * `window.simulator`. Its state outlives a reload and ends with the tab.
 */
export class Simulator {
  /** What the app asked for, oldest first, and of each name only the latest. */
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

  /** Be another device: `device({ platform: 'android' })`. Reload to start the app as that device. */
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

  /** What the device reports about its network; requests still go out. */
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

  /** One of each kind that this device reaches by itself. Those in the network are the back end's. */
  addDemoPrinters(): void {
    this.set({ epsonPrinters: [epsonPrinter], bluetoothDevices: [bluetoothPrinter] });
    this.plugPrinter();
  }

  /** Holds a code in front of the running scanner. */
  scan(code: string): void {
    this.codeScanned.next(code);
  }

  /** A push that arrives while the app is open. */
  receivePush(data: Readonly<Record<string, unknown>>): void {
    this.pushReceived.next(data);
  }

  /** A push in the system's notification list that the user taps. */
  tapPush(data: Readonly<Record<string, unknown>>): void {
    this.pushTapped.next(data);
  }

  /** Makes this phone the card terminal with this number, as its own page does. */
  connectTerminal(tid = '10000001'): void {
    // The app's own record of it.
    localStorage.setItem('nearpayConnectedTerminalData', JSON.stringify({ id: 1, tid, is_connected: true }));
  }

  /** A customer's card at a terminal. Whether it is approved. */
  holdCard(name: string, request: unknown, halalas: number): Promise<boolean> {
    this.record(name, request);
    const { cards } = this.state;
    if (cards === 'neverAnswer') return new Promise(() => undefined);
    return Promise.resolve(cards === 'approve' || (cards === 'byAmount' && halalas % 100 !== 99));
  }

  record(name: string, details?: unknown): void {
    this.calls.push({ name, details });
    const alike = this.calls.filter((call) => call.name === name);
    if (alike[0] && alike.length > keptOfEachName) this.calls.splice(this.calls.indexOf(alike[0]), 1);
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

/** Hides a read-only property of the browser behind a value of ours. */
function override<T extends object, K extends keyof T>(target: T, property: K, value: T[K]): void {
  Object.defineProperty(target, property, { configurable: true, get: () => value });
}

declare global {
  interface Window {
    /** Only in builds that run without a real device and its clouds. */
    simulator?: Simulator;
  }
}
