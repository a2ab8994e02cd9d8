import { sumOf } from '../../core/money/precision-math';
import type { ConfigRow } from '../../offline/database/database-schema';
import { LocalDatabase } from '../../offline/database/local-database';
import { type Charge, type ChargePart, paidAmount, type PaymentRecord } from './payment-record';

/*
 * The phone's terminal pays money back to the purchase that it came with, and no more than that purchase took.
 * What each purchase of a sale has taken and given back lies beside the open payments, and outlives a sign-out.
 */

/** Money that a customer paid at this phone. Amounts are whole halalas. */
export interface CardPurchase {
  /** The terminal knows the purchase by it. */
  readonly reference: string;
  /** what can still be paid back */
  readonly left: number;
}

/** Negative for what went back. */
interface Note {
  readonly reference: string;
  readonly halalas: number;
}

const keyOf = (saleNumber: string) => `card-purchase/${saleNumber}/`;

function noteOf(saleNumber: string, reference: string, halalas: number): ConfigRow {
  const value: Note = { reference, halalas };
  return { key: keyOf(saleNumber) + crypto.randomUUID(), value };
}

/** Of a payment that was stored for the sale with this number: what the terminal took, under this reference. */
export function purchaseNotes(record: PaymentRecord, saleNumber: string, reference: string): ConfigRow[] {
  const taken = Math.min(record.share, paidAmount(record));
  return record.terminal === 'softpos' && taken > 0 ? [noteOf(saleNumber, reference, taken)] : [];
}

/** Of a return: what went back to purchases, whether the goods then came back or not. */
export function refundNotes({ charges }: PaymentRecord, saleNumber: string): ConfigRow[] {
  return charges.flatMap(({ purchase, amount }) =>
    purchase === undefined ? [] : noteOf(saleNumber, purchase, -amount),
  );
}

/** The purchases that this till knows of a sale, received debts included: the largest first. */
export async function findCardPurchases(saleNumber: string): Promise<CardPurchase[]> {
  const { config } = await LocalDatabase.getDB();
  const rows = await config.where('key').startsWith(keyOf(saleNumber)).toArray();
  const notes = rows.map(({ value }) => value as Note);
  const purchases = [...Map.groupBy(notes, ({ reference }) => reference)].map(([reference, own]) => ({
    reference,
    left: sumOf(own.map(({ halalas }) => halalas)),
  }));
  return purchases.toSorted((a, b) => b.left - a.left);
}

/** The next refund of an amount: it names one purchase, where this till knows any. */
export function nextRefund(
  purchases: readonly CardPurchase[],
  charges: readonly Charge[],
  missing: number,
): ChargePart {
  for (const { reference, left } of purchases) {
    const given = sumOf(charges.flatMap(({ purchase, amount }) => (purchase === reference ? amount : [])));
    if (left > given) return { amount: Math.min(missing, left - given), purchase: reference };
  }
  return { amount: missing };
}
