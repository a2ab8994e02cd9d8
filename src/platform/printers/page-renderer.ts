import { Capacitor } from '@capacitor/core';
import { surepayPlugin } from '../device/payment-device';
import { openPageFrame } from './page-frame';
import { iosPrintPlugin } from './print-dialog';

export interface RenderedPage {
  /** The picture in base64, without the prefix of a data URL. */
  readonly jpeg: string;
  /**
   * The size of the page in CSS pixels. If this field is missing, the page is as large as the picture in `jpeg`: each
   * pixel of the picture is one CSS pixel.
   */
  readonly size?: { readonly width: number; readonly height: number };
}

/** Converts HTML documents into pictures, for printers that can only print pictures. */
export abstract class PageRenderer {
  abstract render(page: string): Promise<RenderedPage>;
}

/**
 * Converts an HTML document into a picture with the app's own native plugins. On Android, the plugin for Surepay card
 * terminals does the conversion, even if the device has no such terminal.
 */
export class NativePagePainter extends PageRenderer {
  async render(page: string): Promise<RenderedPage> {
    const isIos = Capacitor.getPlatform() === 'ios';
    const jpeg = isIos
      ? (await iosPrintPlugin.htmlstringToBase64({ value: page })).value
      : (await surepayPlugin.getBase64({ content: page })).base64;
    if (!jpeg) throw new Error('The plugin returned no picture of the document to be printed.');
    return { jpeg };
  }
}

/** The width of a narrow receipt: `PAPER_WIDTH` in CSS pixels of the page, and `PAPER_DOTS` in dots of the printer. */
export const PAPER_WIDTH = 303;
export const PAPER_DOTS = 360;

/**
 * Converts an HTML document into a JPEG in the browser. Images that the document loads from a URL are missing from the
 * JPEG, so embed them in the document as data URLs.
 */
export class BrowserPageRenderer extends PageRenderer {
  async render(page: string): Promise<RenderedPage> {
    const { frame, sheet } = await openPageFrame(page, { width: PAPER_WIDTH, height: PAPER_WIDTH });
    try {
      const { documentElement: paper } = sheet;
      // If the page is wider than the paper, lay out the page at its full width. The picture of the page is then scaled
      // down to fit the paper.
      const width = Math.max(PAPER_WIDTH, paper.scrollWidth);
      frame.style.inlineSize = `${width}px`;
      const height = Math.ceil(paper.getBoundingClientRect().height);
      const picture = await drawnAt(PAPER_DOTS / width, paper, { width, height });
      return {
        jpeg: picture.toDataURL('image/jpeg', 1).replace(/^.*,/, ''),
        size: { width: PAPER_WIDTH, height: (height * PAPER_WIDTH) / width },
      };
    } finally {
      frame.remove();
    }
  }
}

async function drawnAt(
  scale: number,
  paper: HTMLElement,
  { width, height }: { readonly width: number; readonly height: number },
): Promise<HTMLCanvasElement> {
  const markup = new XMLSerializer().serializeToString(paper);
  const picture = new Image();
  picture.src = `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">` +
      `<foreignObject width="100%" height="100%">${markup}</foreignObject></svg>`,
  )}`;
  await picture.decode();

  const canvas = document.createElement('canvas');
  canvas.width = Math.round(width * scale);
  canvas.height = Math.round(height * scale);
  const view = canvas.getContext('2d');
  if (!view) throw new Error('The browser created no canvas for the document to be printed.');
  view.fillStyle = 'white';
  view.fillRect(0, 0, canvas.width, canvas.height);
  view.drawImage(picture, 0, 0, canvas.width, canvas.height);
  return canvas;
}
