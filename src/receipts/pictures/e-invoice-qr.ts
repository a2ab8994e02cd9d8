import { toString } from 'qrcode';
import { roundAmount } from '../../core/money/money-helpers';
import type { SaleReceipt } from '../record/sale-receipt';
import { svgDataUrl } from './svg-data-url';

/**
 * The maximum length of each value in the tax authority's QR code, in bytes. The QR code stores each length in a single
 * byte, which can't contain a larger number.
 */
const LONGEST_VALUE = 255;

/**
 * Returns the data for the QR code that customers scan with the tax authority's app. The data contains five values,
 * such as the merchant's name and the total. Two bytes precede each value: its number (1 to 5) and its length in bytes.
 */
export function eInvoiceQrPayload({ merchant, completedAt, summary }: SaleReceipt): string {
  const records = [
    merchant.name,
    merchant.vatNumber,
    completedAt.toISOString(),
    roundAmount(summary.total).toFixed(2),
    roundAmount(summary.totalTax).toFixed(2),
  ].map((text, position) => {
    // If a string is too long, `encodeInto` cuts it off after the last whole character that fits.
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
