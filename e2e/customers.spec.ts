/*
 * This test goes through the customer search of the payment page in Arabic: it finds an existing
 * customer, creates one, and tries to reuse that customer's phone number. The later steps depend
 * on the customer created in the middle.
 */
import { addToCart } from './cart-steps';
import { expect, test } from './fixtures';
import { enterOwnRegister } from './register-steps';

test('the cashier can find a customer by name or phone number, or add a new customer', async ({
  openTill,
}) => {
  const page = await openTill({ language: 'ar' });
  await enterOwnRegister(page);
  await addToCart(page, '2009');
  await page.locator('#pay-btn').click();
  const box = page.locator('app-search-customers');
  const field = box.getByRole('searchbox');

  // Part of the name and a phone number in Arabic digits must lead to the same single customer.
  for (const typed of ['النور للتجارة', '٠٥٠٠٠٠٠٠٠١']) {
    await field.fill(typed);
    await expect(box.locator('app-list-row')).toHaveCount(1);
    await box.getByRole('button', { name: 'شركة النور للتجارة' }).click();
    await expect(box.getByRole('searchbox')).toHaveCount(0);
    await box.locator('#remove-customer').click();
  }

  await field.fill('Aisha');
  await box.locator('#add-searched').click();
  const save = page.getByRole('button', { name: 'تسجيل العميل الجديد' });
  const code = page.locator('#customer-code input');
  // The name isn't listed as missing, because the form takes it from the search text.
  await expect(page.locator('#missing-fields')).toContainText('رمز العميل، رقم الجوال');
  await page.locator('#customer-phone input').fill('٠٥١٢٣٤٥٦٧٨');
  // The field drops "#" and the Arabic letter and turns "١" into 1, which leaves 1001. Another
  // customer has this code.
  await code.pressSequentially('10#0ب١');
  await expect(code).toHaveValue('1001');
  await expect(page.getByText('رمز العميل موجود مسبقًا في النظام')).toBeVisible();
  await expect(save).toBeDisabled();
  await code.fill('VIP7');
  await expect(page.locator('#missing-fields')).toHaveCount(0);
  await save.click();
  await expect(box).toContainText('Aisha');

  await box.locator('#remove-customer').click();
  await field.fill('VIP7');
  await expect(box.locator('app-list-row')).toContainText('0512345678');

  await field.fill('٠٥٠ ٧٧٧ ٧٧٧٧');
  await box.locator('#add-searched').click();
  const phone = page.locator('#customer-phone input');
  await expect(phone).toHaveValue('0507777777');
  // With the country code, this is the number 0512345678 that was saved for Aisha above, so it
  // must count as a duplicate.
  await phone.fill('+966512345678');
  await expect(page.getByText('رقم الجوال موجود مسبقًا في النظام')).toBeVisible();
});
