import { PrinterConnectionType } from '../../core/app-constants';
import type { DevicePlatform } from '../../platform/device/device';

const { BLUETOOTH, ETHERNET } = PrinterConnectionType;

export interface PrinterModel {
  readonly name: string;
  /**
   * The ways in which this model can be connected, with the usual one first. The list is empty for Epson printers,
   * because Epson's own search finds out how they are connected.
   */
  readonly connections: readonly PrinterConnectionType[];
  readonly isAndroidOnly?: boolean;
}

const models: readonly PrinterModel[] = [
  { name: 'Sunmi v2', connections: [BLUETOOTH], isAndroidOnly: true },
  { name: 'Sunmi v2 Pro', connections: [BLUETOOTH], isAndroidOnly: true },
  { name: 'Sunmi d2 mini', connections: [BLUETOOTH], isAndroidOnly: true },
  { name: 'Epson TM-M30 Series', connections: [] },
  { name: 'Epson TM-T20 Series', connections: [] },
  { name: 'TA Printer', connections: [ETHERNET] },
  { name: 'Citypos - Mini Printer CP-P100U', connections: [BLUETOOTH, ETHERNET] },
  { name: 'Aibecy LU-H815-4', connections: [BLUETOOTH, ETHERNET] },
];

export function printerModelsFor(platform: DevicePlatform): readonly PrinterModel[] {
  return platform === 'ios' ? models.filter(({ isAndroidOnly }) => !isAndroidOnly) : models;
}
