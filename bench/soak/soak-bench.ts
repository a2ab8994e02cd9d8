import { chromium } from 'playwright';
import { startBackEnd } from '../../back-end/back-end';
import { ensureChromium } from '../../tools/find-chromium';
import type { Figure } from '../figure';
import { soak } from './soak';

const SALES_OF_EACH = 150;

/**
 * Checks that every sale is stored exactly once, even if the network or the back end fails or a page is reloaded.
 * Throws an error if a sale is missing or stored twice.
 */
export async function soakTills(): Promise<readonly Figure[]> {
  const server = await startBackEnd({ port: 0, appFolder: 'dist/local' });
  const browser = await chromium.launch({ executablePath: ensureChromium() });
  try {
    const { counts, faults } = await soak(browser, server, SALES_OF_EACH);
    if (faults.length > 0) throw new Error(faults.join('\n'));
    return Object.entries(counts).map(([name, count]) => ({ name, value: count }));
  } finally {
    await browser.close();
    await server.close();
  }
}
