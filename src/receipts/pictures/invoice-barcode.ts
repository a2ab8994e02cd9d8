import JsBarcode from 'jsbarcode';
import { PAPER_DOTS } from '../../platform/printers/page-painter';
import { svgAddress } from './svg-address';

/** Leaves white beside the bars, which scanners look for. */
const MOST_DOTS = PAPER_DOTS - 20;

const format = 'CODE128';

/**
 * A CODE128 barcode with its text below, drawn in the dots of a receipt printer and as wide as its paper: a bar that
 * began or ended within a dot would come out ragged, and no scanner would read it. Nothing for a text that it can’t
 * hold, such as an Arabic one.
 */
export function buildInvoiceBarcodeImage(invoiceNumber: string): string | undefined {
  if (!/^[ -~]+$/.test(invoiceNumber)) return undefined;
  const measured: { encodings?: readonly { readonly data: string }[] } = {};
  JsBarcode(measured, invoiceNumber, { format });
  const bars = measured.encodings?.[0]?.data.length ?? 0;
  const width = 2 * bars <= MOST_DOTS ? 2 : 1;
  const free = Math.max(0, PAPER_DOTS - bars * width);

  const drawing = document.createElementNS('http://www.w3.org/2000/svg', 'svg');
  const margins = { margin: 0, marginLeft: Math.floor(free / 2), marginRight: Math.ceil(free / 2) };
  JsBarcode(drawing, invoiceNumber, { format, width, height: 38, fontSize: 17, ...margins });
  return svgAddress(new XMLSerializer().serializeToString(drawing));
}
