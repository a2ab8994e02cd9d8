import { inject } from '@angular/core';
import { Capacitor, registerPlugin } from '@capacitor/core';
import { Simulator } from '../simulator';

export abstract class PrintDialog {
  /** Opens the print dialog for an HTML document. Resolves when the dialog is shown. */
  abstract open(page: string): Promise<void>;
}

/**
 * How long the app waits for the images and fonts of a page before it prints the page without them. On iOS, this is
 * also how long the app waits for an answer from the plugin that opens the print dialog, because the plugin may never
 * answer.
 */
const LIMIT_MS = 3_000;

/** Prints an HTML document from a hidden frame. Scripts in the document don't run. */
export class BrowserPrintScreen extends PrintDialog {
  private frame: HTMLIFrameElement | undefined;

  async open(page: string): Promise<void> {
    // Remove the frame of the previous printout only now, because some browsers still read the frame long after
    // `print` has returned.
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
    // Dispatch "beforeprint" and "afterprint" on the app's window, too, because the browser sends them only to the
    // frame that contains the document. `ScannerTyping` needs both events: between them, it collects the codes that the
    // cashier scans while the print dialog is open.
    dispatchEvent(new Event('beforeprint'));
    try {
      frame.contentWindow?.print();
    } finally {
      dispatchEvent(new Event('afterprint'));
    }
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
  /** Takes an HTML document and returns a picture of it: a JPEG in base64. */
  htmlstringToBase64(page: { value: string }): Promise<{ value: string }>;
}

export const iosPrintPlugin = registerPlugin<IosPrintPlugin>('IosPrintPlugin');

/** Opens the print dialogs of phones and tablets through the app's own plugins. */
export class NativePrintScreen extends PrintDialog {
  async open(page: string): Promise<void> {
    if (Capacitor.getPlatform() === 'ios') {
      // Limit how long the app waits for the plugin. The plugin may not answer until the user closes the print dialog,
      // and sometimes it doesn't answer at all.
      await withinLimit(iosPrintPlugin.printDefaultiOS({ value: page }));
      return;
    }
    const { PrintHtml: bridge } = globalThis as { PrintHtml?: AndroidPrintBridge };
    if (!bridge) throw new Error('This device has no print dialog.');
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
