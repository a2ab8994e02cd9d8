import { openPageFrame } from '../../platform/printers/page-frame';
import { PAPER_WIDTH } from '../../platform/printers/page-painter';

/** Still readable. */
const SMALLEST_TEXT = 10;

/**
 * A narrow receipt on which no amount is cut off: where the shop’s text is too large for them, it gets smaller. Codes
 * keep their size. The page itself is changed, since some devices draw it by themselves.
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
