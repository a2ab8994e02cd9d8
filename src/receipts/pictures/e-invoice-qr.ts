import { toString } from 'qrcode';
import { roundAmount } from '../../core/money/money-helpers';
import type { SaleReceipt } from '../record/sale-receipt';
import { svgDataUrl } from './svg-data-url';

/** The maximum number of bytes in a value, because its length is stored in one byte. */
const LONGEST_VALUE = 255;

/**
 * Returns the data for the QR code that customers scan with the tax authority's app. It contains five values. Each
 * consists of its number, its length in bytes and its text.
 */
export function eInvoiceQrPayload({ merchant, completedAt, summary }: SaleReceipt): string {
  const records = [
    merchant.name,
    merchant.vatNumber,
    completedAt.toISOString(),
    roundAmount(summary.total).toFixed(2),
    roundAmount(summary.totalTax).toFixed(2),
  ].map((text, position) => {
    // If a text is too long, `encodeInto` writes only as many whole characters as fit.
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
