import { roundAmount } from '../../core/money/money-helpers';
import { toWesternDigits } from '../../core/text/to-western-digits';

export interface TypedNumber {
  /** The typed text without the characters that can't be part of a number. */
  readonly text: string;
  readonly value: number | null;
}

export interface NumberNotation {
  readonly read: (typed: string) => TypedNumber;
  readonly write: (value: number) => string;
}

const plain = new Intl.NumberFormat('en-US', { maximumFractionDigits: 8, useGrouping: false });
const money = new Intl.NumberFormat('en-US', { minimumFractionDigits: 2, maximumFractionDigits: 8 });

/**
 * Formats a number without commas between the thousands, because these commas get in the way while the user is typing.
 */
export const writePlain = (value: number): string => plain.format(value);

/**
 * Reads and writes amounts of money. A comma before the last three digits separates the thousands, so "1,500" is 1500.
 * Any other comma is a decimal comma, so "150,5" is 150.5.
 */
export const amountNotation: NumberNotation = {
  read(typed) {
    const text = withOnePoint(toWesternSigns(typed));
    const isDecimalComma = !text.includes('.') && !/[1-9][\d,]*,\d{3}$/.test(text);
    const number = isDecimalComma ? text.replace(/,(?=\d*$)/, '.') : text;
    return { text, value: toNumber(number.replaceAll(',', '')) };
  },
  write: (value) => money.format(value),
};

/** Like `amountNotation`, but rounds to halalas (0.01 SAR), because customers can't pay smaller amounts. */
export const paymentNotation: NumberNotation = {
  read(typed) {
    const { text, value } = amountNotation.read(typed);
    return { text, value: value === null ? null : roundAmount(value) };
  },
  write: amountNotation.write,
};

/** Reads and writes quantities, such as weights. A comma is always a decimal comma, so "1,500" is 1.5. */
export const quantityNotation: NumberNotation = {
  read(typed) {
    const text = limitDigits(withOnePoint(toWesternSigns(typed).replaceAll(',', '.')));
    return { text, value: toNumber(text) };
  },
  write: writePlain,
};

/** Reads and writes whole numbers, for example to count notes, coins or boxes. */
export const countNotation: NumberNotation = {
  read(typed) {
    const text = limitDigits(toWesternDigits(typed).replace(/\D/g, ''));
    return { text, value: toNumber(text) };
  },
  write: writePlain,
};

/**
 * Converts Arabic and Persian digits, decimal points and commas to Western ones, and removes all other characters, such
 * as letters and minus signs.
 */
function toWesternSigns(typed: string): string {
  return toWesternDigits(typed)
    .replace(/[٬،]/g, ',')
    .replace(/[^\d.,]/g, '');
}

/** Keeps the first decimal point and removes all points and commas after it. */
function withOnePoint(text: string): string {
  const [whole = '', ...decimals] = text.split('.');
  return decimals.length > 0 ? `${whole}.${decimals.join('').replaceAll(',', '')}` : whole;
}

/**
 * Keeps only the first five digits before the decimal point, in case the user has scanned a barcode into the field. The
 * app calculates promotions unit by unit, so a quantity as large as a barcode would block the app for minutes.
 */
function limitDigits(text: string): string {
  return text.replace(/^(0*[1-9]\d{4})\d+/, '$1');
}

function toNumber(text: string): number | null {
  return /\d/.test(text) ? Number(text) : null;
}
