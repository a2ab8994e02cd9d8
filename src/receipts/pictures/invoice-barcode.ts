import JsBarcode from 'jsbarcode';
import { PAPER_DOTS } from '../../platform/printers/page-renderer';
import { svgDataUrl } from './svg-data-url';

/** The maximum width of a barcode, in printer dots. Scanners need white space on both sides of the bars. */
const MOST_DOTS = PAPER_DOTS - 20;

const format = 'CODE128';

/**
 * Draws a barcode with the invoice number below it. Returns `undefined` if the number contains characters that a
 * barcode can't show, such as Arabic letters.
 */
export function buildInvoiceBarcodeImage(invoiceNumber: string): string | undefined {
  if (!canHold(invoiceNumber)) return undefined;
  const measured: { encodings?: readonly { readonly data: string }[] } = {};
  JsBarcode(measured, invoiceNumber, { format });
  const bars = measured.encodings?.[0]?.data.length ?? 0;
  // Each bar has to be 1 or 2 whole printer dots wide. Otherwise, scanners couldn't read the barcode.
  const width = 2 * bars <= MOST_DOTS ? 2 : 1;
  const free = Math.max(0, PAPER_DOTS - bars * width);
  const margins = { margin: 0, marginLeft: Math.floor(free / 2), marginRight: Math.ceil(free / 2) };
  return draw(invoiceNumber, { width, height: 38, fontSize: 17, ...margins });
}

/** Draws a smaller barcode for payment devices, which are card terminals with a printer. The sizes are in pixels. */
export function buildSmallBarcodeImage(invoiceNumber: string): string | undefined {
  if (!canHold(invoiceNumber)) return undefined;
  return draw(invoiceNumber, { width: 0.7, height: 30, fontSize: 12, margin: 0 });
}

function canHold(text: string): boolean {
  return /^[ -~]+$/.test(text);
}

function draw(invoiceNumber: string, sizes: JsBarcode.Options): string {
  const drawing = document.createElementNS('http://www.w3.org/2000/svg', 'svg');
  JsBarcode(drawing, invoiceNumber, { format, ...sizes });
  return svgDataUrl(new XMLSerializer().serializeToString(drawing));
}
