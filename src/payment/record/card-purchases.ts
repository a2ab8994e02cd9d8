import { sumOf } from '../../core/money/precision-math';
import type { ConfigRow } from '../../offline/database/database-schema';
import { LocalDatabase } from '../../offline/database/local-database';
import { type Charge, type ChargePart, paidAmount, type PaymentRecord } from './payment-record';

/*
 * The phone's card terminal can only refund an earlier card purchase, and only up to the amount of this purchase. So
 * the device stores how much was charged and refunded for each purchase. This data is in the same table as the open
 * payments, and stays on the device after a sign-out.
 */

/**
 * A card payment for which the phone itself was the card terminal. `refundable` is the amount that can still be
 * refunded, in halalas: 100 halalas are 1 riyal.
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

/**
 * Returns a database row with the amount that the phone's card terminal has charged for a sale, or an empty list if it
 * hasn't charged anything. A later return needs this row to refund the card. `reference` is the ID under which the
 * terminal stores the purchase.
 */
export function purchaseNotes(record: PaymentRecord, saleNumber: string, reference: string): ConfigRow[] {
  const taken = Math.min(record.share, paidAmount(record));
  return record.terminal === 'softpos' && taken > 0 ? [noteOf(saleNumber, reference, taken)] : [];
}

/**
 * Returns a database row for each refund of a card purchase. The app uses these rows to calculate how much of the
 * purchase can still be refunded.
 */
export function refundNotes({ charges }: PaymentRecord, saleNumber: string): ConfigRow[] {
  return charges.flatMap(({ purchase, amount }) =>
    purchase === undefined ? [] : noteOf(saleNumber, purchase, -amount),
  );
}

/**
 * Finds all card payments for a sale that were taken on this phone, including later payments towards the rest of the
 * amount. The payment with the largest refundable amount comes first.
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
 * Returns the next refund: its amount, and the ID of the card purchase to refund. `missing` is the amount that still
 * has to be refunded. A large refund may have to be split among several purchases, because the terminal can't refund
 * more for a purchase than it has charged.
 *
 * If no purchase can be refunded, for example because another device has charged the card, returns the whole amount
 * without an ID. The app then asks the terminal for a refund without naming a purchase.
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
