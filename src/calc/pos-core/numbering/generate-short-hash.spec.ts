import { expect, it } from 'vitest';
import { generateShortHash } from './generate-short-hash';

it.each([
  ['a', '61'],
  ['abc', '17862'],
  // Hashes to the lowest 32-bit number, which has no positive counterpart.
  ['polygenelubricants', '800000'],
])('hashes %s', (text, hash) => {
  expect(generateShortHash(text)).toEqual(hash);
});
