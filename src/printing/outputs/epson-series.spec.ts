/*
 * Checks which Epson series a device name leads to, whatever its case.
 */
import { expect, it } from 'vitest';
import { epsonSeriesOf } from './epson-series';

// Without the exact comparison first, "tm-t88vi" would give "TM-T88".
it.each([
  ['tm-t88vi', 'TM-T88VI'],
  ['TM-T88VI-i', 'TM-T88'],
  ['Kitchen TM-m30', 'TM-M30'],
  ['Receipts', undefined],
  [undefined, undefined],
])('finds the Epson series in the device name "%s": %s', (deviceName, series) => {
  expect(epsonSeriesOf(deviceName)).toBe(series);
});
