/*
 * Runs the soak helper with the browser and server fixtures and expects it to report no faults.
 */
import { soak } from '../bench/soak/soak';
import { expect, test } from './fixtures';

test('every sale is stored exactly once, even if the network and the back end fail at any moment', async ({
  backEnd: _,
  browser,
  server,
}) => {
  test.setTimeout(180_000);
  const { faults } = await soak(browser, server, 10);
  expect(faults).toEqual([]);
});
