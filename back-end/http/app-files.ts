import { createHash } from 'node:crypto';
import { readdir, readFile, stat } from 'node:fs/promises';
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
  /** Made once and kept; texts only, pictures and fonts are compressed already. */
  readonly compressed: Partial<Record<Encoding, Uint8Array<ArrayBuffer>>>;
}

const compressible = new Set(['.css', '.html', '.js', '.json', '.map', '.svg', '.txt', '.webmanifest']);
/** Eight characters before the ending; a word of that length has no capital and no digit. */
const hashedName = /[-.](?=[\w-]*[A-Z\d])[\w-]{8}\.\w+$/;

/** Serves the built app as a real host would: compressed, hashed files cached for ever, every route by one page. */
export function appFileRoutes(appFolder: string): Hono {
  const root = resolve(appFolder);
  const files = new Map<string, Promise<AppFile>>();

  const load = async (path: string): Promise<AppFile | undefined> => {
    const info = await stat(path).catch(() => undefined);
    if (!info?.isFile()) return undefined;
    const known = await files.get(path)?.catch(() => undefined);
    if (known?.modified === info.mtimeMs) return known;
    const reading = readAppFile(path, info.mtimeMs);
    files.set(path, reading);
    return reading;
  };
  // Compressing ahead of the first visitor keeps measurements of the first load honest.
  void readdir(root, { recursive: true }).then(
    (names) => Promise.allSettled(names.map((name) => load(join(root, name)))),
    () => console.warn(`No app in ${root} yet: build it, and it is served without a restart.`),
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

function answer(c: Context, file: AppFile, immutable: boolean): Response {
  c.header('Cache-Control', immutable ? 'public, max-age=31536000, immutable' : 'no-cache');
  c.header('ETag', file.etag);
  c.header('Vary', 'Accept-Encoding');
  if (c.req.header('If-None-Match') === file.etag) return c.body(null, 304);
  c.header('Content-Type', file.type);
  const accepted = c.req.header('Accept-Encoding') ?? '';
  const encoding = (['br', 'gzip'] as const).find((name) => accepted.includes(name) && file.compressed[name]);
  if (encoding) c.header('Content-Encoding', encoding);
  return c.body((encoding && file.compressed[encoding]) ?? file.content);
}

async function readAppFile(path: string, modified: number): Promise<AppFile> {
  const content = new Uint8Array(await readFile(path));
  const compressed: AppFile['compressed'] = {};
  if (compressible.has(extname(path))) {
    const quality = {
      [constants.BROTLI_PARAM_QUALITY]: 9,
      [constants.BROTLI_PARAM_SIZE_HINT]: content.length,
    };
    compressed.br = new Uint8Array(await promisify(brotliCompress)(content, { params: quality }));
    compressed.gzip = new Uint8Array(await promisify(gzip)(content, { level: 9 }));
  }
  const type = getMimeType(path) ?? 'application/octet-stream';
  const etag = `"${createHash('sha1').update(content).digest('base64url')}"`;
  return { content, type, etag, modified, compressed };
}

function decodePath(path: string): string {
  try {
    return decodeURIComponent(path);
  } catch {
    return path;
  }
}
