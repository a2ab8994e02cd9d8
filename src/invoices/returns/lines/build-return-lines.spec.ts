import { expect, it } from 'vitest';
import { buildReturnLines } from './build-return-lines';
import type { ProductLine } from './invoice-products';

function line(positionInSale: number, changes: Partial<ProductLine> = {}): ProductLine {
  return {
    id: 100 + positionInSale,
    sno: positionInSale,
    positionInSale,
    sku: '6001',
    name: 'Burger',
    quantity: 1,
    price: 25,
    extras: [{ name: 'Cheese', quantity: 1, price: 3 }],
    tracksPerUnit: 1,
    weightUnit: '',
    tracks: [],
    isDigital: false,
    ...changes,
  };
}

const phone = (place: number, trackNo: string) =>
  line(place, { extras: [], trackType: 'serial', tracks: [{ trackNo, quantity: 1 }] });

it.each([
  ['the same burger ordered twice', [line(0), line(1)], line(1)],
  // The customer returns only the second phone. On the return, this phone is on line 0, so the line number is
  // misleading, and only the serial number "B" identifies the phone.
  ['phones that were sold one by one', [phone(0, 'A'), phone(1, 'B')], phone(0, 'B')],
])('finds out which of several lines with the same product was returned: %s', (_, lines, back) => {
  const left = buildReturnLines({ lines, groups: [] }, [{ lines: [back], groups: [] }]);
  expect(left.map(({ returned }) => returned)).toEqual([false, true]);
});
