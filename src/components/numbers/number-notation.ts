import { toWesternDigits } from '../../core/text/to-western-digits';

export interface TypedNumber {
  /** What stays of the typed text: nothing that belongs to no number. */
  readonly text: string;
  readonly value: number | null;
}

/** How people write one kind of number. */
export interface NumberNotation {
  readonly read: (typed: string) => TypedNumber;
  readonly write: (value: number) => string;
}

const plain = new Intl.NumberFormat('en-US', { maximumFractionDigits: 8, useGrouping: false });
const money = new Intl.NumberFormat('en-US', { minimumFractionDigits: 2, maximumFractionDigits: 8 });

/** The number alone, as it stands in a field while somebody types. */
export const writePlain = (value: number): string => plain.format(value);

/** "1,500" is 1500, and "150,5" is 150.5: a comma before three last digits parts the thousands. */
export const amountNotation: NumberNotation = {
  read(typed) {
    const text = withOnePoint(toWesternSigns(typed));
    const isDecimalComma = !text.includes('.') && !/[1-9][\d,]*,\d{3}$/.test(text);
    const number = isDecimalComma ? text.replace(/,(?=\d*$)/, '.') : text;
    return { text, value: toNumber(number.replaceAll(',', '')) };
  },
  write: (value) => money.format(value),
};

/** Nobody weighs by the thousand: a comma is always the decimal sign. */
export const quantityNotation: NumberNotation = {
  read(typed) {
    const text = asQuantity(withOnePoint(toWesternSigns(typed).replaceAll(',', '.')));
    return { text, value: toNumber(text) };
  },
  write: writePlain,
};

/** Pieces that can't be divided: notes, coins, boxes. */
export const countNotation: NumberNotation = {
  read(typed) {
    const text = asQuantity(toWesternDigits(typed).replace(/\D/g, ''));
    return { text, value: toNumber(text) };
  },
  write: writePlain,
};

/** Digits, points and commas, in whichever script they were typed. */
function toWesternSigns(typed: string): string {
  return toWesternDigits(typed)
    .replace(/[٬،]/g, ',')
    .replace(/[^\d.,]/g, '');
}

/** After the decimal point there are only digits. */
function withOnePoint(text: string): string {
  const [whole = '', ...decimals] = text.split('.');
  return decimals.length > 0 ? `${whole}.${decimals.join('').replaceAll(',', '')}` : whole;
}

/** A barcode scanned into the field is no quantity: offers are worked out unit by unit, for minutes. */
function asQuantity(text: string): string {
  return text.replace(/^(0*[1-9]\d{4})\d+/, '$1');
}

function toNumber(text: string): number | null {
  return /\d/.test(text) ? Number(text) : null;
}
