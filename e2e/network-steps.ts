import type { Page } from '@playwright/test';
import type {} from '../src/platform/simulator';

/** Matches all requests to the back end and to the cloud services. */
export const backEndRequests = /\/(api|cloud)\//;

/** Tells the app that the device has no network, and makes all requests fail. */
export async function loseNetwork(page: Page): Promise<void> {
  await page.route(backEndRequests, (route) => route.abort());
  await page.evaluate(() => window.simulator?.loseNetwork());
}

export async function regainNetwork(page: Page): Promise<void> {
  await page.unroute(backEndRequests);
  await page.evaluate(() => window.simulator?.regainNetwork());
}
