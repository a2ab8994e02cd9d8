import { promisify } from 'node:util';
import { gzip } from 'node:zlib';
import type { Context } from 'hono';
import type { BackEnd } from '../state';

/**
 * Sends a large JSON response, which is compressed unless a test has set `switches.gzip` to `false`. Don't add the
 * `Content-Encoding` header. It would make the browser unpack the response, but the app expects compressed data and
 * unpacks it itself.
 */
export async function largeAnswer(c: Context, { switches }: BackEnd, answer: object): Promise<Response> {
  if (!switches.gzip) return c.json(answer);
  const packed = await promisify(gzip)(JSON.stringify(answer), { level: 1 });
  return c.body(new Uint8Array(packed), 200, {
    'Content-Type': 'application/octet-stream',
    'X-Content-Encoding': 'gzip',
    'X-Content-Unzip-Type': 'application/json',
  });
}
