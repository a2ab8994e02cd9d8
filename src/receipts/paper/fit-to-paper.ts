import { openPageFrame } from '../../platform/printers/page-frame';
import { PAPER_WIDTH } from '../../platform/printers/page-renderer';

/** The smallest text size that is still readable, in pixels. */
const SMALLEST_TEXT = 10;

/**
 * Reduces the text size of a narrow receipt until no amount is cut off. Barcodes and QR codes keep their size. Returns
 * the HTML with the new text size, because payment devices print from the HTML instead of from a picture.
 */
export async function fitToPaper(page: string): Promise<string> {
  const { frame, sheet } = await openPageFrame(page, { width: PAPER_WIDTH, height: PAPER_WIDTH });
  try {
    const { documentElement: paper, body } = sheet;
    const isCutOff = () => paper.scrollWidth > PAPER_WIDTH;
    if (!isCutOff()) return page;
    let textSize = parseFloat(body.style.getPropertyValue('--text-size'));
    while (isCutOff() && textSize > SMALLEST_TEXT) {
      textSize -= 1;
      body.style.setProperty('--text-size', `${textSize}px`);
    }
    return `<!doctype html>\n${paper.outerHTML}`;
  } finally {
    frame.remove();
  }
}
