/*
 * Opens a page with shared components in English and in Arabic, swipes one row out of a list, and
 * then reads a help text with the network switched off. The swipe direction is mirrored between
 * the languages.
 */
import { expect, signIn, test } from './fixtures';

for (const { language, towardsStart, learnMore } of [
  { language: 'en', towardsStart: -1, learnMore: 'Learn more' },
  { language: 'ar', towardsStart: 1, learnMore: 'معرفة المزيد' },
] as const) {
  test(`a swipe removes a row from a list, and the help behind “Learn more” can be read offline (${language})`, async ({
    openTill,
  }) => {
    const page = await openTill({ language });
    await signIn(page, 'manager@example.com');
    await expect(page).toHaveURL(/app-dashboard/);
    // Must be stored before the next page load, so that the app starts with it.
    await page.evaluate(() => localStorage.setItem('offlineMode', 'true'));
    // The app has to load the text behind "Learn more" in advance, so that it can be read without a network.
    const explanation = page.waitForResponse(async (response) =>
      (await response.text().catch(() => '')).includes('app-learn-more'),
    );
    await page.goto(new URL('/dev/shared-parts', page.url()).href);

    const rows = page.locator('app-swipe-row');
    await expect(rows).toHaveText(['Riyadh', 'Jeddah', 'Mecca']);
    const jeddah = rows.nth(1);
    await jeddah.scrollIntoViewIfNeeded();
    const { x, y, width, height } = (await jeddah.boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 };
    const [middle, line] = [x + width / 2, y + height / 2];
    // The swipe covers 90 % of the row. In a row from 0 to 400, it runs from 380 to 20 in English
    // and from 20 to 380 in Arabic.
    await page.mouse.move(middle - towardsStart * width * 0.45, line);
    await page.mouse.down();
    await page.mouse.move(middle + towardsStart * width * 0.45, line, { steps: 12 });
    await page.mouse.up();
    await expect(rows).toHaveText(['Riyadh', 'Mecca']);

    // Going offline before this response has arrived could leave the help text unloaded.
    await explanation;
    await page.context().setOffline(true);
    await page.getByRole('button', { name: learnMore }).click();
    await expect(page.locator('app-learn-more')).toContainText('250');
  });
}
