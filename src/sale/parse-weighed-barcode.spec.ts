import { expect, it } from 'vitest';
import { parseWeighedBarcode, weighedQuantity } from './parse-weighed-barcode';

const weight = { starter: 2, hasCheckDigit: true, lastDigits: 'Weight', decimalNumberDigits: 3 };
const price = { starter: '2', hasCheckDigit: true, lastDigits: 'Price', decimalNumberDigits: 2 };

it.each([
  ['a scale label with a weight', weight, '2123456012347', '123456', 1.234],
  ['a scale label with a price', price, '2123456012347', '123456', 1.5425],
  ['a scale label whose item code also contains the prefix', weight, '2212345012347', '212345', 1.234],
  ['an ordinary barcode', weight, '6281000012347', '6281000012347', undefined],
  ['a scale label without a weight or price', weight, '2123456', '212345', undefined],
  ['any barcode in a shop without scale settings', {}, '2123456012347', '2123456012347', undefined],
])('reads the right item code and weight from %s', (_, configuration, code, item, quantity) => {
  expect(parseWeighedBarcode(configuration, code)).toBe(item);
  expect(weighedQuantity(configuration, code, 8)).toBe(quantity);
});
