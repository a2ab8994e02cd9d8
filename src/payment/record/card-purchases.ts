import { sumOf } from '../../core/money/precision-math';
import type { ConfigRow } from '../../offline/database/database-schema';
import { LocalDatabase } from '../../offline/database/local-database';
import { type Charge, type ChargePart, paidAmount, type PaymentRecord } from './payment-record';

/*
 * The phone's card terminal can't refund more than it has charged for a purchase. So the device stores the charges and
 * refunds of each purchase.
 */

/**
 * A payment that was made with the phone's card terminal. `refundable` is the amount in halalas that can still be
 * refunded.
 */
export interface CardPurchase {
  /** The ID under which the card terminal stores this purchase. */
  readonly reference: string;
  readonly refundable: number;
}

/**
 * An amount that the phone's card terminal has charged or refunded. Refunds are negative. `reference` is the ID of the
 * purchase that was charged or refunded.
 */
interface Note {
  readonly reference: string;
  readonly halalas: number;
}

const keyOf = (saleNumber: string) => `card-purchase/${saleNumber}/`;

function noteOf(saleNumber: string, reference: string, halalas: number): ConfigRow {
  const value: Note = { reference, halalas };
  return { key: keyOf(saleNumber) + crypto.randomUUID(), value };
}

/** Returns a database row that is needed to refund the card later. `reference` is the purchase's ID at the terminal. */
export function purchaseNotes(record: PaymentRecord, saleNumber: string, reference: string): ConfigRow[] {
  const taken = Math.min(record.share, paidAmount(record));
  return record.terminal === 'softpos' && taken > 0 ? [noteOf(saleNumber, reference, taken)] : [];
}

/** Returns a database row for each refund, so that the same money can't be refunded again. */
export function refundNotes({ charges }: PaymentRecord, saleNumber: string): ConfigRow[] {
  return charges.flatMap(({ purchase, amount }) =>
    purchase === undefined ? [] : noteOf(saleNumber, purchase, -amount),
  );
}

/** Finds the card payments that this phone has charged for a sale, with the largest refundable amount first. */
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
 * Returns the next part of a refund. A refund may need several parts, because the terminal can't refund more than it
 * has charged for a purchase.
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
  // No purchase can be refunded, for example because another device has charged the card.
  return { amount: missing };
}
