import { domToCanvas } from 'modern-screenshot';
import { openPageFrame } from '../../platform/printers/page-frame';
import { type PicturePage, picturePdf } from './picture-pdf';

/** The size of an A4 sheet in CSS pixels, at 96 pixels per inch. */
const SHEET = { width: 794, height: 1123 };
const PIXEL_RATIO = 2;

/** Converts a complete HTML document to a PDF file with A4 pages. Scripts in the document don't run. */
export async function pageToPdf(page: string): Promise<Blob> {
  const { frame, sheet } = await openPageFrame(page, SHEET);
  try {
    // Centre the receipt, because receipts are narrower than an A4 sheet.
    sheet.body.style.marginInline = 'auto';
    const picture = await domToCanvas(sheet.documentElement, { scale: PIXEL_RATIO, backgroundColor: '#fff' });
    return picturePdf(await Promise.all(sheetsOf(picture)));
  } finally {
    frame.remove();
  }
}

function sheetsOf(picture: HTMLCanvasElement): Promise<PicturePage>[] {
  const sheets: Promise<PicturePage>[] = [];
  for (let top = 0; top < picture.height;) {
    const end = sheetEnd(picture, top);
    sheets.push(sheetOf(picture, top, end - top));
    top = end;
  }
  return sheets;
}

/**
 * Returns the pixel row of `picture` at which a page of the PDF file ends. The page starts at the pixel row `top`. If
 * possible, it ends at a blank row, so that no line of text is cut in half.
 */
function sheetEnd(picture: HTMLCanvasElement, top: number): number {
  const full = top + SHEET.height * PIXEL_RATIO;
  if (full >= picture.height) return picture.height;
  const searched = 200 * PIXEL_RATIO;
  const pixels = picture.getContext('2d')?.getImageData(0, full - searched, picture.width, searched).data;
  for (let row = searched - 1; pixels && row > 0; row--) {
    const line = pixels.subarray(row * picture.width * 4, (row + 1) * picture.width * 4);
    if (line.every((value) => value === 255)) return full - searched + row;
  }
  return full;
}

async function sheetOf(picture: HTMLCanvasElement, top: number, height: number): Promise<PicturePage> {
  const { width } = picture;
  const part = new OffscreenCanvas(width, height);
  part.getContext('2d')?.drawImage(picture, 0, -top);
  const toPoints = 72 / 96 / PIXEL_RATIO;
  return {
    jpeg: await part.convertToBlob({ type: 'image/jpeg', quality: 0.9 }),
    pixels: { width, height },
    size: { width: width * toPoints, height: height * toPoints },
  };
}
