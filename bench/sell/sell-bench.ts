import { type Browser, chromium, type Page } from 'playwright';
import { startBackEnd } from '../../back-end/back-end';
import { callDevSwitch } from '../../back-end/demo-client.testing';
import { enterOwnRegister } from '../../e2e/register-steps';
import { ensureChromium } from '../../tools/find-chromium';
import type { Figure } from '../figure';

const LINES = 50;
const ROUNDS = 15;

/**
 * Measures how long the new total takes to appear after a scan or a tap, with 100,000 products in the shop and 50 lines
 * in the cart.
 */
export async function measureSell(): Promise<readonly Figure[]> {
  const server = await startBackEnd({ port: 0, appFolder: 'dist/local' });
  await callDevSwitch(server.address, 'catalogue', { variants: 100_000, pageRows: 1_000 });
  await callDevSwitch(server.address, 'remote-configuration', { marketingPopupMobile: [] });
  const browser = await chromium.launch({ executablePath: ensureChromium() });
  try {
    const list = await openBusyTill(browser, server.address, 'cashier@example.com', 'Express');
    const scans = await measure(list, (round) => scan(list, `G${LINES - round}`));
    await list.getByRole('searchbox').fill('Fresh rice');
    await list.locator('app-product-row').first().waitFor();
    const taps = await measure(list, () => list.locator('app-product-row button').first().click());

    const grid = await openBusyTill(browser, server.address, 'manager@example.com', 'Front');
    await grid.locator('.leave-search').click();
    const tile = grid.locator('app-product-tile .tap-area', { hasText: 'Coffee beans' });
    const tiles = await measure(grid, () => tile.click());
    return [
      {
        name: 'From a scanner’s Enter to the new total, back end included',
        value: scans,
        unit: 'ms',
        limit: 50,
      },
      { name: 'From a tap on a found product to the new total', value: taps, unit: 'ms', limit: 50 },
      { name: 'From a tap on a tile to the new total', value: tiles, unit: 'ms', limit: 50 },
    ];
  } finally {
    await browser.close();
    await server.close();
  }
}

/** Opens the app in a phone-sized page, waits until all products are downloaded, and adds 50 products to the cart. */
async function openBusyTill(
  browser: Browser,
  address: string,
  email: string,
  register: string,
): Promise<Page> {
  const page = await browser.newPage({ viewport: { width: 390, height: 844 } });
  await page.addInitScript(() => localStorage.setItem('language', 'en'));
  await page.goto(address);
  await enterOwnRegister(page, email, register);
  await untilSynced(page);
  await page.locator('#open-search button').click();
  for (let product = 1; product <= LINES; product++) await scan(page, `G${product}`);
  return page;
}

/**
 * Waits until the device has downloaded all products. The download counts as complete when no products have arrived for
 * five seconds.
 */
async function untilSynced(page: Page): Promise<void> {
  const isPage = (response: { url(): string }) => response.url().endsWith('/products/variants');
  const more = () => page.waitForResponse(isPage, { timeout: 5_000 }).catch(() => undefined);
  while (await more());
}

/** Types a code and waits until the product is in the cart. */
async function scan(page: Page, code: string): Promise<void> {
  await page.keyboard.type(code);
  const before = await page.locator('#summary-btn').textContent();
  await page.keyboard.press('Enter');
  await page.waitForFunction((text) => document.querySelector('#summary-btn')?.textContent !== text, before);
}

/** Returns the median time from a tap, or from the Enter key that ends a scan, until the page shows the new total. */
async function measure(page: Page, act: (round: number) => Promise<void>): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    const time = page.evaluate(
      () =>
        new Promise<number>((resolve) => {
          let start = 0;
          const listening = new AbortController();
          const early = { capture: true, signal: listening.signal };
          addEventListener('click', () => (start = performance.now()), early);
          addEventListener(
            'keydown',
            ({ key }) => {
              if (key === 'Enter') start = performance.now();
            },
            early,
          );
          const footer = document.querySelector('#summary-btn');
          if (!footer) throw new Error('The page shows no cart total.');
          new MutationObserver((_, watch) => {
            watch.disconnect();
            listening.abort();
            requestAnimationFrame(() => resolve(performance.now() - start));
          }).observe(footer, { subtree: true, childList: true, characterData: true });
        }),
    );
    await act(round);
    times.push(await time);
  }
  times.sort((a, b) => a - b);
  return times[ROUNDS >> 1] ?? NaN;
}
