/**
 * A black and white picture for a receipt printer. The dots are stored row by row, with eight dots in each byte. A bit
 * with the value 1 is a black dot.
 */
export interface Raster {
  /** The width of the picture in dots. Always a multiple of 8, because each byte holds 8 dots. */
  readonly width: number;
  readonly height: number;
  readonly dots: Uint8Array;
}

/** The ESC/POS commands that the app sends to network printers. */
const command = {
  initialise: [0x1b, 0x40],
  centre: [0x1b, 0x61, 1],
  usualFont: [0x1b, 0x4d, 0],
  smallFont: [0x1b, 0x4d, 1],
  underline: (isOn: boolean) => [0x1b, 0x2d, Number(isOn)],
  bold: (isOn: boolean) => [0x1b, 0x45, Number(isOn)],
  newLine: [0x0a],
  cut: [0x1d, 0x56, 0],
  raster: ({ width, height }: Raster) => [0x1d, 0x76, 0x30, 0, ...word(width / 8), ...word(height)],
};

/**
 * The maximum height of a picture, in rows of dots. Some printers can't store a taller picture and print garbage
 * instead. So a taller picture is sent in several parts, which the printer prints without a gap.
 */
const PART_ROWS = 960;

const feedAndCut = [...Array.from({ length: 5 }, () => command.newLine).flat(), ...command.cut];

export function pictureJob(raster: Raster): Uint8Array<ArrayBuffer> {
  const pictures = partsOf(raster).flatMap((part) => [command.raster(part), part.dots]);
  return joined([command.initialise, command.centre, ...pictures, feedAndCut]);
}

export function testJob(address: string): Uint8Array<ArrayBuffer> {
  return Uint8Array.from([
    ...command.initialise,
    ...command.centre,
    ...command.newLine,
    ...command.usualFont,
    ...command.underline(true),
    ...command.bold(true),
    ...bytesOf('Velmo'),
    ...command.bold(false),
    ...line(' POS App V1'),
    ...command.underline(false),
    ...command.newLine,
    ...line('Congratulation, Epson Ethernet print success'),
    ...command.smallFont,
    ...line(`IP : ${address}`),
    ...line('Port : 9100'),
    ...feedAndCut,
  ]);
}

function partsOf({ width, height, dots }: Raster): readonly Raster[] {
  const rowBytes = width / 8;
  return Array.from({ length: Math.ceil(height / PART_ROWS) }, (_, part) => {
    const start = part * PART_ROWS;
    const end = Math.min(start + PART_ROWS, height);
    return { width, height: end - start, dots: dots.subarray(start * rowBytes, end * rowBytes) };
  });
}

function joined(pieces: readonly ArrayLike<number>[]): Uint8Array<ArrayBuffer> {
  const whole = new Uint8Array(pieces.reduce((sum, { length }) => sum + length, 0));
  let at = 0;
  for (const piece of pieces) {
    whole.set(piece, at);
    at += piece.length;
  }
  return whole;
}

function line(content: string): number[] {
  return [...bytesOf(content), ...command.newLine];
}

function bytesOf(content: string): number[] {
  return [...new TextEncoder().encode(content)];
}

/** Splits a 16-bit number into two bytes, the low byte first. */
function word(value: number): number[] {
  return [value & 0xff, value >> 8];
}
