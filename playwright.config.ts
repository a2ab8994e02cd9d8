import { defineConfig } from '@playwright/test';
import { findChromium } from './tools/find-chromium';

export default defineConfig({
  testDir: 'e2e',
  timeout: 60_000,
  expect: { timeout: 7_000 },
  fullyParallel: true,
  workers: 6,
  // A real fault also fails the second try. A journey that passes the second try is reported as flaky.
  retries: 1,
  forbidOnly: process.env.CI !== undefined,
  reporter: 'list',
  use: {
    launchOptions: { executablePath: findChromium() },
    viewport: { width: 390, height: 844 },
    // Without a graphics card, animations take about a tenth of the time of the journeys.
    contextOptions: { reducedMotion: 'reduce' },
    // Recording a trace makes a journey a third slower, so only the second try is recorded.
    trace: 'on-first-retry',
  },
});
