import { Capacitor } from '@capacitor/core';
import { openPageFrame } from './page-frame';
import { surepayPlugin } from './payment-device';
import { iosPrintPlugin } from './print-screen';

export interface PaintedPage {
  /** base64 without a prefix */
  readonly jpeg: string;
  /** that the page was laid out in, where the picture has another */
  readonly size?: { readonly width: number; readonly height: number };
}

/** Draws HTML documents for printers that take pictures only. */
export abstract class PagePainter {
  abstract paint(page: string): Promise<PaintedPage>;
  /** Fetches what painting needs, for when there is no network. */
  prepare(): Promise<unknown> {
    return Promise.resolve();
  }
}

/** The app's own plugins draw; that of payment devices does it on every Android device. */
export class NativePagePainter extends PagePainter {
  async paint(page: string): Promise<PaintedPage> {
    const isIos = Capacitor.getPlatform() === 'ios';
    const jpeg = isIos
      ? (await iosPrintPlugin.htmlstringToBase64({ value: page })).value
      : (await surepayPlugin.getBase64({ content: page })).base64;
    if (!jpeg) throw new Error('The page was not drawn.');
    return { jpeg };
  }
}

/** Pixels of a narrow receipt, and the dots that a printer has for them. */
const PAPER_WIDTH = 303;
const PAPER_DOTS = 360;

export class BrowserPagePainter extends PagePainter {
  async paint(page: string): Promise<PaintedPage> {
    const { domToCanvas } = await import('modern-screenshot');
    const { frame, sheet } = await openPageFrame(page, { width: PAPER_WIDTH, height: PAPER_WIDTH });
    try {
      const { documentElement: paper } = sheet;
      // What is wider than the paper is drawn smaller.
      const width = Math.max(PAPER_WIDTH, paper.scrollWidth);
      frame.style.inlineSize = `${width}px`;
      const height = Math.ceil(paper.getBoundingClientRect().height);
      const options = { width, height, scale: PAPER_DOTS / width, backgroundColor: '#fff' };
      const picture = await domToCanvas(paper, options);
      return {
        jpeg: picture.toDataURL('image/jpeg', 1).replace(/^.*,/, ''),
        size: { width: PAPER_WIDTH, height: (height * PAPER_WIDTH) / width },
      };
    } finally {
      frame.remove();
    }
  }

  override prepare(): Promise<unknown> {
    return import('modern-screenshot');
  }
}
