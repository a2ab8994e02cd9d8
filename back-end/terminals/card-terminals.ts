import { randomUUID } from 'node:crypto';
import type { StoredPayment } from '../sales/invoice-book';
import type { Merchant } from '../state';
import type { DealStage } from './card-terminal';

/** What a terminal adds to its payments: the ids by which its receipt is found again. */
export function terminalFacts(
  { terminalOfUser }: Merchant,
  userId: number,
  { type }: StoredPayment['method'],
): Pick<StoredPayment, 'transactionId' | 'receiptId' | 'terminalId'> {
  if (type !== 'SoftPos') return {};
  // Receipts are served to whoever knows their id.
  return { transactionId: randomUUID(), receiptId: randomUUID(), terminalId: terminalOfUser.get(userId) };
}

/** The last stage brings the terminals. */
export function reachStage(merchant: Merchant, dealStage: DealStage, at = new Date()): void {
  merchant.deals.push({ dealStage, at });
  if (dealStage !== 'terminal id/hard pos delivered' || merchant.terminalMerchantId !== undefined) return;
  merchant.terminalMerchantId = `terminal-merchant-${merchant.schemaName}`;
  const locationId = merchant.locations[0]?.id ?? 0;
  const merchantName = merchant.company.companyName;
  for (const id of [locationId * 10 + 1, locationId * 10 + 2]) {
    merchant.terminals.push({ id, tid: String(20_000_000 + id), merchantName, isConnected: false });
  }
}
