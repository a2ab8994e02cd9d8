import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { chromium } from 'playwright';

/**
 * The names under which Chromium may be installed. The headless shell comes first, because it runs the tests faster.
 */
const usualNames = [
  'chromium-headless-shell',
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
  'chrome',
];

/**
 * Returns the path of the browser for the tests. If the environment variable CHROME_BIN is set, returns its value.
 * Otherwise, looks for a browser in the folders of PATH, and then for the browser that Playwright has installed.
 * Returns `undefined` if no browser is found.
 */
export function findChromium(): string | undefined {
  const named = process.env.CHROME_BIN;
  if (named) return named;
  const folders = (process.env.PATH ?? '').split(delimiter);
  const candidates = usualNames.flatMap((name) => folders.map((folder) => join(folder, name)));
  return [...candidates, chromium.executablePath()].find((path) => existsSync(path));
}

/**
 * Returns the path of a Chromium browser. If there is none, installs one with Playwright or, if this fails, with the
 * system's package manager.
 */
export function ensureChromium(): string {
  const found = findChromium();
  if (found) return found;

  console.log('No Chromium was found on this machine. Installing it now.');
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
  throw new Error('Chromium could not be installed. Install it yourself, and set CHROME_BIN to its path.');
}
