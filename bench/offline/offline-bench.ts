import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type Browser, chromium, type Page } from 'playwright';
import { type RunningBackEnd, startBackEnd } from '../../back-end/back-end';
import { identityToken, callDevSwitch } from '../../back-end/demo-client.testing';
import { ensureChromium } from '../../tools/find-chromium';
import { run as runCommand } from '../../tools/run';
import type { Figure } from '../figure';
import type { Bench, Comparison } from './page';

/** The texts for which the benchmark searches. Some match many products, and "nothing" matches none. */
const typedTexts = ['g1', 'G77', 'cola', 'فاخر', 'ط', 'ا', 'اه', '6281', 'nothing'];

/**
 * Measures the app's speed and memory use with the data of a large shop. Most results are ratios: the time that the app
 * needs, divided by the time that IndexedDB alone needs for the same rows.
 */
export async function measureOffline(): Promise<readonly Figure[]> {
  const folder = await mkdtemp(join(tmpdir(), 'till-bench-'));
  const page = ['--browser', 'bench/offline/page.ts', '--ts-config', 'bench/offline/tsconfig.json'];
  await runCommand('ng', [
    'build',
    '--configuration',
    'local',
    ...page,
    '--output-path',
    folder,
    '--progress',
    'false',
  ]);
  const server = await startBackEnd({ port: 0, appFolder: join(folder, 'browser') });
  const browser = await chromium.launch({
    executablePath: ensureChromium(),
    args: ['--enable-blink-features=ForceEagerMeasureMemory'],
  });
  try {
    const corner = await measureShop(browser, server, 1_000, 500);
    const small = await measureShop(browser, server, 10_000, 5_000);
    const big = await measureShop(browser, server, 100_000, 50_000);
    return figures(corner, small, big);
  } finally {
    await browser.close();
    await server.close();
    await rm(folder, { recursive: true });
  }
}

type Shop = Awaited<ReturnType<typeof measureShop>>;

/** Loads the data of a shop on a new device. Measures the loading time, the memory use and the search times. */
async function measureShop(browser: Browser, server: RunningBackEnd, variants: number, customers: number) {
  const page = await openPage(browser, server);
  await callDevSwitch(server.address, 'catalogue', { variants });
  await callDevSwitch(server.address, 'customers', { count: customers });

  const products = await page.evaluate(() => bench.loadProducts());
  const megabytes = await page.evaluate(() => bench.megabytesUsed());
  const bareProducts = await page.evaluate(() => bench.writeBare('offlineProductVariants'));
  const lookUps = await page.evaluate(() => bench.lookUps());
  const category = await page.evaluate(() => bench.category(96));
  const searches: number[] = [];
  for (const text of typedTexts)
    searches.push(await page.evaluate((typed) => bench.searchProducts(typed), text));

  const people = await page.evaluate(() => bench.loadCustomers());
  const barePeople = await page.evaluate(() => bench.writeBare('customers'));
  const searchPeople = await page.evaluate(() => bench.searchCustomers('nobody is called that'));
  const byNumber = await page.evaluate(() => bench.searchCustomers('0500000400'));
  await page.context().close();
  return {
    ...{ products, bareProducts, megabytes, lookUps, category, searches },
    ...{ people, barePeople, searchPeople, byNumber },
  };
}

function figures(corner: Shop, small: Shop, big: Shop): Figure[] {
  const search = { app: Math.max(...big.searches), bare: Math.max(...small.searches) };
  const products = { app: big.products.milliseconds, bare: big.bareProducts };
  const people = { app: big.people.milliseconds, bare: big.barePeople };
  return [
    ...Object.entries(big.lookUps).map(([key, times]) =>
      ratio(`Look-up by ${key} / bare indexed read`, times, 2),
    ),
    ratio('Products of a category with 96 / bare indexed reads', big.category, 2),
    // The search should take equally long in shops of any size, so this ratio should be about 1. The limit is a little
    // higher, because times of only a few milliseconds vary between runs.
    ratio('Slowest search as typed, 100,000 variants / 10,000', search, 1.2),
    time('Slowest search as typed, 1,000 variants', Math.max(...corner.searches), 33),
    ratio('First load of 100,000 variants / bare write', products, 1.5),
    ratio('First load of 50,000 customers / bare write', people, 1.5),
    time(
      'Longest block of the main thread during the first load',
      Math.max(big.products.longestBlock, big.people.longestBlock),
      50,
    ),
    time('Scan during the first load (95 of 100)', big.products.scan, 50),
    time('Typed letter during the first load (95 of 100)', big.products.typedLetter, 50),
    ...memory(small.megabytes, big.megabytes),
    time('Customer by phone number, among 50,000', big.byNumber, 33),
    time('Search through 50,000 customers without a match', big.searchPeople),
  ];
}

function time(name: string, value: number, limit?: number): Figure {
  return { name, value, unit: 'ms', ...(limit && { limit }) };
}

function ratio(name: string, { app, bare }: Comparison, limit: number): Figure {
  const [ours, theirs] = [app, bare].map((ms) => ms.toFixed(ms < 100 ? 2 : 0));
  return { name, value: app / bare, unit: '×', limit, detail: `${ours} / ${theirs} ms` };
}

/**
 * Compares how much memory the app needs for a large and a small shop. Returns an empty list if the browser can't
 * measure memory, as is the case in Chromium's headless shell.
 */
function memory(small: number | undefined, big: number | undefined): Figure[] {
  if (!small || !big) return [];
  const name = 'Memory after the first load, 100,000 variants / 10,000';
  return [{ name, value: big / small, unit: '×', limit: 1.2, detail: `${big.toFixed(1)} MB` }];
}

async function openPage(browser: Browser, server: RunningBackEnd): Promise<Page> {
  const context = await browser.newContext();
  // Add headers that isolate the page from other origins. Without them, browsers refuse to measure the page's memory.
  await context.route(/(\/|\.js)$/, async (route) => {
    const response = await route.fetch();
    const isolated = {
      'Cross-Origin-Opener-Policy': 'same-origin',
      'Cross-Origin-Embedder-Policy': 'require-corp',
    };
    await route.fulfill({ response, headers: { ...response.headers(), ...isolated } });
  });
  const page = await context.newPage();
  await page.goto(server.address);
  await page.waitForFunction(() => 'bench' in globalThis);
  await page.evaluate(
    (token) => bench.signIn(token, 'demo'),
    await identityToken(server.address, 'manager@example.com'),
  );
  return page;
}

declare global {
  /** The functions from `page.ts`, which run in the browser. */
  const bench: Bench;
}
