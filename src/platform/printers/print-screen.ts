import { inject } from '@angular/core';
import { Capacitor, registerPlugin } from '@capacitor/core';
import { Simulator } from '../simulator';

/** Where the device lets its user choose a printer. */
export abstract class PrintScreen {
  /** Takes a whole HTML document; settles once it is shown. */
  abstract open(page: string): Promise<void>;
}

/** Longer than this neither a picture or font nor an earlier page holds a page back. */
const LIMIT_MS = 3_000;

/** Prints from a frame out of sight, in which no script runs. */
export class BrowserPrintScreen extends PrintScreen {
  private frame: HTMLIFrameElement | undefined;

  async open(page: string): Promise<void> {
    // Some browsers read a frame until long after `print` has returned: it stays until the next one.
    this.frame?.remove();
    const frame = document.createElement('iframe');
    this.frame = frame;
    frame.setAttribute('sandbox', 'allow-same-origin allow-modals');
    frame.setAttribute('aria-hidden', 'true');
    frame.style.cssText = 'position: fixed; inline-size: 0; block-size: 0; border: 0; visibility: hidden';
    frame.srcdoc = page;
    const loaded = new Promise((resolve) => frame.addEventListener('load', resolve));
    document.body.append(frame);
    await withinLimit(loaded.then(() => frame.contentDocument?.fonts.ready));

    for (const picture of frame.contentDocument?.images ?? []) {
      if (!picture.complete || picture.naturalWidth === 0) picture.remove();
    }
    // The page hears of no key meanwhile, just as when it is printed itself.
    dispatchEvent(new Event('beforeprint'));
    frame.contentWindow?.print();
    dispatchEvent(new Event('afterprint'));
  }
}

function withinLimit(work: Promise<unknown>): Promise<unknown> {
  return Promise.race([work, new Promise((resolve) => setTimeout(resolve, LIMIT_MS))]);
}

interface AndroidPrintBridge {
  new_activity(page: string): void;
}

interface IosPrintPlugin {
  printDefaultiOS(page: { value: string }): Promise<unknown>;
  /** Draws the page as a JPEG, in base64. */
  htmlstringToBase64(page: { value: string }): Promise<{ value: string }>;
}

export const iosPrintPlugin = registerPlugin<IosPrintPlugin>('IosPrintPlugin');

/** The app's own bridges to the print screens of phones and tablets. */
export class NativePrintScreen extends PrintScreen {
  async open(page: string): Promise<void> {
    if (Capacitor.getPlatform() === 'ios') {
      // It may answer only when the user has closed the print screen, or never.
      await withinLimit(iosPrintPlugin.printDefaultiOS({ value: page }));
      return;
    }
    const { PrintHtml: bridge } = globalThis as { PrintHtml?: AndroidPrintBridge };
    if (!bridge) throw new Error('This device has no print screen.');
    bridge.new_activity(page);
  }
}

export class LocalPrintScreen extends BrowserPrintScreen {
  private readonly simulator = inject(Simulator);

  override open(page: string): Promise<void> {
    this.simulator.record('printScreen.open', page);
    return super.open(page);
  }
}
