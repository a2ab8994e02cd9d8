import { toString } from 'qrcode';
import { roundAmount } from '../../core/money/money-helpers';
import type { SaleReceipt } from '../record/sale-receipt';
import { svgAddress } from './svg-address';

/** The length of a value is written in one byte. */
const LONGEST_VALUE = 255;

/** What the tax authority’s app reads from a receipt: the number, length in bytes and text of five values. */
export function eInvoiceQrPayload({ merchant, completedAt, summary }: SaleReceipt): string {
  const records = [
    merchant.name,
    merchant.vatNumber,
    completedAt.toISOString(),
    roundAmount(summary.total).toFixed(2),
    roundAmount(summary.totalTax).toFixed(2),
  ].map((text, position) => {
    // Of a text that is too long, only whole characters are written.
    const value = new Uint8Array(LONGEST_VALUE);
    const { written } = new TextEncoder().encodeInto(text, value);
    return [position + 1, written, ...value.subarray(0, written)];
  });
  return btoa(String.fromCharCode(...records.flat()));
}

export async function buildEInvoiceQrImage(receipt: SaleReceipt): Promise<string> {
  const options = { type: 'svg', errorCorrectionLevel: 'M', margin: 1 } as const;
  return svgAddress(await toString(eInvoiceQrPayload(receipt), options));
}
