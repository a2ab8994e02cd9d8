import { tsImport } from 'tsx/esm/api';
import { defineConfig } from 'vitest/config';
import type { BrowserCommand } from 'vitest/node';

const backEnds = new Map<string, { close(): Promise<void> }>();

/** Lets a test in the browser talk to a local back end of its own; gives its address. */
const openBackEnd: BrowserCommand = async () => {
  const module = (await tsImport(
    './back-end/back-end.ts',
    import.meta.url,
  )) as typeof import('./back-end/back-end');
  const backEnd = await module.startBackEnd({ port: 0, appFolder: 'src' });
  backEnds.set(backEnd.address, backEnd);
  return backEnd.address;
};

const closeBackEnd: BrowserCommand<[address: string]> = (_context, address) => backEnds.get(address)?.close();

export default defineConfig({
  plugins: [
    {
      // `ng test` serves bundled workers at the root, while a test looks for them beside its own file.
      name: 'find-bundled-workers',
      configureServer({ middlewares }) {
        middlewares.use((request, _response, next) => {
          request.url = request.url?.replace(/^.*(\/worker-[A-Z0-9]{8}\.js)\?worker_file.*$/, '$1');
          next();
        });
      },
    },
    {
      // The service that keeps the feature flags: it has none, but it is there.
      name: 'answer-for-the-flag-service',
      configureServer({ middlewares }) {
        middlewares.use('/cloud/flags', (_request, response) => response.end('{}'));
      },
    },
  ],
  test: {
    browser: { commands: { openBackEnd, closeBackEnd } },
    testTimeout: 60_000,
    hookTimeout: 60_000,
    // A fault fails twice. All tests share a machine, and some of them a page.
    retry: 1,
  },
});
