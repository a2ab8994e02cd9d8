import type { Page } from '@playwright/test';
import type {} from '../src/platform/simulator';

/** Everything but the app's own files. */
export const services = /\/(api|cloud)\//;

/** The device says that it has no network, and nothing answers any more. */
export async function loseNetwork(page: Page): Promise<void> {
  await page.route(services, (route) => route.abort());
  await page.evaluate(() => window.simulator?.loseNetwork());
}

export async function regainNetwork(page: Page): Promise<void> {
  await page.unroute(services);
  await page.evaluate(() => window.simulator?.regainNetwork());
}
