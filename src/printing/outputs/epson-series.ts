/**
 * The series of Epson's receipt printers. `epsonSeriesOf` looks for a series that is equal to the device name, and
 * otherwise for the first series in this list that the device name contains. So "TM-T88VI" belongs to the series
 * "TM-T88VI", but "TM-T88VI-i" belongs to "TM-T88".
 */
const printerSeriesList = [
  'TM-M10',
  'TM-M30',
  'TM-P20',
  'TM-P60',
  'TM-P60II',
  'TM-P80',
  'TM-T20',
  'TM-T60',
  'TM-T70',
  'TM-T81',
  'TM-T82',
  'TM-T83',
  'TM-T88',
  'TM-T88VI',
  'TM-T90',
  'TM-T90KP',
  'TM-U220',
  'TM-U330',
  'TM-L90',
  'TM-H6000',
];

export function epsonSeriesOf(deviceName = ''): string | undefined {
  const name = deviceName.toUpperCase();
  return (
    printerSeriesList.find((series) => series === name) ??
    printerSeriesList.find((series) => name.includes(series))
  );
}
