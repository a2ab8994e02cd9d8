import { expect, it } from 'vitest';
import { generateShortHash } from './generate-short-hash';

it.each([
  ['a', '61'],
  ['abc', '17862'],
  // This case tests an overflow: the hash of the string is −2³¹, and its absolute value doesn't fit into a signed
  // 32-bit integer.
  ['polygenelubricants', '800000'],
])('the short hash of the string "%s" is always "%s"', (text, hash) => {
  expect(generateShortHash(text)).toEqual(hash);
});
