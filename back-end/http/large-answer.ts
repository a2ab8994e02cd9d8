import { promisify } from 'node:util';
import { gzip } from 'node:zlib';
import type { Context } from 'hono';
import type { BackEnd } from '../state';

/**
 * Sends a large response in compressed form. Don't add the `Content-Encoding` header: the browser would unpack the
 * data, but the app does this itself.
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
