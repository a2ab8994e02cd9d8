import { signInClient } from '../back-end/client.testing';
import { addToCart } from './cart-steps';
import { expect, test } from './fixtures';
import { loseNetwork, regainNetwork } from './network-steps';
import { chooseRegister, enterOwnRegister, expectToSellOn, restart } from './register-steps';

const cashier = 'cashier@example.com';
const inactiveTab = 'app-inactive-tab';

test('if another device takes over the register while this device is offline, this device is locked once it is online', async ({
  backEnd,
  openTill,
}) => {
  const page = await openTill();
  await enterOwnRegister(page);
  await loseNetwork(page);
  await backEnd('take-register', { registerId: 6, email: cashier });
  await expectToSellOn(page, 'Express');
  await regainNetwork(page);
  await expect(page.locator(inactiveTab)).toBeVisible();

  await page.locator('#it-inactivate-other').click();
  await expectToSellOn(page, 'Express');

  // Start the app without a network, and let another device take over the register. When the network returns, the
  // register must be locked on this device.
  await loseNetwork(page);
  await page.addInitScript(() =>
    Object.defineProperty(navigator, 'onLine', { configurable: true, get: () => false }),
  );
  await restart(page);
  await expectToSellOn(page, 'Express');
  await backEnd('take-register', { registerId: 6, email: cashier });
  await regainNetwork(page);
  await expect(page.locator(inactiveTab)).toBeVisible();
});

test('after a restart, the sell page opens even if the request to reserve the register ends in a server error', async ({
  backEnd,
  openTill,
}) => {
  const page = await openTill();
  await enterOwnRegister(page);
  await backEnd('expire-token', { email: cashier });
  await backEnd('status', { path: '/api/pos-service/registers', status: 503 });
  const failed = page.waitForResponse(
    (response) => response.url().endsWith('/selling-session') && response.status() === 503,
  );
  await page.reload();
  await failed;
  await expectToSellOn(page, 'Express');
  await expect(page.locator(inactiveTab)).toBeHidden();
});

test('if the register is closed on another device, the app leaves the sell page, and the cashier can open the register again', async ({
  openTill,
  server,
}) => {
  const page = await openTill();
  await enterOwnRegister(page);
  const elsewhere = await signInClient(server, cashier);
  const close = () => elsewhere.ask('PUT', '/api/pos/registers/6/close', { closingLogs: [] });

  await restart(page, '/switch-location');
  await expect(page.locator('#register-6')).toContainText('Opened');
  await close();
  await page.locator('#register-6').click();
  await page.locator('#open-register-btn').click();
  await expectToSellOn(page, 'Express');

  await addToCart(page, '2009');
  // Open the dialog for a cart line and leave it open. When the register is closed on another device, the app must
  // close the dialog and leave the sell page.
  await page.locator('app-sale-line').getByRole('button').click();
  await expect(page.locator('#line-quantity')).toBeVisible();
  await close();
  const comeToFront = () =>
    page.evaluate(() => {
      window.simulator?.toBackground();
      window.simulator?.toForeground();
    });
  await comeToFront();
  await page.waitForURL('**/select-location-register');
  await expect(page.getByText('Your register has been closed')).toBeVisible();
  await expect(page.locator('ion-modal')).toHaveCount(0);
  await restart(page, '/classic-sell');
  await page.waitForURL('**/select-location-register');

  await chooseRegister(page, 'Riyadh Main', 'Express');
  await page.locator('#open-register').click();
  await page.locator('#open-register-btn').click();
  await expectToSellOn(page, 'Express');
  // A new shift must not start with the products that were in the cart at the end of the previous shift.
  await expect(page.locator('#pay-btn').getByRole('button')).toBeDisabled();
  await expect(page.locator('app-sale-line')).toHaveCount(0);

  // Another device now closes the register and opens it again. This starts a new shift, so the app empties the cart.
  // The cashier must stay on the sell page and see a message that explains why the cart is empty.
  await addToCart(page, '2009');
  await close();
  await elsewhere.ask('PUT', '/api/pos/registers/6/open', { openingAmount: 0 });
  await comeToFront();
  await expect(page.getByText('so the cart is empty now')).toBeVisible();
  await expect(page.locator('app-sale-line')).toHaveCount(0);
});
