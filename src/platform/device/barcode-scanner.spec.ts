/*
 * Runs `CameraBarcodeScanner` on a fake camera: `cameraShowing` draws a generated barcode on a
 * canvas and returns the canvas stream from `getUserMedia`. The tests cover reading, pausing, a
 * failed read, and stopping at two moments during the start. They share one scanner, so it is
 * stopped after each test.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { prepareZXingModule, writeBarcode, type WriteInputBarcodeFormat } from 'zxing-wasm/writer';
import writerUrl from '../../../node_modules/zxing-wasm/dist/writer/zxing_writer.wasm' with {
  loader: 'file',
};
import { expectInConsole } from '../../core/console.testing';
import { CameraBarcodeScanner } from './barcode-scanner';

const scanner = new CameraBarcodeScanner();

afterEach(() => {
  scanner.stop();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

// The bundled reader returns the UPC-A code as 13 digits, "0036000291452". The scanner removes one
// leading 0, which gives the 12 digits expected here.
it.each<[WriteInputBarcodeFormat, string]>([
  ['EAN13', '6281007012348'],
  ['EAN8', '96385074'],
  ['UPCA', '036000291452'],
  ['Code128', 'TSHIRT-BLUE-XL'],
  ['QRCode', 'https://shop.example/قهوة'],
])('reads a barcode of type %s with the camera', async (format, text) => {
  const stream = await cameraShowing(format, text);
  // A code that stays in view is reported repeatedly. Only the first call of `resolve` counts, so
  // the repeats do no harm.
  const seen = Promise.withResolvers<string>();
  await scanner.start(seen.resolve);
  expect(await seen.promise).toBe(text);

  scanner.stop();
  expect(document.querySelector('video')).toBeNull();
  expect(stream.getTracks().map(({ readyState }) => readyState)).toEqual(['ended']);
});

it('reports no codes while the barcode scanner is paused', async () => {
  // Only `setTimeout` is faked, so the `setInterval` that redraws the camera picture keeps
  // running. `shouldAdvanceTime` moves the fake clock along with real time, so the scanner's waits
  // between reads still end by themselves.
  vi.useFakeTimers({ toFake: ['setTimeout'], shouldAdvanceTime: true });
  await cameraShowing('EAN8', '96385074');
  const codes: string[] = [];
  let goOn = (): void => undefined;
  await scanner.start((code) => {
    codes.push(code);
    scanner.pause();
    goOn();
  });
  await new Promise<void>((resolve) => (goOn = resolve));
  // One second covers about ten rounds of the scanner's 100 ms wait, so a code that got past the
  // pause would show up as a second entry.
  await vi.advanceTimersByTimeAsync(1_000);
  expect(codes).toHaveLength(1);

  scanner.resume();
  await new Promise<void>((resolve) => (goOn = resolve));
  expect(codes).toHaveLength(2);
});

it('continues scanning with the next camera picture if one picture can’t be read', async () => {
  expectInConsole('A camera picture could not be read.');
  await cameraShowing('EAN8', '96385074');
  // The first call rejects and later calls find the code, so the test only passes if the read loop
  // survives the error.
  const detect = vi
    .fn()
    .mockResolvedValue([{ rawValue: '96385074' }])
    .mockRejectedValueOnce(new Error('No frame'));
  // The scanner uses the browser's detector only if it supports all five formats. With one
  // missing, it would load the bundled reader and never call `detect`.
  const formats = ['ean_13', 'ean_8', 'upc_a', 'code_128', 'qr_code'];
  class BarcodeDetector {
    static readonly getSupportedFormats = () => Promise.resolve(formats);
    readonly detect = detect;
  }
  vi.stubGlobal('BarcodeDetector', BarcodeDetector);
  const seen = Promise.withResolvers<string>();
  await scanner.start(seen.resolve);
  expect(await seen.promise).toBe('96385074');
});

it('turns the camera off if the barcode scanner was stopped before the user allowed access to the camera', async () => {
  const stream = await cameraShowing('EAN8', '96385074');
  const permission = Promise.withResolvers<MediaStream>();
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockReturnValue(permission.promise);
  // `start` has already asked for the camera when it returns its promise, so `stop` runs while the
  // permission is still pending.
  const started = scanner.start(() => expect.fail('Nothing may be read after the stop.'));
  scanner.stop();
  permission.resolve(stream);
  await started;
  expect(stream.getTracks().map(({ readyState }) => readyState)).toEqual(['ended']);
});

it('reports no error if the barcode scanner is stopped while the camera is starting', async () => {
  await cameraShowing('EAN8', '96385074');
  // The observer fires as soon as the video is added to the page, while `play` is still pending.
  // Removing the video then can make `play` reject, and `start` has to ignore that error.
  const arrival = new MutationObserver(() => scanner.stop());
  arrival.observe(document.body, { childList: true });
  await expect(scanner.start(() => undefined)).resolves.toBeUndefined();
  arrival.disconnect();
});

async function cameraShowing(format: WriteInputBarcodeFormat, text: string): Promise<MediaStream> {
  // Loads the writer's WebAssembly file from the test bundle instead of the library's default
  // location.
  prepareZXingModule({ overrides: { locateFile: () => new URL(writerUrl, document.baseURI).href } });
  const { image, error } = await writeBarcode(text, { format, scale: 4 });
  if (!image) throw new Error(error);
  const picture = await createImageBitmap(image);
  const canvas = document.createElement('canvas');
  [canvas.width, canvas.height] = [1280, 720];
  const context = canvas.getContext('2d');
  const draw = () => {
    if (!context) return;
    context.fillStyle = '#ddd';
    context.fillRect(0, 0, canvas.width, canvas.height);
    context.drawImage(picture, 300, 200);
  };
  draw();
  const stream = canvas.captureStream();
  // The fake camera sends no frames while its picture stays the same, so draw the picture again and again.
  const frames = setInterval(draw, 50);
  stream.getVideoTracks()[0]?.addEventListener('ended', () => clearInterval(frames));
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockResolvedValue(stream);
  return stream;
}
