import type {} from '../src/platform/simulator';
import { expect, refuseNextSignIn, test } from './fixtures';
import { enterOwnRegister, expectToSellOn } from './register-steps';

test('if a background request fails because the sign-in has expired, the cashier stays on the sell page', async ({
  backEnd,
  openTill,
}) => {
  const page = await openTill();
  const isLoaded = page.waitForResponse('**/products/variants');
  await enterOwnRegister(page);
  await isLoaded;
  // Make the back end refuse to renew the token. Do this before the token expires. Otherwise, a background request
  // could renew the expired token first.
  await refuseNextSignIn(page);
  const refused = page.waitForResponse('**/cloud/user-pool');
  const isMet = page.waitForResponse(
    (response) => response.url().includes('/api/pos') && response.status() === 401,
  );
  await backEnd('expire-token', { email: 'cashier@example.com' });
  // Make the app send its background requests now. The app sends them every hour, and whenever the network returns.
  await page.evaluate(() => window.simulator?.loseNetwork());
  await page.evaluate(() => window.simulator?.regainNetwork());
  await isMet;
  await refused;
  await page.locator('#open-search button').click();
  await expect(page.getByRole('searchbox')).toBeFocused();
  await expectToSellOn(page, 'Express');

  // Unlike a background request, a search by the cashier opens the sign-in page if the token can't be renewed.
  await page.keyboard.type('coff');
  await expect(page).toHaveURL(/auth\/login/);
});

test('promotions are loaded even if the first request for them fails', async ({ backEnd, openTill }) => {
  const path = '/api/marketing/promotions';
  await backEnd('status', { path, status: 503 });
  const page = await openTill();
  const changes = (status: number) =>
    page.waitForResponse((response) => response.url().includes(path) && response.status() === status);
  const failed = changes(503);
  await enterOwnRegister(page);
  await failed;
  const arrived = changes(200);
  await backEnd('status', { path });
  await arrived;

  await page.locator('#open-search button').click();
  await expect(page.getByRole('searchbox')).toBeFocused();
  for (const sku of ['6401', '6402', '6403']) {
    await page.keyboard.type(sku);
    await page.keyboard.press('Enter');
  }
  await expect(page.getByText('Bakery: buy 2, get 1 free')).toHaveCount(1);
});
