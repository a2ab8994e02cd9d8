/*
 * Checks how typed text becomes a number and back, with amounts and quantities side by side
 * because they treat commas differently.
 */
import { expect, it } from 'vitest';
import { amountNotation, countNotation, quantityNotation } from './number-notation';

// In an amount, a comma before the last three digits separates thousands only if a digit from 1 to
// 9 precedes it, so "0,500" is 0.5. Leading zeros don't count towards the five whole digits of a
// quantity, so "0001234567895" gives 12345.
it.each([
  // Each row has the typed text, its meaning as an amount, and its meaning as a quantity.
  ['', null, null],
  ['.', null, null],
  ['250', 250, 250],
  ['0.50', 0.5, 0.5],
  ['.5', 0.5, 0.5],
  ['150,5', 150.5, 150.5],
  ['150,', 150, 150],
  ['1,500', 1500, 1.5],
  ['0,500', 0.5, 0.5],
  ['1,500.25', 1500.25, 1.50025],
  ['1,000,567', 1000567, 1.000567],
  ['1,500,5', 1500.5, 1.5005],
  ['12.5.5', 12.55, 12.55],
  ['80x.5 SAR', 80.5, 80.5],
  ['١٥٠٫٥', 150.5, 150.5],
  ['١٬٥٠٠', 1500, 1.5],
  ['۱۲،۵', 12.5, 12.5],
  ['6280000001014', 6280000001014, 62800],
  ['0001234567895', 1234567895, 12345],
])('reads the typed text %j as the amount %j and as the quantity %j', (typed, amount, quantity) => {
  expect([amountNotation.read(typed).value, quantityNotation.read(typed).value]).toEqual([amount, quantity]);
});

it('removes typed characters that can’t be part of a number', () => {
  expect(amountNotation.read('-1,50٠٫2.5x').text).toBe('1,500.25');
  expect(quantityNotation.read('1,5,5 kg').text).toBe('1.55');
  expect(countNotation.read('٣a.5')).toEqual({ text: '35', value: 35 });
});

// Quantities have to be written without grouping, as "1,000" would be read back as 1.
it('a number that is formatted and then parsed again keeps its value', () => {
  for (const notation of [amountNotation, quantityNotation])
    for (const value of [0, 0.05, 999, 1000, 1234.5, 99999.99])
      expect(notation.read(notation.write(value)).value).toBe(value);
});
