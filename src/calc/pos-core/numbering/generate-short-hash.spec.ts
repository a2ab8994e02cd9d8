import { expect, it } from 'vitest';
import { generateShortHash } from './generate-short-hash';

it.each([
  ['a', '61'],
  ['abc', '17862'],
  // The hash of this text is −2³¹, the lowest signed 32-bit integer. Its absolute value is too high for a signed 32-bit
  // integer.
  ['polygenelubricants', '800000'],
])('returns the expected short hash of the text "%s"', (text, hash) => {
  expect(generateShortHash(text)).toEqual(hash);
});
