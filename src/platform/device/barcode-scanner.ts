import { inject } from '@angular/core';
import decoderUrl from '../../../node_modules/zxing-wasm/dist/reader/zxing_reader.wasm' with {
  loader: 'file',
};
import { Simulator } from '../simulator';
import { Camera } from './camera';

/**
 * Reads barcodes and QR codes with the camera. While the camera is on, the app's pages are transparent, so that the
 * user sees the camera picture behind them.
 */
export abstract class BarcodeScanner {
  /**
   * Starts the camera and reports each scanned code to `onCode`. Resolves when the camera is running. If the device has
   * no camera, does nothing and resolves at once. Rejects if there is a camera, but it can't be used, for example
   * because the user hasn't allowed it.
   *
   * The camera picture appears behind the page, so the page is transparent and `body` has the class "camera-behind"
   * until `stop` is called. A code that stays in view is reported again and again, so call `pause` while you handle a
   * code.
   */
  abstract start(onCode: (code: string) => void): Promise<void>;
  abstract pause(): void;
  abstract resume(): void;
  abstract stop(): void;
}

type ReadCode = (video: HTMLVideoElement) => Promise<string | undefined>;

const millisecondsBetweenReads = 100;

export class CameraBarcodeScanner extends BarcodeScanner {
  private scan?: AbortController;
  private paused = false;

  async start(onCode: (code: string) => void): Promise<void> {
    this.stop();
    this.paused = false;
    const scan = (this.scan = new AbortController());
    const report = (code: string) => {
      if (!this.paused && !scan.signal.aborted) onCode(code);
    };
    try {
      await this.read(report, scan.signal);
    } catch (error) {
      // If the scanner was stopped while the camera was starting, this error is expected, so ignore it.
      if (scan.signal.aborted) return;
      scan.abort();
      if (!(error instanceof DOMException && error.name === 'NotFoundError')) throw error;
    }
  }

  pause(): void {
    this.paused = true;
  }

  resume(): void {
    this.paused = false;
  }

  stop(): void {
    this.scan?.abort();
  }

  /**
   * Starts to read codes, and passes them to `report` until `signal` is aborted. Resolves when the camera is running.
   */
  protected async read(report: (code: string) => void, signal: AbortSignal): Promise<void> {
    const [video, readCode] = await Promise.all([showCamera(signal), loadReader()]);
    void this.readUntilStopped(video, readCode, report, signal);
  }

  private async readUntilStopped(
    video: HTMLVideoElement,
    readCode: ReadCode,
    report: (code: string) => void,
    signal: AbortSignal,
  ): Promise<void> {
    while (!signal.aborted) {
      try {
        const code = this.paused ? undefined : await readCode(video);
        if (code !== undefined) report(code);
      } catch (error) {
        console.warn('A camera picture could not be read.', error);
      }
      await new Promise((resolve) => setTimeout(resolve, millisecondsBetweenReads));
    }
  }
}

const transparentPages = `
  body { background: transparent !important; }
  ion-content { --background: transparent !important; }
`;

async function showCamera(signal: AbortSignal): Promise<HTMLVideoElement> {
  const stream = await navigator.mediaDevices.getUserMedia({
    video: { facingMode: 'environment', width: { ideal: 1280 }, height: { ideal: 720 } },
  });
  const video = document.createElement('video');
  const style = document.createElement('style');
  const release = () => {
    for (const track of stream.getTracks()) track.stop();
    video.remove();
    style.remove();
    document.body.classList.remove('camera-behind');
  };
  // If the scanner was stopped while the user was still being asked for permission, turn the camera off again.
  if (signal.aborted) {
    release();
    return video;
  }
  signal.addEventListener('abort', release);

  style.textContent = transparentPages;
  video.style.cssText =
    'position: fixed; inset: 0; width: 100%; height: 100%; object-fit: cover; z-index: -1';
  // Without these two settings, some web views show the camera picture in their own video player.
  video.muted = true;
  video.playsInline = true;
  video.srcObject = stream;
  document.body.append(style, video);
  document.body.classList.add('camera-behind');
  await video.play();
  return video;
}

/**
 * Returns the browser's built-in barcode reader if it can read all types of codes that the app needs. Otherwise, loads
 * the barcode reader that comes with the app.
 */
async function loadReader(): Promise<ReadCode> {
  return (await nativeReader()) ?? (await bundledReader());
}

interface NativeDetector {
  detect(source: HTMLVideoElement): Promise<readonly { readonly rawValue: string }[]>;
}

interface NativeDetectorClass {
  new (options: { formats: readonly string[] }): NativeDetector;
  getSupportedFormats(): Promise<readonly string[]>;
}

async function nativeReader(): Promise<ReadCode | undefined> {
  const formats = ['ean_13', 'ean_8', 'upc_a', 'code_128', 'qr_code'];
  const { BarcodeDetector } = globalThis as { BarcodeDetector?: NativeDetectorClass };
  const supported = (await BarcodeDetector?.getSupportedFormats()) ?? [];
  if (!BarcodeDetector || formats.some((format) => !supported.includes(format))) return undefined;
  const detector = new BarcodeDetector({ formats });
  return async (video) => (await detector.detect(video))[0]?.rawValue;
}

async function bundledReader(): Promise<ReadCode> {
  const { prepareZXingModule, readBarcodes } = await import('zxing-wasm/reader');
  await prepareZXingModule({
    overrides: { locateFile: () => new URL(decoderUrl, document.baseURI).href },
    fireImmediately: true,
  });
  const canvas = new OffscreenCanvas(0, 0);
  const context = canvas.getContext('2d', { willReadFrequently: true });
  if (!context) throw new Error('The browser created no canvas for reading the camera picture.');
  return async (video) => {
    [canvas.width, canvas.height] = [video.videoWidth, video.videoHeight];
    context.drawImage(video, 0, 0);
    const [found] = await readBarcodes(context.getImageData(0, 0, canvas.width, canvas.height), {
      formats: ['EAN13', 'EAN8', 'UPCA', 'Code128', 'QRCode'],
      maxNumberOfSymbols: 1,
    });
    // A 12-digit barcode has the same bars as a 13-digit barcode that starts with 0. This barcode reader returns 13
    // digits, but shops store the barcode with 12 digits, so remove the 0.
    return found?.format === 'EAN13' ? found.text.replace(/^0/, '') : found?.text;
  };
}

/**
 * The scanner for development and tests. Calling `simulator.scan` simulates the scan of a code. If the device has a
 * camera, this class also reads codes with the camera.
 */
export class LocalBarcodeScanner extends CameraBarcodeScanner {
  private readonly simulator = inject(Simulator);
  private readonly camera = inject(Camera);

  protected override async read(report: (code: string) => void, signal: AbortSignal): Promise<void> {
    const simulated = this.simulator.codeScanned.subscribe(report);
    signal.addEventListener('abort', () => simulated.unsubscribe());
    if (await this.camera.isPresent()) await super.read(report, signal);
  }
}
