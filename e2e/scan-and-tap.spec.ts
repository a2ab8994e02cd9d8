/*
 * Runs two browser tests for each of four registers, in which a hand scanner delivers products
 * while the cashier is busy with something else. The first test follows scans made during editing
 * and payment into a message, and from there into the cart. The second taps the payment button
 * while scans are still being looked up, and expects the questions for serial numbers to come
 * first. Both slow the back end down for a while, so that taps can overtake lookups.
 */
import type { Page } from '@playwright/test';
import { expect, test } from './fixtures';
import { scan } from './hand-scanner';
import { enterOwnRegister } from './register-steps';

const phone = { width: 390, height: 844 };
const tablet = { width: 1280, height: 800 };
/**
 * The totals here and in olaya belong to the cart of the second test: two products with code 5001
 * and one with code 2014.
 */
const main = { location: 'Riyadh Main', serial: 'PH-100', total: '4,608.00' };
const olaya = {
  location: 'Olaya, Riyadh',
  serial: 'PH-200',
  total: '5,069.80',
  email: 'manager.new@example.com',
};

/**
 * The app uses an older or a newer API for sales, depending on the user. It shows products as a list or as tiles,
 * depending on the register. These four pairs of a user and a register cover all combinations.
 */
const tills = [
  { ...main, register: 'Express', email: 'cashier@example.com', screen: phone },
  { ...main, register: 'Front', email: 'manager@example.com', screen: tablet },
  { ...olaya, register: 'Olaya 2', screen: phone },
  { ...olaya, register: 'Olaya 1', screen: tablet },
];

const line = (page: Page, name: string) => page.locator('app-sale-line', { hasText: name });
const missed = (page: Page) => page.getByRole('alert');

for (const { register, email, location, serial, total, screen } of tills) {
  test.describe(register, () => {
    test.use({ viewport: screen, screen });
    test.setTimeout(120_000);

    test('products that are scanned while the cashier edits a cart line aren’t added, but are listed in a message', async ({
      backEnd,
      openTill,
    }) => {
      const page = await openTill();
      await enterOwnRegister(page, email, register, location);
      await scan(page, '2014');
      await expect(line(page, 'Mug')).toBeVisible();

      await backEnd('slow', { ms: 1500 });
      // The lookup of this second Mug must still be running when its line is tapped. The editor
      // has to show 2, not the 1 from the first scan.
      await scan(page, '2014');
      await line(page, 'Mug').getByRole('button').first().click();
      await expect(page.locator('ion-progress-bar')).toBeVisible();
      await backEnd('slow', { ms: 0 });
      await expect(page.locator('#line-quantity')).toHaveValue('2');

      await page.locator('#line-quantity').fill('4');
      // The quantity field is open now, so these digits must neither land in it nor add a clock.
      // The line later shows 5 ×: the typed 4 plus one Mug scanned after confirming.
      await scan(page, '2009');
      await page.locator('#confirm-line').click();
      await scan(page, '2014', '2012');
      await expect(line(page, 'Bread')).toBeVisible();
      await expect(line(page, 'Mug')).toContainText('5 ×');
      await expect(missed(page)).toContainText('Wall clock');
      await expect(missed(page).locator('bdi')).toHaveCount(1);

      // The customer puts another clock on the counter while the payment page is open.
      await page.locator('#pay-btn, #pay-summary').click();
      await expect(page.locator('#pay-now')).toBeVisible();
      await scan(page, '2009');
      // One clock was missed in the editor and one during the payment, hence 2. This button only
      // closes the payment page. The button in the message then adds both clocks.
      const clocks = page.locator('app-payment').getByRole('button', { name: '2 × Wall clock' });
      await clocks.click();
      await expect(page.locator('app-payment')).toHaveCount(0);
      await missed(page).getByRole('button', { name: '2 × Wall clock' }).click();
      await expect(line(page, 'Wall clock')).toContainText('2 ×');
      await expect(missed(page)).toHaveCount(0);
    });

    test('after two products with serial numbers are scanned, the app asks for both serial numbers before the payment', async ({
      backEnd,
      openTill,
    }) => {
      const page = await openTill();
      await enterOwnRegister(page, email, register, location);
      await backEnd('slow', { ms: 1500 });
      await scan(page, '5001', '5001', '2014');
      await page.locator('#pay-btn, #pay-summary').click();
      await backEnd('slow', { ms: 0 });
      for (const number of [1, 2]) {
        await expect(page.locator('#serial-number input')).toBeFocused({ timeout: 20_000 });
        // An empty list shows that this is a fresh dialog. Without this check, the second round
        // could type into the first dialog before it has closed.
        await expect(page.locator('app-serial-chooser li')).toHaveCount(0);
        await page.keyboard.type(`${serial}${number}`);
        await page.keyboard.press('Enter');
        await expect(page.locator('app-serial-chooser li')).toHaveText([`${serial}${number}`]);
        await page.locator('#serials-done').click();
      }
      await expect(page.locator('app-payment')).toContainText(total);
    });
  });
}
