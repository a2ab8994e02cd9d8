import { toString } from 'qrcode';
import { roundAmount } from '../../core/money/money-helpers';
import type { SaleReceipt } from '../record/sale-receipt';
import { svgDataUrl } from './svg-data-url';

/** The maximum length of each value, in bytes. The tax authority's QR code stores this length in a single byte. */
const LONGEST_VALUE = 255;

/**
 * Returns the data of the tax authority's QR code. Before each value, there are its number (1 to 5) and its length in
 * bytes.
 */
export function eInvoiceQrPayload({ merchant, completedAt, summary }: SaleReceipt): string {
  const records = [
    merchant.name,
    merchant.vatNumber,
    completedAt.toISOString(),
    roundAmount(summary.total).toFixed(2),
    roundAmount(summary.totalTax).toFixed(2),
  ].map((text, position) => {
    // If a text is too long, `encodeInto` cuts it off after the last whole character that fits.
    const value = new Uint8Array(LONGEST_VALUE);
    const { written } = new TextEncoder().encodeInto(text, value);
    return [position + 1, written, ...value.subarray(0, written)];
  });
  return btoa(String.fromCharCode(...records.flat()));
}

export async function buildEInvoiceQrImage(receipt: SaleReceipt): Promise<string> {
  const options = { type: 'svg', errorCorrectionLevel: 'M', margin: 1 } as const;
  return svgDataUrl(await toString(eInvoiceQrPayload(receipt), options));
}
