import JsBarcode from 'jsbarcode';
import { PAPER_DOTS, PAPER_WIDTH } from '../../platform/page-painter';
import { svgAddress } from './svg-address';

/** Of a receipt printer, in pixels. A bar that ends within a dot comes out ragged, and no scanner reads it. */
const DOT = PAPER_WIDTH / PAPER_DOTS;
/** Leaves white beside the bars, which scanners look for. */
const MOST_DOTS = PAPER_DOTS - 20;

const format = 'CODE128';

/** A CODE128 barcode with its text below. Nothing for a text that it can’t hold, such as an Arabic one. */
export function buildInvoiceBarcodeImage(invoiceNumber: string): string | undefined {
  if (!/^[ -~]+$/.test(invoiceNumber)) return undefined;
  const measured: { encodings?: readonly { readonly data: string }[] } = {};
  JsBarcode(measured, invoiceNumber, { format });
  const bars = measured.encodings?.[0]?.data.length ?? 0;
  const isShort = 2 * bars <= MOST_DOTS;

  const drawing = document.createElementNS('http://www.w3.org/2000/svg', 'svg');
  JsBarcode(drawing, invoiceNumber, {
    format,
    width: (isShort ? 2 : 1) * DOT,
    height: 32,
    fontSize: 14,
    margin: 0,
    // In the middle of the paper, an odd number of dots would begin within one.
    marginLeft: isShort || bars % 2 === 0 ? 0 : DOT,
  });
  return svgAddress(new XMLSerializer().serializeToString(drawing));
}
