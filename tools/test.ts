import { existsSync } from 'node:fs';
import { relative } from 'node:path';
import { checkTexts } from './check-texts';
import { ensureChromium } from './find-chromium';
import { run } from './run';

/**
 * `npm test` runs all checks that a change has to pass. Names run single steps (`npm test unit journeys`), and paths
 * run single tests (`npm test src/sale e2e/payment.spec.ts`).
 */
const steps: Record<string, () => Promise<void>> = {
  types: async () => {
    for (const part of ['app', 'worker', 'spec', 'tools'])
      await run('tsc', ['-p', `tsconfig.${part}.json`, '--noEmit']);
  },
  lint: async () => {
    await run('eslint', ['.']);
    checkTexts();
  },
  unit: () => testInBrowser([]),
  'back-end': () => testInNode('back-end'),
  build: () => run('ng', ['build']),
  journeys: () => playJourneys(),
};

await runWanted(process.argv.slice(2));

async function runWanted(wanted: readonly string[]): Promise<void> {
  const paths = wanted.filter((name) => !(name in steps));
  const unknown = paths.find((path) => !existsSync(path));
  if (unknown !== undefined) {
    const names = Object.keys(steps).join(', ');
    console.error(`“${unknown}” is neither a test’s path nor one of the steps: ${names}.`);
    process.exitCode = 1;
    return;
  }
  const names = Object.keys(steps).filter((name) => wanted.length === 0 || wanted.includes(name));
  // These steps use one core each, so run them at the same time. The others use all cores.
  const sideBySide = names.filter((name) => ['types', 'lint', 'build'].includes(name));
  await runSteps(sideBySide);
  for (const name of names) if (!sideBySide.includes(name)) await runSteps([name]);
  for (const path of paths) await testPath(relative('.', path));
}

async function runSteps(names: readonly string[]): Promise<void> {
  if (names.length > 0) console.log(`\n── ${names.join(', ')}`);
  await Promise.all(names.map(async (name) => steps[name]?.()));
}

/** Runs the tests in a file or folder. Tests that need no browser run in Node.js, because that is much faster. */
function testPath(path: string): Promise<void> {
  if (path.startsWith('e2e')) return playJourneys(path);
  if (path.startsWith('back-end') || path.startsWith('src/calc')) return testInNode(path);
  return testInBrowser(['--include', path.endsWith('.ts') ? path : `${path}/**/*.spec.ts`]);
}

function testInNode(path: string): Promise<void> {
  return run('vitest', ['run', '--config', 'vitest.node.config.ts', path]);
}

function testInBrowser(options: readonly string[]): Promise<void> {
  return run('ng', ['test', ...options], { CHROME_BIN: ensureChromium() });
}

async function playJourneys(...paths: readonly string[]): Promise<void> {
  await run('ng', ['build', '--configuration', 'local']);
  await run('playwright', ['test', ...paths], { CHROME_BIN: ensureChromium() });
}
