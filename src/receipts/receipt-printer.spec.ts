/*
 * Makes a cash sale in a test till for each API family, then reads the page handed to the
 * simulated printer. The table rows and the decoded QR code must agree on the amounts.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, expect, it } from 'vitest';
import arabic from '../assets/i18n/ar.json';
import { newer, older, TestTill } from '../payment/till.testing';
import { Simulator } from '../platform/simulator';
import { readQrCode } from './read-qr-code.testing';

let till: TestTill;
afterEach(() => till.close());

// Tax is 15% of the net amount in both cases: 90 + 13.50 = 103.50, and 99 + 14.85 = 113.85.
it.each([
  { family: 'older', seller: older, total: '103.50', tax: '13.50' },
  { family: 'newer', seller: newer, total: '113.85 ريال', tax: '14.85 ريال' },
])('prints the total, tax and QR code of a sale ($family API)', async ({ seller, total, tax }) => {
  till = await TestTill.open(seller, true, true);
  await till.add('1001', 3);
  await till.payInCash();

  const page = await printedPage();
  // A missing label gives `undefined`, which fails the comparison below.
  const valueOf = (label: string) =>
    [...page.querySelectorAll('tr')]
      .find((row) => row.cells[0]?.textContent.trim().startsWith(label))
      ?.cells[1]?.textContent.trim();
  const { receiptTemplate: labels } = arabic;
  expect([labels.total, labels.totalTax, labels.paidAmount].map(valueOf)).toEqual([total, tax, total]);

  const [name, vatNumber, time, ...amounts] = await codeIn(page);
  expect([name, vatNumber]).toEqual(['مؤسسة "الواحة" للتجارة', '300000000000003']);
  expect(Math.abs(Date.parse(time ?? '') - Date.now())).toBeLessThan(60_000);
  // The code holds bare numbers, so "113.85 ريال" is cut to "113.85" first.
  expect(amounts).toEqual([total, tax].map((amount) => amount.split(' ')[0]));
});

async function printedPage(): Promise<Document> {
  const { calls } = TestBed.inject(Simulator);
  // Looked up again on each try, because printing continues in the background after the payment.
  const printed = () => calls.find(({ name }) => name === 'printScreen.open')?.details;
  await till.device.until(() => expect(printed()).toBeDefined());
  return new DOMParser().parseFromString(String(printed()), 'text/html');
}

async function codeIn(page: Document): Promise<string[]> {
  const picture = new Image(320, 320);
  picture.src = page.querySelector<HTMLImageElement>('.qr-code')?.src ?? '';
  // The picture must be decoded before `readCode` can draw it on its canvas.
  await picture.decode();
  return readQrCode(picture);
}
