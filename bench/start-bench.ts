import { chromium } from 'playwright';
import { startBackEnd } from '../back-end/back-end';
import { ensureChromium } from '../tools/find-chromium';
import type { Figure } from './figure';

const ROUNDS = 5;

/**
 * Measures the start of the app on a new device: how much data is loaded, and how long it takes until the cashier can
 * type on the sign-in page.
 */
export async function measureStart(): Promise<readonly Figure[]> {
  // Use the best compression, as production servers do.
  const server = await startBackEnd({ port: 0, appFolder: 'dist/local', brotliQuality: 11 });
  const browser = await chromium.launch({ executablePath: ensureChromium() });
  const times: number[] = [];
  let bytes = 0;
  for (let round = 0; round < ROUNDS; round++) {
    const context = await browser.newContext({ viewport: { width: 390, height: 844 } });
    await context.addInitScript(() => localStorage.setItem('language', 'ar'));
    const page = await context.newPage();
    const network = await context.newCDPSession(page);
    await network.send('Network.enable');
    bytes = 0;
    network.on('Network.loadingFinished', ({ encodedDataLength }) => (bytes += encodedDataLength));

    const started = performance.now();
    await page.goto(server.address, { waitUntil: 'commit' });
    await page.locator('#email-input input').fill('a');
    times.push(performance.now() - started);
    await page.waitForLoadState('networkidle').catch(() => undefined);
    await context.close();
  }
  await browser.close();
  await server.close();
  times.sort((a, b) => a - b);
  return [
    { name: 'First load over the wire, fonts included', value: bytes / 1000, unit: 'kB', limit: 350 },
    {
      name: 'Sign-in page takes typing after (median)',
      value: times[ROUNDS >> 1] ?? NaN,
      unit: 'ms',
      limit: 1000,
    },
  ];
}
