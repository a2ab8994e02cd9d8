import { checkTexts } from './check-texts';
import { ensureChromium } from './find-chromium';
import { run } from './run';

/**
 * `npm test`: everything that has to hold before a change lands. Names of steps run these alone,
 * such as `npm test unit journeys`.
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
  unit: () => run('ng', ['test'], { CHROME_BIN: ensureChromium() }),
  'back-end': () => run('vitest', ['run', '--config', 'vitest.back-end.config.ts']),
  build: () => run('ng', ['build']),
  journeys: async () => {
    await run('ng', ['build', '--configuration', 'local']);
    await run('playwright', ['test'], { CHROME_BIN: ensureChromium() });
  },
};

const wanted = process.argv.slice(2);
for (const [name, step] of Object.entries(steps)) {
  if (wanted.length > 0 && !wanted.includes(name)) continue;
  console.log(`\n── ${name}`);
  await step();
}
