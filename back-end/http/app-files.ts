import { createHash } from 'node:crypto';
import { readFile, stat } from 'node:fs/promises';
import { extname, join, relative, resolve, sep } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';
import { Hono, type Context } from 'hono';
import { getMimeType } from 'hono/utils/mime';

type Encoding = 'br' | 'gzip';

interface AppFile {
  readonly content: Uint8Array<ArrayBuffer>;
  readonly type: string;
  readonly etag: string;
  readonly modified: number;
  readonly isCompressible: boolean;
  /** Compresses the content on the first call and keeps the result for later calls. */
  readonly compressed: (encoding: Encoding) => Promise<Uint8Array<ArrayBuffer>>;
}

/**
 * The extensions of files that are worth compressing. Photos and fonts aren't in this list, because their formats are
 * already compressed.
 */
const compressible = new Set(['.css', '.html', '.js', '.json', '.map', '.svg', '.txt', '.webmanifest']);
/**
 * Matches file names that contain a hash, such as "main-1nGPXjTq.js". The hash must contain a capital letter or a
 * digit. Otherwise, the eight letters of "terminal" in "card-terminal.svg" would look like a hash, too.
 */
const hashedName = /[-.](?=[\w-]*[A-Z\d])[\w-]{8}\.\w+$/;

/**
 * Serves the built app like a production server. Files are compressed, and browsers may cache files with a hash in
 * their name forever. A path without a file extension, such as "/sell/classic", is a page of the app, so the response
 * is `index.html`.
 */
export function appFileRoutes(appFolder: string, brotliQuality = 6): Hono {
  const root = resolve(appFolder);
  const files = new Map<string, Promise<AppFile>>();

  const load = async (path: string): Promise<AppFile | undefined> => {
    const info = await stat(path).catch(() => undefined);
    if (!info?.isFile()) return undefined;
    const known = await files.get(path)?.catch(() => undefined);
    if (known?.modified === info.mtimeMs) return known;
    const reading = readAppFile(path, info.mtimeMs, brotliQuality);
    files.set(path, reading);
    return reading;
  };
  void stat(root).catch(() =>
    console.warn(`The folder ${root} does not exist yet. Build the app; no restart is needed.`),
  );

  const routes = new Hono();
  routes.get('*', async (c) => {
    const path = resolve(root, `.${decodePath(c.req.path)}`);
    if (path !== root && !path.startsWith(root + sep)) return c.notFound();
    const isRoute = extname(path) === '';
    const file = await load(isRoute ? join(root, 'index.html') : path);
    if (!file) return c.text(isRoute ? 'The app is not built yet.' : 'No such file.', 404);
    return answer(c, file, hashedName.test(relative(root, path)));
  });
  return routes;
}

async function answer(c: Context, file: AppFile, immutable: boolean): Promise<Response> {
  c.header('Cache-Control', immutable ? 'public, max-age=31536000, immutable' : 'no-cache');
  c.header('ETag', file.etag);
  c.header('Vary', 'Accept-Encoding');
  if (c.req.header('If-None-Match') === file.etag) return c.body(null, 304);
  c.header('Content-Type', file.type);
  const accepted = c.req.header('Accept-Encoding') ?? '';
  const encoding = (['br', 'gzip'] as const).find((name) => accepted.includes(name));
  if (!encoding || !file.isCompressible) return c.body(file.content);
  c.header('Content-Encoding', encoding);
  return c.body(await file.compressed(encoding));
}

async function readAppFile(path: string, modified: number, brotliQuality: number): Promise<AppFile> {
  const content = new Uint8Array(await readFile(path));
  const type = getMimeType(path) ?? 'application/octet-stream';
  const etag = `"${createHash('sha1').update(content).digest('base64url')}"`;
  const isCompressible = compressible.has(extname(path));
  const kept = new Map<Encoding, Promise<Uint8Array<ArrayBuffer>>>();
  const compressed = (encoding: Encoding) => {
    const bytes = kept.get(encoding) ?? compress(content, encoding, brotliQuality);
    kept.set(encoding, bytes);
    return bytes;
  };
  return { content, type, etag, modified, isCompressible, compressed };
}

async function compress(
  content: Uint8Array,
  encoding: Encoding,
  brotliQuality: number,
): Promise<Uint8Array<ArrayBuffer>> {
  if (encoding === 'gzip') return new Uint8Array(await promisify(gzip)(content, { level: 6 }));
  const params = {
    [constants.BROTLI_PARAM_QUALITY]: brotliQuality,
    [constants.BROTLI_PARAM_SIZE_HINT]: content.length,
  };
  return new Uint8Array(await promisify(brotliCompress)(content, { params }));
}

function decodePath(path: string): string {
  try {
    return decodeURIComponent(path);
  } catch {
    return path;
  }
}
