import { sumOf } from '../../core/money/precision-math';
import type { ConfigRow } from '../../offline/database/database-schema';
import { LocalDatabase } from '../../offline/database/local-database';
import { type Charge, type ChargePart, paidAmount, type PaymentRecord } from './payment-record';

/* The phone's card terminal can only refund a card through its original purchase, and no more than this purchase
   was charged. So the device stores what each purchase of a sale was charged and refunded. These notes are in the
   same table as the open payments, and stay after a sign-out. */

/** A card payment that the phone's card terminal has taken. Amounts are in halalas. */
export interface CardPurchase {
  /** Identifies the purchase at the terminal. */
  readonly reference: string;
  /** The amount that can still be refunded. */
  readonly refundable: number;
}

/** An amount that a purchase was charged. A refund has a negative amount. */
interface Note {
  readonly reference: string;
  readonly halalas: number;
}

const keyOf = (saleNumber: string) => `card-purchase/${saleNumber}/`;

function noteOf(saleNumber: string, reference: string, halalas: number): ConfigRow {
  const value: Note = { reference, halalas };
  return { key: keyOf(saleNumber) + crypto.randomUUID(), value };
}

/**
 * Returns a note of what the phone's card terminal has charged for the sale with this number. The terminal knows the
 * purchase by `reference`.
 */
export function purchaseNotes(record: PaymentRecord, saleNumber: string, reference: string): ConfigRow[] {
  const taken = Math.min(record.share, paidAmount(record));
  return record.terminal === 'softpos' && taken > 0 ? [noteOf(saleNumber, reference, taken)] : [];
}

/** Returns a note for each refund to a card purchase. The refunds count even if the back end has refused the return. */
export function refundNotes({ charges }: PaymentRecord, saleNumber: string): ConfigRow[] {
  return charges.flatMap(({ purchase, amount }) =>
    purchase === undefined ? [] : noteOf(saleNumber, purchase, -amount),
  );
}

/**
 * Finds the card purchases that this device has taken for a sale, including later payments of its debt. The purchase
 * with the largest refundable amount comes first.
 */
export async function findCardPurchases(saleNumber: string): Promise<CardPurchase[]> {
  const { config } = await LocalDatabase.getDB();
  const rows = await config.where('key').startsWith(keyOf(saleNumber)).toArray();
  const notes = rows.map(({ value }) => value as Note);
  const purchases = [...Map.groupBy(notes, ({ reference }) => reference)].map(([reference, own]) => ({
    reference,
    refundable: sumOf(own.map(({ halalas }) => halalas)),
  }));
  return purchases.toSorted((a, b) => b.refundable - a.refundable);
}

/**
 * Returns the next refund for a missing amount. It goes to the first purchase that can still be refunded. If the device
 * knows no such purchase, the whole amount is refunded without a reference.
 */
export function nextRefund(
  purchases: readonly CardPurchase[],
  charges: readonly Charge[],
  missing: number,
): ChargePart {
  for (const { reference, refundable } of purchases) {
    const given = sumOf(charges.flatMap(({ purchase, amount }) => (purchase === reference ? amount : [])));
    if (refundable > given) return { amount: Math.min(missing, refundable - given), purchase: reference };
  }
  return { amount: missing };
}
