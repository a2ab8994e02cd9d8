import { tsImport } from 'tsx/esm/api';
import { defineConfig } from 'vitest/config';
import type { BrowserCommand } from 'vitest/node';

type BackEndModule = typeof import('./back-end/back-end');
type RunningBackEnd = Awaited<ReturnType<BackEndModule['startBackEnd']>>;

let loading: Promise<BackEndModule> | undefined;
const backEnds = new Map<string, RunningBackEnd>();

/** Lets a test in the browser talk to a local back end of its own; gives its address. */
const openBackEnd: BrowserCommand = async () => {
  loading ??= tsImport('./back-end/back-end.ts', import.meta.url) as Promise<BackEndModule>;
  const backEnd = await (await loading).startBackEnd({ port: 0, appFolder: 'src' });
  backEnds.set(backEnd.address, backEnd);
  return backEnd.address;
};

const closeBackEnd: BrowserCommand<[address: string]> = async (_context, address) => {
  const backEnd = backEnds.get(address);
  backEnds.delete(address);
  await backEnd?.close();
};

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
    {
      // A test that fails may leave its back end open, and `ng test` would never end.
      name: 'close-back-ends',
      configureVitest({ vitest }) {
        vitest.onClose(async () => {
          await Promise.all([...backEnds.values()].map((backEnd) => backEnd.close()));
        });
      },
    },
  ],
  test: {
    browser: { commands: { openBackEnd, closeBackEnd } },
    testTimeout: 60_000,
    hookTimeout: 60_000,
    // The run prints its seed, and `SEED=… npm test unit` runs the files in the same order again.
    sequence: { shuffle: { files: true }, seed: process.env.SEED ? Number(process.env.SEED) : undefined },
  },
});
