import { tsImport } from 'tsx/esm/api';
import { defineConfig } from 'vitest/config';
import type { BrowserCommand } from 'vitest/node';

type BackEndModule = typeof import('./back-end/back-end');
type RunningBackEnd = Awaited<ReturnType<BackEndModule['startBackEnd']>>;

let loading: Promise<BackEndModule> | undefined;
const backEnds = new Map<string, RunningBackEnd>();

/** Starts a local back end for a test that runs in the browser. Returns the URL of the back end. */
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
      // `ng test` serves web workers from the root folder, but a test requests them from the folder of its own file.
      name: 'find-bundled-workers',
      configureServer({ middlewares }) {
        middlewares.use((request, _response, next) => {
          request.url = request.url?.replace(/^.*(\/worker-[A-Z0-9]{8}\.js)\?worker_file.*$/, '$1');
          next();
        });
      },
    },
    {
      // Answers requests for feature flags with an empty list, so that they don't fail.
      name: 'answer-for-the-flag-service',
      configureServer({ middlewares }) {
        middlewares.use('/cloud/flags', (_request, response) => response.end('{}'));
      },
    },
    {
      // A failed test may not have closed its back end. An open back end would keep `ng test` from ending.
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
    // The test files run in random order. Each run prints its seed; `SEED=… npm test unit` repeats that order.
    sequence: { shuffle: { files: true }, seed: process.env.SEED ? Number(process.env.SEED) : undefined },
  },
});
