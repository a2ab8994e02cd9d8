import { randomUUID } from 'node:crypto';
import type { StoredPayment } from '../sales/invoice-book';
import type { Merchant } from '../state';
import type { DealStage } from './card-terminal';

/**
 * Returns the IDs with which the app can later find the card receipt of a payment. Only card payments on the cashier's
 * phone have such IDs. For all other payments, the object is empty.
 */
export function terminalFacts(
  { terminalOfUser }: Merchant,
  userId: number,
  { type }: StoredPayment['method'],
): Pick<StoredPayment, 'transactionId' | 'receiptId' | 'terminalId'> {
  if (type !== 'SoftPos') return {};
  // Use random IDs, because anyone who knows a receipt's ID can see the receipt.
  return { transactionId: randomUUID(), receiptId: randomUUID(), terminalId: terminalOfUser.get(userId) };
}

/**
 * Records that a merchant has reached a stage on the way to getting card terminals. At the last stage, the merchant
 * gets two terminals.
 */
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
