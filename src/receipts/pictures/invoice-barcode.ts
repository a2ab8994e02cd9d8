import JsBarcode from 'jsbarcode';
import { svgAddress } from './svg-address';

/** A CODE128 barcode with its text below. Nothing for a text that it can’t hold, such as an Arabic one. */
export function buildInvoiceBarcodeImage(invoiceNumber: string): string | undefined {
  if (!/^[ -~]+$/.test(invoiceNumber)) return undefined;
  const drawing = document.createElementNS('http://www.w3.org/2000/svg', 'svg');
  JsBarcode(drawing, invoiceNumber, { format: 'CODE128', width: 1.4, height: 32, fontSize: 14, margin: 0 });
  return svgAddress(new XMLSerializer().serializeToString(drawing));
}
