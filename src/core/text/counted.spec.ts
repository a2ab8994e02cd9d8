import { expect, it } from 'vitest';
import { takesPlural } from './counted';

it('uses the Arabic plural only after 3 to 10, and the English plural after every number above 1', () => {
  const counts = [1, 2, 3, 10, 11, 100, 102, 103, 110, 111];
  expect(counts.filter((count) => takesPlural(count, 'ar'))).toEqual([3, 10, 103, 110]);
  expect([0.5, 1, 1.5, 2].filter((count) => takesPlural(count, 'en'))).toEqual([1.5, 2]);
});
