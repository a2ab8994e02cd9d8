const digits = '0123456789ABCDEFGHJKMNPQRSTVWXYZ';

/** Creates a unique ID that starts with the time, so that sorting by ID also sorts by time. */
export function newUlid(time = Date.now()): string {
  const timePart = Array.from(
    { length: 10 },
    (_, place) => digits[Math.floor(time / 32 ** (9 - place)) % 32],
  );
  const random = [...crypto.getRandomValues(new Uint8Array(16))].map((byte) => digits[byte % 32]);
  return [...timePart, ...random].join('');
}
