import { sumOf } from '../../core/money/precision-math';
import type { ConfigRow } from '../../offline/database/database-schema';
import { LocalDatabase } from '../../offline/database/local-database';
import { type Charge, type ChargePart, paidAmount, type PaymentRecord } from './payment-record';

/*
 * The phone's card terminal can only refund an earlier card purchase, and only up to the amount of this purchase. So
 * the device stores how much was charged and refunded for each purchase. These notes are in the same table as the open
 * payments, and stay on the device after a sign-out.
 */

/** A card payment that the phone's card terminal has taken. Amounts are in halalas. */
export interface CardPurchase {
  /** The ID of the purchase at the terminal. */
  readonly reference: string;
  /** The amount that can still be refunded. */
  readonly refundable: number;
}

/** An amount that was charged for a purchase. The amount is negative for a refund. */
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
 * Returns a note of the amount that the phone's card terminal has charged for a sale. `reference` is the ID of this
 * purchase at the terminal. Returns an empty list if this terminal has charged nothing.
 */
export function purchaseNotes(record: PaymentRecord, saleNumber: string, reference: string): ConfigRow[] {
  const taken = Math.min(record.share, paidAmount(record));
  return record.terminal === 'softpos' && taken > 0 ? [noteOf(saleNumber, reference, taken)] : [];
}

/**
 * Returns a note for each refund of a card purchase. The back end may have refused the return, but the card was
 * refunded all the same.
 */
export function refundNotes({ charges }: PaymentRecord, saleNumber: string): ConfigRow[] {
  return charges.flatMap(({ purchase, amount }) =>
    purchase === undefined ? [] : noteOf(saleNumber, purchase, -amount),
  );
}

/**
 * Finds the card purchases that this phone has charged for a sale, including later payments of its debt. The purchase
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
 * Returns the next refund if the amount `missing` still has to be refunded. This refund is for the first purchase that
 * still has a refundable amount. If the device knows no such purchase, the whole amount is refunded without a reference.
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
