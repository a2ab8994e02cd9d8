/**
 * A random version-4 UUID. Browsers offer `randomUUID` on secure origins only, and a till may be
 * opened over plain http in the shop's own network.
 */
export function randomUuid(): string {
  if (typeof crypto.randomUUID === 'function') {
    return crypto.randomUUID();
  }
  const bytes = crypto.getRandomValues(new Uint8Array(16));
  const hex = Array.from(bytes, (byte, position) => {
    if (position === 6) return 0x40 | (byte & 0x0f); // version 4
    if (position === 8) return 0x80 | (byte & 0x3f); // variant
    return byte;
  })
    .map((byte) => byte.toString(16).padStart(2, '0'))
    .join('');
  return hex.replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-');
}
