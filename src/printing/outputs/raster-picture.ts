import type { PaintedPage } from '../../platform/printers/page-painter';
import type { Raster } from './esc-pos';

/** Narrower pictures are drawn larger, to fill the paper. */
const FULL_WIDTH = 500;
const ENLARGEMENT = 1.2;
/** Darker is black. */
const THRESHOLD = 128;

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
  return { width, height, dots: dither(view.getImageData(0, 0, width, height)) };
}

export function rasterSize(size: { readonly width: number; readonly height: number }) {
  const factor = size.width < FULL_WIDTH ? ENLARGEMENT : 1;
  const wholeBytes = (length: number) => Math.floor(Math.round(length * factor) / 8) * 8;
  return { width: wholeBytes(size.width), height: wholeBytes(size.height) };
}

/** Bill Atkinson's way: three quarters of what a dot is too dark or too light go to six neighbours. */
export function dither({ data, width, height }: Pick<ImageData, 'data' | 'width' | 'height'>): Uint8Array {
  const brightness = new Float32Array(width * height + 2 * width);
  for (let dot = 0; dot < width * height; dot++) {
    const [red = 0, green = 0, blue = 0] = data.subarray(dot * 4, dot * 4 + 3);
    brightness[dot] = 0.299 * red + 0.587 * green + 0.114 * blue;
  }

  const dots = new Uint8Array((width * height) / 8);
  for (let dot = 0; dot < width * height; dot++) {
    const value = brightness[dot] ?? 0;
    const isBlack = value < THRESHOLD;
    if (isBlack) dots[dot >> 3] = (dots[dot >> 3] ?? 0) | (0x80 >> (dot & 7));

    const share = (value - (isBlack ? 0 : 255)) / 8;
    const column = dot % width;
    const spread = (right: number, down: number) => {
      const isInside = column + right >= 0 && column + right < width;
      const neighbour = dot + right + down * width;
      if (isInside) brightness[neighbour] = (brightness[neighbour] ?? 0) + share;
    };
    spread(1, 0);
    spread(2, 0);
    spread(-1, 1);
    spread(0, 1);
    spread(1, 1);
    spread(0, 2);
  }
  return dots;
}
