import { test as base, type BrowserContext, expect, type Page } from '@playwright/test';
import { type RunningBackEnd, startBackEnd } from '../back-end/back-end';
import { demoPassword } from '../back-end/sign-in/demo-users';

export { expect };

interface TillOptions {
  /** The language that is already set on the device. `null` means a new device, which asks for the language. */
  readonly language?: 'en' | 'ar' | null;
  /** The browser context of another device. If missing, the page opens on the test's own device. */
  readonly context?: BrowserContext;
  readonly path?: string;
}

interface TillFixtures {
  /** Changes how the local back end behaves. For example, `await backEnd('slow', { ms: 800 })` delays all responses. */
  backEnd: <Answer>(devSwitch: string, body?: unknown) => Promise<Answer>;
  openTill: (options?: TillOptions) => Promise<Page>;
}

/** Gives each of Playwright's worker processes its own back end, which is reset to the demo data before every test. */
export const test = base.extend<TillFixtures, { server: RunningBackEnd }>({
  server: [
    async ({}, use) => {
      const server = await startBackEnd({ port: 0, appFolder: process.env.APP ?? 'dist/local' });
      await use(server);
      await server.close();
    },
    { scope: 'worker' },
  ],

  baseURL: ({ server }, use) => use(server.address),

  backEnd: async ({ server, request }, use) => {
    const call = async <Answer>(devSwitch: string, body?: unknown) => {
      const address = `${server.address}/api/dev/${devSwitch}`;
      const answer = await (devSwitch === 'log'
        ? request.get(address)
        : request.post(address, { data: body ?? {} }));
      expect(answer.ok(), `${devSwitch}: ${await answer.text()}`).toBe(true);
      return (answer.headers()['content-type']?.includes('json') ? await answer.json() : undefined) as Answer;
    };
    await call('reset');
    // Turn off announcements, because they would cover the page. The test about announcements turns them on again.
    await call('remote-configuration', { marketingPopupMobile: [] });
    await use(call);
  },

  openTill: async ({ backEnd: _, context: own, server }, use) => {
    const problems: string[] = [];
    const otherDevices = new Set<BrowserContext>();
    await use(async ({ language = 'en', context = own, path = '/' } = {}) => {
      if (context !== own) otherDevices.add(context);
      const page = await context.newPage();
      page.on('pageerror', (error) => problems.push(String(error)));
      page.on('console', (message) => {
        if (message.text().includes('Content Security Policy')) problems.push(message.text());
      });
      if (language) {
        await page.addInitScript((chosen) => {
          if (!localStorage.getItem('language')) localStorage.setItem('language', chosen);
        }, language);
      }
      await page.goto(server.address + path);
      return page;
    });
    // Playwright closes only the test's own device. Close the other devices, too, because they would send requests
    // during the next test.
    for (const context of otherDevices) await context.close();
    expect(problems, 'uncaught errors on the page').toEqual([]);
  },
});

export async function signIn(page: Page, email: string, password = demoPassword): Promise<void> {
  await page.locator('#email-input input').fill(email);
  await page.locator('#password-input input').fill(password);
  await page.locator('#login-btn').click();
}

/** Refuses the next sign-in, as if the password had been changed on another device. */
export async function refuseNextSignIn(
  page: Page,
  message = 'Incorrect username or password.',
): Promise<void> {
  const refusal = { __type: 'NotAuthorizedException', message };
  await page.route('**/cloud/user-pool', (route) => route.fulfill({ status: 400, json: refusal }), {
    times: 1,
  });
}
