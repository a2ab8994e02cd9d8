/**
 * The series of Epson's receipt printers. The app passes the series to Epson's SDK when it connects to a printer. If a
 * printer's exact name isn't in this list, the app takes the first entry that is part of the name. For example, a
 * "TM-T88VI-i" gets "TM-T88", because that entry comes before "TM-T88VI".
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
