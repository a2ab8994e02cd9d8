/*
 * Starts a Chromium browser whose camera plays a generated video of a barcode, so that tests can
 * scan without hardware. The barcode is drawn as one row of pixels, repeated to fill a frame and
 * written to a file that the browser reads at launch.
 */
import { readFile, writeFile } from 'node:fs/promises';
import type { BrowserContext, PlaywrightWorkerArgs, TestInfo } from '@playwright/test';
import { prepareZXingModule, writeBarcode } from 'zxing-wasm/writer';
import { findChromium } from '../tools/find-chromium';

const [width, height] = [640, 480];

/** Starts a browser whose camera shows a barcode. */
export async function openDeviceWithBarcode(
  code: string,
  test: TestInfo,
  { chromium }: PlaywrightWorkerArgs['playwright'],
): Promise<BrowserContext> {
  const film = test.outputPath('barcode.y4m');
  await writeFile(film, await createBarcodeVideo(code));
  const browser = await chromium.launch({
    executablePath: findChromium(),
    args: [
      '--use-fake-device-for-media-stream',
      '--use-fake-ui-for-media-stream',
      `--use-file-for-fake-video-capture=${film}`,
    ],
  });
  const device = await browser.newContext({ viewport: { width: 390, height: 844 } });
  // The caller gets only the context, so closing it must also end the browser.
  device.on('close', () => void browser.close());
  return device;
}

/** Creates a video with a single frame, which shows the barcode. The fake camera repeats this frame. */
async function createBarcodeVideo(code: string): Promise<Buffer> {
  const writer = await readFile('node_modules/zxing-wasm/dist/writer/zxing_writer.wasm');
  prepareZXingModule({ overrides: { wasmBinary: new Uint8Array(writer).buffer } });
  const { symbol, error } = await writeBarcode(code, { format: 'EAN13' });
  if (error) throw new Error(error);

  // Whole-number scaling keeps all bars exact. A symbol 100 wide gets scale 5 and margin 70.
  const scale = Math.floor((width * 0.8) / symbol.width);
  const margin = Math.floor((width - symbol.width * scale) / 2);
  const bars = symbol.data.subarray(0, symbol.width);
  // Positions outside the symbol have no bar and become white (255).
  const row = Buffer.from(
    Array.from({ length: width }, (_, x) => bars[Math.floor((x - margin) / scale)] ?? 255),
  );
  const brightness = Buffer.concat(Array.from({ length: height }, () => row));
  // Two quarter-size colour planes; 128 means no colour.
  const colour = Buffer.alloc((width * height) / 2, 128);
  return Buffer.concat([
    Buffer.from(`YUV4MPEG2 W${width} H${height} F10:1 C420jpeg\nFRAME\n`),
    brightness,
    colour,
  ]);
}
