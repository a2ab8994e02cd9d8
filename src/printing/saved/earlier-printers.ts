/*
 * Converts two older stored printer formats into a `SavedPrinter`, and both conversions end in a
 * shared step that derives a missing Epson `target` from the connection type and address.
 */
import { PrinterConnectionType } from '../../core/app-constants';
import type { ConnectedPrinter, LegacyBluetoothPrinter } from './connected-printer';
import { isEpsonPrinter, type SavedPrinter } from './saved-printer';

export function fromConnectedPrinter(earlier: ConnectedPrinter): SavedPrinter {
  const { connectionType, printerModel, printerPid: pid, printerVid: vid } = earlier;
  // `||` also skips empty strings, which `??` would keep, so a USB printer with an empty MAC
  // address and no other address gets `undefined`.
  const printerAddress =
    earlier.printerIpAddress || earlier.printerAddress || earlier.printerMACAddress || undefined;
  return withTarget({
    connectionType,
    printerAddress,
    printerModel,
    printerName: earlier.printerName || printerModel,
    pid,
    vid,
  });
}

export function fromLegacyBluetoothPrinter(earlier: LegacyBluetoothPrinter): SavedPrinter {
  const { ipAddress, bdAddress, printerSeries, deviceName, target } = earlier;
  // A missing or empty `ipAddress` means Bluetooth, and this choice also decides the prefix that
  // `withTarget` puts before the address.
  return withTarget({
    connectionType: ipAddress ? PrinterConnectionType.ETHERNET : PrinterConnectionType.BLUETOOTH,
    printerAddress: ipAddress || bdAddress,
    printerModel: printerSeries,
    printerName: deviceName,
    target,
  });
}

/**
 * Adds the `target` to an Epson printer that was saved without it. The `target` is the address that Epson's SDK needs
 * to connect, such as "TCP:192.168.1.20".
 */
function withTarget(printer: SavedPrinter): SavedPrinter {
  const { connectionType, printerAddress, target } = printer;
  // A stored `target` is kept as it is, and without an address there is nothing to build one from.
  if (target || !printerAddress || !isEpsonPrinter(printer)) return printer;
  const way = connectionType === PrinterConnectionType.ETHERNET ? 'TCP' : 'BT';
  return { ...printer, target: `${way}:${printerAddress}` };
}
