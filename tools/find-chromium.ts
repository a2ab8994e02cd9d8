import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { chromium } from 'playwright';

/** The one without any window of its own comes first: it takes a quarter less time. */
const usualNames = [
  'chromium-headless-shell',
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
  'chrome',
];

/** The browser that the tests run in: the one named by CHROME_BIN, one on the PATH, or Playwright's own. */
export function findChromium(): string | undefined {
  const named = process.env.CHROME_BIN;
  if (named) return named;
  const folders = (process.env.PATH ?? '').split(delimiter);
  const candidates = usualNames.flatMap((name) => folders.map((folder) => join(folder, name)));
  return [...candidates, chromium.executablePath()].find((path) => existsSync(path));
}

/** Finds a Chromium or installs one: Playwright's where that can be had, else the system's. */
export function ensureChromium(): string {
  const found = findChromium();
  if (found) return found;

  console.log('No Chromium on this machine yet; installing one.');
  spawnSync('npx', ['playwright', 'install', '--with-deps', 'chromium-headless-shell', 'chromium'], {
    stdio: 'inherit',
  });
  const playwrights = findChromium();
  if (playwrights) return playwrights;

  if (process.getuid?.() === 0 && spawnSync('apt-get', ['--version']).status === 0) {
    spawnSync('apt-get', ['update'], { stdio: 'inherit' });
    for (const name of ['chromium-headless-shell', 'chromium']) {
      spawnSync('apt-get', ['install', '-y', '--no-install-recommends', name], { stdio: 'inherit' });
      const systems = findChromium();
      if (systems) return systems;
    }
  }
  throw new Error('The tests need a Chromium: install one and name it in the variable CHROME_BIN.');
}
