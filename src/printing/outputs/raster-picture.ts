import type { RenderedPage } from '../../platform/printers/page-renderer';
import type { Raster } from './esc-pos';

/**
 * A picture that is narrower than `FULL_WIDTH` pixels doesn't fill the width of the paper, so it is enlarged by the
 * factor `ENLARGEMENT`.
 */
const FULL_WIDTH = 500;
const ENLARGEMENT = 1.2;
/** Pixels that are darker than this (0 is black, 255 is white) become black dots. */
const THRESHOLD = 128;
/**
 * These limits detect the edges of letters and barcodes, so that thin grey strokes are printed in black. A pixel
 * belongs to an edge if the brightness around it varies by more than `EDGE_CONTRAST`. At an edge, every pixel darker
 * than `EDGE_THRESHOLD` becomes black. Elsewhere, a pixel has to be darker than the lower `THRESHOLD`.
 */
const EDGE_CONTRAST = 96;
const EDGE_THRESHOLD = 160;
/**
 * How long the conversion of a picture runs before it pauses, in milliseconds. The pauses let the app react to taps,
 * because the cashier may already be selling to the next customer.
 */
const WORK_MS = 8;

/** Converts a picture to the black dots that a receipt printer prints. */
export async function rasterPicture({ jpeg, size }: RenderedPage): Promise<Raster> {
  const picture = new Image();
  picture.src = `data:image/jpeg;base64,${jpeg}`;
  await picture.decode();
  const { width, height } = rasterSize(
    size ?? { width: picture.naturalWidth, height: picture.naturalHeight },
  );

  const view = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true });
  if (!view) throw new Error('The browser created no canvas for the picture to be printed.');
  view.imageSmoothingQuality = 'high';
  view.fillStyle = 'white';
  view.fillRect(0, 0, width, height);
  // If the picture fits the canvas, draw it without scaling, so that its dots stay sharp. If the picture is shorter
  // than the canvas, the rows below it stay white.
  const fits = picture.naturalWidth === width && picture.naturalHeight <= height;
  view.drawImage(picture, 0, 0, width, fits ? picture.naturalHeight : height);
  return { width, height, dots: await dither(view.getImageData(0, 0, width, height)) };
}

function rasterSize(size: { readonly width: number; readonly height: number }) {
  const factor = size.width < FULL_WIDTH ? ENLARGEMENT : 1;
  const wholeBytes = (length: number) => Math.floor(Math.round(length * factor) / 8) * 8;
  return { width: wholeBytes(size.width), height: wholeBytes(size.height) };
}

/**
 * Converts grey pixels to black and white dots. Atkinson's dithering algorithm turns grey areas into a pattern of dots:
 * it passes three quarters of each dot's rounding error on to six neighbours. The edges of letters and barcodes aren't
 * dithered, because the pattern would make them hard to read.
 */
async function dither({ data, width, height }: ImageData): Promise<Uint8Array> {
  const greys = new Uint8ClampedArray(width * height);
  await eachRow(height, (row) => {
    for (let dot = row * width; dot < (row + 1) * width; dot++) greys[dot] = brightness(data, dot * 4);
  });

  const dots = new Uint8Array((width * height) / 8);
  // The rounding errors for dithering: when a dot is rounded to black or white, the error is passed on to later dots.
  // The array has two more rows than the picture, because the last row also passes its errors on to the next two.
  const errors = new Float32Array(width * (height + 2));
  const passOn = (share: number, column: number, row: number) => {
    const dot = row * width + column;
    if (column >= 0 && column < width) errors[dot] = (errors[dot] ?? 0) + share;
  };
  await eachRow(height, (row) => {
    for (let column = 0; column < width; column++) {
      const dot = row * width + column;
      const grey = greys[dot] ?? 0;
      const isEdge = contrastAround(column, row, greys, width) > EDGE_CONTRAST;
      const value = isEdge ? grey : grey + (errors[dot] ?? 0);
      const isBlack = value < (isEdge ? EDGE_THRESHOLD : THRESHOLD);
      if (isBlack) dots[dot >> 3] = (dots[dot >> 3] ?? 0) | (0x80 >> (dot & 7));
      if (isEdge) continue;

      const share = (value - (isBlack ? 0 : 255)) / 8;
      passOn(share, column + 1, row);
      passOn(share, column + 2, row);
      passOn(share, column - 1, row + 1);
      passOn(share, column, row + 1);
      passOn(share, column + 1, row + 1);
      passOn(share, column, row + 2);
    }
  });
  return dots;
}

/** Calls `work` for each row. Pauses regularly, so that the app can react to taps. */
async function eachRow(height: number, work: (row: number) => void): Promise<void> {
  let begun = performance.now();
  for (let row = 0; row < height; row++) {
    if (performance.now() - begun > WORK_MS) {
      await new Promise((resolve) => setTimeout(resolve));
      begun = performance.now();
    }
    work(row);
  }
}

/**
 * Returns how strongly the brightness varies around a dot. This is the difference between the lightest and the darkest
 * of nine dots: the dot itself and its eight neighbours.
 */
function contrastAround(column: number, row: number, greys: Uint8ClampedArray, width: number): number {
  const [first, last] = [Math.max(0, column - 1), Math.min(width - 1, column + 1)];
  let [darkest, lightest] = [255, 0];
  for (let above = (row - 1) * width; above <= (row + 1) * width; above += width) {
    for (let dot = above + first; dot <= above + last; dot++) {
      const grey = greys[dot];
      if (grey === undefined) continue;
      if (grey < darkest) darkest = grey;
      if (grey > lightest) lightest = grey;
    }
  }
  return lightest - darkest;
}

function brightness(data: ImageData['data'], at: number): number {
  return 0.299 * (data[at] ?? 0) + 0.587 * (data[at + 1] ?? 0) + 0.114 * (data[at + 2] ?? 0);
}
