import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader';
import decoderUrl from '../../node_modules/zxing-wasm/dist/reader/zxing_reader.wasm' with { loader: 'file' };

/**
 * Reads the tax authority's QR code from a picture, as a customer's phone does, and returns the values in the code.
 * Only tests use this function.
 */
export async function readQrCode(picture: HTMLImageElement | ImageBitmap): Promise<string[]> {
  const bytes = Uint8Array.from(atob(await readCode(picture, 'QRCode')), (character) =>
    character.charCodeAt(0),
  );
  const values: string[] = [];
  // Two bytes precede each value: its number (1 to 5) and its length in bytes.
  for (let at = 0; at < bytes.length; at += 2 + (bytes[at + 1] ?? 0)) {
    if (bytes[at] !== values.length + 1) throw new Error(`The QR code lacks value ${values.length + 1}.`);
    values.push(new TextDecoder().decode(bytes.subarray(at + 2, at + 2 + (bytes[at + 1] ?? 0))));
  }
  return values;
}

/**
 * Returns the contents of the barcode or QR code in a picture, or an empty string if none is found. Only tests use this
 * function.
 */
export async function readCode(
  picture: HTMLImageElement | ImageBitmap,
  format: 'QRCode' | 'Code128',
): Promise<string> {
  const { width, height } = picture;
  const margin = 20;
  const view = new OffscreenCanvas(width + 2 * margin, height + 2 * margin).getContext('2d');
  if (!view) throw new Error('The browser created no canvas for reading the code.');
  view.fillStyle = 'white';
  view.fillRect(0, 0, view.canvas.width, view.canvas.height);
  view.drawImage(picture, margin, margin, width, height);

  prepareZXingModule({ overrides: { locateFile: () => decoderUrl } });
  const pixels = view.getImageData(0, 0, view.canvas.width, view.canvas.height);
  const [code] = await readBarcodes(pixels, { formats: [format] });
  return code?.text ?? '';
}
