import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader';
import decoderUrl from '../../node_modules/zxing-wasm/dist/reader/zxing_reader.wasm' with { loader: 'file' };

/** Used by tests: reads the tax authority's QR code from a picture, like a customer's phone, and returns its values. */
export async function readQrCode(picture: HTMLImageElement | ImageBitmap): Promise<string[]> {
  const bytes = Uint8Array.from(atob(await readCode(picture, 'QRCode')), (character) =>
    character.charCodeAt(0),
  );
  const values: string[] = [];
  // Each value starts with two bytes: its number and its length.
  for (let at = 0; at < bytes.length; at += 2 + (bytes[at + 1] ?? 0)) {
    if (bytes[at] !== values.length + 1) throw new Error(`Value ${values.length + 1} is missing.`);
    values.push(new TextDecoder().decode(bytes.subarray(at + 2, at + 2 + (bytes[at + 1] ?? 0))));
  }
  return values;
}

/** Used by tests: returns the text of the barcode or QR code in a picture, or an empty string if there is none. */
export async function readCode(
  picture: HTMLImageElement | ImageBitmap,
  format: 'QRCode' | 'Code128',
): Promise<string> {
  const { width, height } = picture;
  const margin = 20;
  const view = new OffscreenCanvas(width + 2 * margin, height + 2 * margin).getContext('2d');
  if (!view) throw new Error('No canvas.');
  view.fillStyle = 'white';
  view.fillRect(0, 0, view.canvas.width, view.canvas.height);
  view.drawImage(picture, margin, margin, width, height);

  prepareZXingModule({ overrides: { locateFile: () => decoderUrl } });
  const pixels = view.getImageData(0, 0, view.canvas.width, view.canvas.height);
  const [code] = await readBarcodes(pixels, { formats: [format] });
  return code?.text ?? '';
}
