/*
 * Renders the barcode as one-bit printer dots, turns those dots back into an image and decodes it,
 * which shows that the number survives printing.
 */
import { expect, it } from 'vitest';
import { BrowserPageRenderer } from '../../platform/printers/page-renderer';
import { rasterPicture } from '../../printing/outputs/raster-picture';
import { readCode } from '../read-qr-code.testing';
import { buildInvoiceBarcodeImage } from './invoice-barcode';

it('prints the long number of an offline sale on narrow paper so that a scanner can read it', async () => {
  const number = 'S20270101-4E4263-153';
  const page = `<body style="margin: 0"><img width="303" src="${buildInvoiceBarcodeImage(number) ?? ''}">`;
  const { width, height, dots } = await rasterPicture(await new BrowserPageRenderer().render(page));

  const paper = new ImageData(width, height);
  for (let dot = 0; dot < width * height; dot++) {
    // Eight dots share a byte, leftmost in the highest bit: dot 10 is in byte 1, under mask 0x80
    // >> 2 = 0x20.
    const isBlack = (dots[dot >> 3] ?? 0) & (0x80 >> (dot & 7));
    paper.data.fill(isBlack ? 0 : 255, dot * 4, dot * 4 + 3);
    // New image data is transparent, so black dots would vanish on the reader's white canvas
    // without this.
    paper.data[dot * 4 + 3] = 255;
  }
  expect(await readCode(await createImageBitmap(paper), 'Code128')).toBe(number);
});
