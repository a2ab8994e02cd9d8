import JsBarcode from 'jsbarcode';
import { PAPER_DOTS } from '../../platform/printers/page-renderer';
import { svgDataUrl } from './svg-data-url';

/**
 * The maximum width of the bars. The rest of the paper stays white, because scanners need white space beside the bars.
 */
const MOST_DOTS = PAPER_DOTS - 20;

const format = 'CODE128';

/**
 * Draws a CODE128 barcode with the number below it. The picture is as wide as the paper and is measured in the
 * printer's dots. If a bar began or ended within a dot, its edge would be ragged, and scanners couldn't read it.
 * Returns `undefined` for a text that the barcode can't contain, such as Arabic.
 */
export function buildInvoiceBarcodeImage(invoiceNumber: string): string | undefined {
  if (!canHold(invoiceNumber)) return undefined;
  const measured: { encodings?: readonly { readonly data: string }[] } = {};
  JsBarcode(measured, invoiceNumber, { format });
  const bars = measured.encodings?.[0]?.data.length ?? 0;
  const width = 2 * bars <= MOST_DOTS ? 2 : 1;
  const free = Math.max(0, PAPER_DOTS - bars * width);
  const margins = { margin: 0, marginLeft: Math.floor(free / 2), marginRight: Math.ceil(free / 2) };
  return draw(invoiceNumber, { width, height: 38, fontSize: 17, ...margins });
}

/** Draws a small barcode, measured in pixels, for payment devices, which draw the page themselves. */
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
