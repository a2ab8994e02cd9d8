import { soak } from '../bench/soak/soak';
import { expect, test } from './fixtures';

test('every sale is stored exactly once, whichever requests fail while it is made', async ({
  backEnd: _,
  browser,
  server,
}) => {
  test.setTimeout(180_000);
  const { faults } = await soak(browser, server, 10);
  expect(faults).toEqual([]);
});
