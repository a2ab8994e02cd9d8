/*
 * Checks the format and uniqueness of the generated UUIDs on both paths: the built-in `randomUUID`
 * and the fallback that builds them from random bytes.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { randomUuid } from './random-uuid';

afterEach(() => vi.unstubAllGlobals());

it('makes version-4 UUIDs, with and without the help of the browser', () => {
  const { crypto } = globalThis;
  const version4 = /^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/;
  expect(randomUuid()).toMatch(version4);

  // This stub has no `randomUUID`, which forces the fallback. It calls the real `crypto` captured
  // above, because the global name now refers to the stub.
  vi.stubGlobal('crypto', {
    getRandomValues: (bytes: Uint8Array<ArrayBuffer>) => crypto.getRandomValues(bytes),
  });
  const uuids = Array.from({ length: 50 }, randomUuid);
  for (const uuid of uuids) expect(uuid).toMatch(version4);
  expect(new Set(uuids).size).toBe(50);
});
