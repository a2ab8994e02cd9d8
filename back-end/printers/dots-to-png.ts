import { crc32, deflateSync } from 'node:zlib';

/**
 * Converts a picture from a print job into a black-and-white PNG. In `dots`, each bit is a pixel, and 1 means black.
 */
export function dotsToPng(width: number, height: number, dots: Uint8Array): Uint8Array<ArrayBuffer> {
  const size = Buffer.alloc(8);
  size.writeUInt32BE(width, 0);
  size.writeUInt32BE(height, 4);
  const rowBytes = width / 8;
  // Each row of a PNG starts with a filter number; 0 means no filter. Invert all bits, because 1 means white in a PNG,
  // but black in `dots`.
  const rows = Array.from({ length: height }, (_, row) => [
    0,
    ...dots.subarray(row * rowBytes, (row + 1) * rowBytes).map((byte) => ~byte),
  ]).flat();
  return Uint8Array.from(
    Buffer.concat([
      Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]),
      chunk('IHDR', Buffer.concat([size, Buffer.from([1, 0, 0, 0, 0])])),
      chunk('IDAT', deflateSync(Buffer.from(rows))),
      chunk('IEND', Buffer.alloc(0)),
    ]),
  );
}

function chunk(name: string, content: Buffer): Buffer {
  const [length, sum] = [Buffer.alloc(4), Buffer.alloc(4)];
  const named = Buffer.concat([Buffer.from(name), content]);
  length.writeUInt32BE(content.length);
  sum.writeUInt32BE(crc32(named));
  return Buffer.concat([length, named, sum]);
}
