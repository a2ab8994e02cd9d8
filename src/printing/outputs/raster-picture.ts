import type { PaintedPage } from '../../platform/printers/page-painter';
import type { Raster } from './esc-pos';

/** Narrower pictures are drawn larger, to fill the paper. */
const FULL_WIDTH = 500;
const ENLARGEMENT = 1.2;
/** Darker is black. */
const THRESHOLD = 128;
/** Where neighbours differ by more, something ends: a letter, a line, a bar. Its thin strokes are light grey. */
const EDGE_CONTRAST = 96;
const EDGE_THRESHOLD = 160;
/** Then taps have their turn: the next sale has begun while the last one prints. */
const WORK_MS = 8;

/** As a receipt printer prints a picture: in black dots. */
export async function rasterPicture({ jpeg, size }: PaintedPage): Promise<Raster> {
  const picture = new Image();
  picture.src = `data:image/jpeg;base64,${jpeg}`;
  await picture.decode();
  const { width, height } = rasterSize(
    size ?? { width: picture.naturalWidth, height: picture.naturalHeight },
  );

  const view = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true });
  if (!view) throw new Error('This device can’t draw.');
  view.imageSmoothingQuality = 'high';
  view.fillStyle = 'white';
  view.fillRect(0, 0, width, height);
  // What was drawn for this paper keeps its sharp dots; a few rows stay white.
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
 * Letters and codes get a clean edge: dithered, a 1 reads as a 3. All else is shaded in Bill Atkinson's way, where three
 * quarters of what a dot is too dark or too light go to six neighbours.
 */
async function dither({ data, width, height }: ImageData): Promise<Uint8Array> {
  const greys = new Uint8ClampedArray(width * height);
  await eachRow(height, (row) => {
    for (let dot = row * width; dot < (row + 1) * width; dot++) greys[dot] = brightness(data, dot * 4);
  });

  const dots = new Uint8Array((width * height) / 8);
  // What each dot takes over from those before it. The last row has two more below it.
  const shares = new Float32Array(width * (height + 2));
  const hand = (share: number, column: number, row: number) => {
    const dot = row * width + column;
    if (column >= 0 && column < width) shares[dot] = (shares[dot] ?? 0) + share;
  };
  await eachRow(height, (row) => {
    for (let column = 0; column < width; column++) {
      const dot = row * width + column;
      const grey = greys[dot] ?? 0;
      const isEdge = contrastAround(column, row, greys, width) > EDGE_CONTRAST;
      const value = isEdge ? grey : grey + (shares[dot] ?? 0);
      const isBlack = value < (isEdge ? EDGE_THRESHOLD : THRESHOLD);
      if (isBlack) dots[dot >> 3] = (dots[dot >> 3] ?? 0) | (0x80 >> (dot & 7));
      if (isEdge) continue;

      const share = (value - (isBlack ? 0 : 255)) / 8;
      hand(share, column + 1, row);
      hand(share, column + 2, row);
      hand(share, column - 1, row + 1);
      hand(share, column, row + 1);
      hand(share, column + 1, row + 1);
      hand(share, column, row + 2);
    }
  });
  return dots;
}

/** Between taps: they have their turn after a few rows. */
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

/** How far the lightest and the darkest of a dot and its eight neighbours are apart. */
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
