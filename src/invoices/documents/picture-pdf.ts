/** A page of a PDF file. It contains only a picture, in the upper left corner. */
export interface PicturePage {
  readonly jpeg: Blob;
  readonly pixels: { readonly width: number; readonly height: number };
  /** The size of the picture on the page, in points (72 points = 1 inch). */
  readonly size: { readonly width: number; readonly height: number };
}

const A4 = { width: 595.28, height: 841.89 };

/**
 * Creates a PDF file with one picture on each page. A PDF file is a list of numbered objects: first the catalog, then
 * the list of pages, and then three objects for each page (the page, the command that draws the picture, and the
 * picture).
 */
export function picturePdf(pages: readonly PicturePage[]): Blob {
  const pageIds = pages.map((_, index) => 3 + index * 3);
  const kids = pageIds.map((id) => `${id} 0 R`).join(' ');
  return pdfOf([
    [`<< /Type /Catalog /Pages 2 0 R >>`],
    [`<< /Type /Pages /Kids [${kids}] /Count ${pages.length} >>`],
    ...pages.flatMap((page, index) => objectsOf(page, pageIds[index] ?? 0)),
  ]);
}

function objectsOf({ jpeg, pixels, size }: PicturePage, id: number): BlobPart[][] {
  const paint = `q ${size.width} 0 0 ${size.height} 0 ${A4.height - size.height} cm /Picture Do Q`;
  return [
    [
      `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 ${A4.width} ${A4.height}] /Contents ${id + 1} 0 R`,
      ` /Resources << /XObject << /Picture ${id + 2} 0 R >> >> >>`,
    ],
    [`<< /Length ${paint.length} >>\nstream\n${paint}\nendstream`],
    [
      `<< /Type /XObject /Subtype /Image /Width ${pixels.width} /Height ${pixels.height}`,
      ` /ColorSpace /DeviceRGB /BitsPerComponent 8 /Filter /DCTDecode /Length ${jpeg.size} >>\nstream\n`,
      jpeg,
      '\nendstream',
    ],
  ];
}

/**
 * Writes the objects of a PDF file one after the other, and numbers them from 1. The table at the end of the file
 * contains the byte offset of each object.
 */
function pdfOf(objects: readonly BlobPart[][]): Blob {
  let file = new Blob(['%PDF-1.4\n']);
  const places = objects.map((object, index) => {
    const place = file.size;
    file = new Blob([file, `${index + 1} 0 obj\n`, ...object, '\nendobj\n']);
    return `${String(place).padStart(10, '0')} 00000 n \n`;
  });
  const count = objects.length + 1;
  const table = `xref\n0 ${count}\n0000000000 65535 f \n${places.join('')}`;
  const end = `trailer\n<< /Size ${count} /Root 1 0 R >>\nstartxref\n${file.size}\n%%EOF\n`;
  return new Blob([file, table, end], { type: 'application/pdf' });
}
