import { defineConfig } from '@playwright/test';
import { findChromium } from './tools/find-chromium';

export default defineConfig({
  testDir: 'e2e',
  timeout: 60_000,
  expect: { timeout: 7_000 },
  fullyParallel: true,
  workers: 6,
  // A fault fails twice; the report names what only a busy machine failed.
  retries: 1,
  forbidOnly: process.env.CI !== undefined,
  reporter: 'list',
  use: {
    launchOptions: { executablePath: findChromium() },
    viewport: { width: 390, height: 844 },
    // Moving pictures cost these machines, which draw without a graphics card, a tenth of the time.
    contextOptions: { reducedMotion: 'reduce' },
    // Recording takes a third of the time: what failed once is played again, and recorded then.
    trace: 'on-first-retry',
  },
});
