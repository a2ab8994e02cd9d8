/*
 * Starts a real back end on a temporary app folder and checks over HTTP how it serves files, which
 * requests it refuses, and that the printer page opens. The tests share one folder and one server,
 * which are created before the first test and removed after the last. They only read, so their
 * order doesn't matter.
 */
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { get, type IncomingMessage } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { startBackEnd, type RunningBackEnd } from '../back-end';

let folder: string;
let backEnd: RunningBackEnd;
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'app-'));
  const appFolder = join(folder, 'app');
  await mkdir(appFolder);
  // This file lies next to the app folder, not in it, so that a test can try to reach it with
  // `..`.
  await writeFile(join(folder, 'private.txt'), 'not part of the app');
  await writeFile(join(appFolder, 'index.html'), '<title>Till</title>');
  await writeFile(join(appFolder, 'card-terminal.svg'), '<svg/>');
  // 500 copies of 20 characters make 10,000 bytes, which compress to almost nothing.
  await writeFile(join(appFolder, 'main-1nGPXjTq.js'), 'console.log("till");'.repeat(500));
  // With port 0, the operating system picks a free port.
  backEnd = await startBackEnd({ port: 0, appFolder });
});
afterAll(async () => {
  await backEnd.close();
  await rm(folder, { recursive: true });
});

/** Sends an HTTP request. The tests can't use `fetch`, because it ignores a custom `Host` header. */
const request = (path: string, headers = {}) =>
  new Promise<IncomingMessage>((resolve, reject) => {
    // `resume` discards the body. An unread body would keep the connection busy.
    get({ host: '127.0.0.1', port: backEnd.port, path, headers }, (answer) => resolve(answer.resume())).on(
      'error',
      reject,
    );
  });

it('browsers can cache the app’s compressed scripts for a year, but always get the latest index.html', async () => {
  // The server prefers Brotli, although gzip comes first here.
  const script = await request('/main-1nGPXjTq.js', { 'Accept-Encoding': 'gzip, br' });
  expect(script.headers).toMatchObject({
    'content-type': expect.stringContaining('javascript') as string,
    'content-encoding': 'br',
    'cache-control': 'public, max-age=31536000, immutable',
  });
  expect(Number(script.headers['content-length'])).toBeLessThan(100);

  expect((await request('/card-terminal.svg')).headers['cache-control']).toBe('no-cache');

  const route = await request('/sell/classic');
  expect(route.headers).toMatchObject({
    'content-type': 'text/html; charset=utf-8',
    'cache-control': 'no-cache',
  });
  // Both paths return `index.html`, so the ETag of one is valid for the other.
  const known = { 'If-None-Match': route.headers.etag };
  expect((await request('/', known)).statusCode).toBe(304);
  expect((await request('/missing-AB12CD34.js')).statusCode).toBe(404);
  // The encoded slash hides the `..` until the server decodes the path.
  expect((await request('/..%2fprivate.txt')).statusCode).toBe(404);
});

it.each([
  [{ Host: 'localhost:4300', Origin: 'capacitor://localhost' }, 200],
  [{ Host: 'localhost.elsewhere.example' }, 403],
  [{ Origin: 'https://elsewhere.example' }, 403],
  [{ Origin: 'null' }, 403],
])('answers requests from this machine and refuses all others (headers: %o)', async (headers, status) => {
  expect((await request('/', headers)).statusCode).toBe(status);
});

it('the URLs /printers and /printers/ both open the page with the printouts of the simulated printers', async () => {
  for (const path of ['/printers', '/printers/']) {
    expect(await (await fetch(backEnd.address + path)).text()).toContain('Printed in the shop');
  }
});
