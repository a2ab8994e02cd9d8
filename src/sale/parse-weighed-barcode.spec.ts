/*
 * Checks both functions against the same barcodes, so that the item code and the quantity read
 * from one code fit together.
 */
import { expect, it } from 'vitest';
import { parseWeighedBarcode, weighedQuantity } from './parse-weighed-barcode';

/**
 * The prefix is a number here and a string below, because the settings may hold either.
 */
const weight = { starter: 2, hasCheckDigit: true, lastDigits: 'Weight', decimalNumberDigits: 3 };
const price = { starter: '2', hasCheckDigit: true, lastDigits: 'Price', decimalNumberDigits: 2 };

// In the price row, dropping the check digit 7 leaves 01234 as the last 3 + 2 digits, so the price
// is 12.34, and 12.34 / 8 = 1.5425. The code 2123456 is too short for a value, so its item code
// keeps the prefix.
it.each([
  ['a weighing scale’s barcode with a weight', weight, '2123456012347', '123456', 1.234],
  ['a weighing scale’s barcode with a price', price, '2123456012347', '123456', 1.5425],
  [
    'a weighing scale’s barcode whose item code also contains the prefix',
    weight,
    '2212345012347',
    '212345',
    1.234,
  ],
  ['an ordinary barcode', weight, '6281000012347', '6281000012347', undefined],
  ['a weighing scale’s barcode without a weight or price', weight, '2123456', '212345', undefined],
  [
    'a barcode in a shop without settings for weighing scales',
    {},
    '2123456012347',
    '2123456012347',
    undefined,
  ],
])('splits only scale barcodes into item code and weight: %s', (_, configuration, code, item, quantity) => {
  expect(parseWeighedBarcode(configuration, code)).toBe(item);
  expect(weighedQuantity(configuration, code, 8)).toBe(quantity);
});
