import { expect, it } from 'vitest';
import { parseWeighedBarcode, weighedQuantity } from './parse-weighed-barcode';

const weight = { starter: 2, hasCheckDigit: true, lastDigits: 'Weight', decimalNumberDigits: 3 };
const price = { starter: '2', hasCheckDigit: true, lastDigits: 'Price', decimalNumberDigits: 2 };

it.each([
  ['a weight', weight, '2123456012347', '123456', 1.234],
  ['a price', price, '2123456012347', '123456', 1.5425],
  ['its prefix inside the item code as well', weight, '2212345012347', '212345', 1.234],
  ['another prefix', weight, '6281000012347', '6281000012347', undefined],
  ['too few digits for a value', weight, '2123456', '212345', undefined],
  ['no scale configured', {}, '2123456012347', '2123456012347', undefined],
])(
  'reads the item code and the weight from the barcode of a scale with %s',
  (_, configuration, code, item, quantity) => {
    expect(parseWeighedBarcode(configuration, code)).toBe(item);
    expect(weighedQuantity(configuration, code, 8)).toBe(quantity);
  },
);
