import { spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { relative } from 'node:path';
import { checkTexts } from './check-texts';
import { ensureChromium } from './find-chromium';
import { run } from './run';

/**
 * The steps of `npm test`. To run only some of the tests, pass the names of steps, folders or files:
 *
 *     npm test unit journeys
 *     npm test src/sale e2e/payment.spec.ts
 */
const steps: Record<string, () => Promise<void>> = {
  types: async () => {
    for (const part of ['app', 'worker', 'spec', 'tools'])
      await run('tsc', ['-p', `tsconfig.${part}.json`, '--noEmit']);
  },
  lint: async () => {
    await run('eslint', ['.']);
    checkTexts();
    const { checkCalls } = await import('./check-calls');
    checkCalls();
  },
  unit: async () => {
    await testInNode('src/calc', 'server-library');
    await testInBrowser([]);
  },
  'back-end': () => testInNode('back-end'),
  build: async () => {
    await run('ng', ['build']);
    await buildForJourneys();
  },
  journeys: async () => {
    await buildForJourneys();
    await playJourneys();
  },
};

try {
  await runWanted(process.argv.slice(2));
} catch (error) {
  console.error(error instanceof Error ? error.message : error);
  process.exitCode = 1;
}

async function runWanted(wanted: readonly string[]): Promise<void> {
  const paths = wanted.filter((name) => !(name in steps));
  const unknown = paths.find((path) => !existsSync(path));
  if (unknown !== undefined) {
    const names = Object.keys(steps).join(', ');
    throw new Error(`“${unknown}” is neither a path nor one of the steps: ${names}.`);
  }
  const names = Object.keys(steps).filter((name) => wanted.length === 0 || wanted.includes(name));
  // Run the end-to-end tests ("journeys") alone, because some of them check how fast the app responds.
  const sideBySide = names.filter((name) => name !== 'journeys');
  if (sideBySide.length > 1) await runSideBySide(sideBySide);
  else for (const name of sideBySide) await steps[name]?.();
  if (names.includes('journeys')) await (names.includes('build') ? playJourneys() : steps.journeys?.());
  for (const path of paths) await testPath(relative('.', path));
}

/**
 * Runs several steps in parallel, each in its own process. The output of a step is printed as a whole when the step has
 * ended, so that the outputs don't mix.
 */
async function runSideBySide(names: readonly string[]): Promise<void> {
  console.log(`Running in parallel: ${names.join(', ')}`);
  const results = await Promise.all(names.map(async (name) => ({ name, isPassed: await runAside(name) })));
  const failed = results.filter(({ isPassed }) => !isPassed).map(({ name }) => name);
  if (failed.length > 0) throw new Error(`These steps failed: ${failed.join(', ')}.`);
}

function runAside(step: string): Promise<boolean> {
  const begin = performance.now();
  const env = { ...process.env, ...(process.stdout.isTTY && { FORCE_COLOR: '1' }) };
  const child = spawn('tsx', ['tools/test.ts', step], { stdio: ['ignore', 'pipe', 'pipe'], env });
  const output: Buffer[] = [];
  for (const stream of [child.stdout, child.stderr]) stream.on('data', (data: Buffer) => output.push(data));
  return new Promise((resolve, reject) => {
    child.once('error', reject);
    child.once('close', (code) => {
      const seconds = Math.round((performance.now() - begin) / 1000);
      console.log(`\n── ${step}: ${code === 0 ? 'passed' : 'failed'} after ${seconds} s`);
      process.stdout.write(Buffer.concat(output));
      resolve(code === 0);
    });
  });
}

/** Runs the tests in a file or folder. Tests that need no browser run in Node.js, because that is much faster. */
function testPath(path: string): Promise<void> {
  if (path.startsWith('e2e')) return buildForJourneys().then(() => playJourneys(path));
  if (['back-end', 'server-library', 'src/calc'].some((folder) => path.startsWith(folder)))
    return testInNode(path);
  return testInBrowser(['--include', path.endsWith('.ts') ? path : `${path}/**/*.spec.ts`]);
}

function testInNode(...paths: readonly string[]): Promise<void> {
  return run('vitest', ['run', '--config', 'vitest.node.config.ts', ...paths]);
}

function testInBrowser(options: readonly string[]): Promise<void> {
  return run('ng', ['test', ...options], { CHROME_BIN: ensureChromium() });
}

function buildForJourneys(): Promise<void> {
  return run('ng', ['build', '--configuration', 'local']);
}

function playJourneys(...paths: readonly string[]): Promise<void> {
  return run('playwright', ['test', ...paths], { CHROME_BIN: ensureChromium() });
}
