import JsBarcode from 'jsbarcode';
import { PAPER_DOTS } from '../../platform/printers/page-renderer';
import { svgDataUrl } from './svg-data-url';

/**
 * The maximum width of a barcode, in printer dots. The rest of the paper's width stays white, because scanners need
 * white space on both sides of the bars.
 */
const MOST_DOTS = PAPER_DOTS - 20;

const format = 'CODE128';

/**
 * Draws a CODE128 barcode with the invoice number below it. The picture is as wide as the paper, and one unit of the
 * picture is one dot of the printer. So each bar begins and ends exactly at a dot. Otherwise, the bars would have
 * ragged edges, and scanners couldn't read the barcode.
 *
 * Returns `undefined` if the barcode can't contain the invoice number, for example because the number has Arabic
 * characters.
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

/**
 * Draws a smaller barcode for receipts on payment devices, which are card terminals with a built-in printer. These
 * devices receive the receipt as HTML and draw it themselves, so the sizes are in pixels instead of printer dots.
 */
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
