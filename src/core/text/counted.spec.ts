import { expect, it } from 'vitest';
import { takesPlural } from './counted';

it('chooses the singular or the plural after a number by the rules of Arabic and English', () => {
  const counts = [1, 2, 3, 10, 11, 100, 102, 103, 110, 111];
  expect(counts.filter((count) => takesPlural(count, 'ar'))).toEqual([3, 10, 103, 110]);
  expect([0.5, 1, 1.5, 2].filter((count) => takesPlural(count, 'en'))).toEqual([1.5, 2]);
});
