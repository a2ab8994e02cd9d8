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
  if (!canHold(invoiceNumber)) return undefined;
  const measured: { encodings?: readonly { readonly data: string }[] } = {};
  JsBarcode(measured, invoiceNumber, { format });
  const bars = measured.encodings?.[0]?.data.length ?? 0;
  const width = 2 * bars <= MOST_DOTS ? 2 : 1;
  const free = Math.max(0, PAPER_DOTS - bars * width);
  const margins = { margin: 0, marginLeft: Math.floor(free / 2), marginRight: Math.ceil(free / 2) };
  return draw(invoiceNumber, { width, height: 38, fontSize: 17, ...margins });
}

/** In pixels and as small as payment devices need it, which draw the page by themselves. */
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
  return svgAddress(new XMLSerializer().serializeToString(drawing));
}
