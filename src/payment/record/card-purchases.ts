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
 * A payment that was made with the phone's card terminal. `refundable` is the amount in halalas that can still be
 * refunded.
 */
export interface CardPurchase {
  /** The ID that the card terminal has given to this purchase. */
  readonly reference: string;
  readonly refundable: number;
}

/** An amount that the terminal has charged or refunded for a card purchase. Refunds are negative. */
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
 * Returns a list with one database row: the amount that the phone's card terminal has charged for a sale. If this
 * terminal hasn't charged anything, the list is empty. `reference` is the ID that the terminal has given to this
 * purchase.
 */
export function purchaseNotes(record: PaymentRecord, saleNumber: string, reference: string): ConfigRow[] {
  const taken = Math.min(record.share, paidAmount(record));
  return record.terminal === 'softpos' && taken > 0 ? [noteOf(saleNumber, reference, taken)] : [];
}

/**
 * Returns a database row for each refund of a card purchase. The refunds are stored even if the back end refuses the
 * return afterwards, because the customer already has the money.
 */
export function refundNotes({ charges }: PaymentRecord, saleNumber: string): ConfigRow[] {
  return charges.flatMap(({ purchase, amount }) =>
    purchase === undefined ? [] : noteOf(saleNumber, purchase, -amount),
  );
}

/**
 * Finds all purchases that this phone's card terminal has charged for a sale. If the customer paid a part of the sale
 * later, this payment is included. The purchase with the largest refundable amount comes first.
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
 * A refund may have to be divided among several card purchases. Returns the next part: as much as possible from the
 * first purchase that isn't fully refunded yet.
 *
 * If `purchases` contains no such purchase, for example because another device has charged the card, returns the whole
 * `missing` amount without the ID of a purchase.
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
