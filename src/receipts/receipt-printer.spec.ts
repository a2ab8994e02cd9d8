import { TestBed } from '@angular/core/testing';
import { afterEach, expect, it } from 'vitest';
import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader';
import decoderUrl from '../../node_modules/zxing-wasm/dist/reader/zxing_reader.wasm' with { loader: 'file' };
import arabic from '../assets/i18n/ar.json';
import { buildSaleRequest } from '../payment/request/build-sale-request';
import { SaleFactsService } from '../payment/request/sale-facts-service';
import { SalePaymentService } from '../payment/sale-payment-service';
import { newer, older, TestTill } from '../payment/test-till';
import { Simulator } from '../platform/simulator';
import { SaleCartService } from '../sale/cart/sale-cart-service';

let till: TestTill;
afterEach(() => till.close());

it.each([
  { family: 'older', seller: older, total: '103.50', tax: '13.50' },
  { family: 'newer', seller: newer, total: '113.85 ريال', tax: '14.85 ريال' },
])('prints what was sold at the $family back end', async ({ seller, total, tax }) => {
  till = await TestTill.open(seller, true, true);
  await till.add('1001', 3);
  await payInCash();

  const page = await printedPage();
  const valueOf = (label: string) =>
    [...page.querySelectorAll('tr')]
      .find((row) => row.cells[0]?.textContent.trim().startsWith(label))
      ?.cells[1]?.textContent.trim();
  const { receiptTemplate: labels } = arabic;
  expect([labels.total, labels.totalTax, labels.paidAmount].map(valueOf)).toEqual([total, tax, total]);

  const [name, vatNumber, time, ...amounts] = await codeIn(page);
  expect([name, vatNumber]).toEqual(['مؤسسة "الواحة" للتجارة', '300000000000003']);
  expect(Math.abs(Date.parse(time ?? '') - Date.now())).toBeLessThan(60_000);
  expect(amounts).toEqual([total, tax].map((amount) => amount.split(' ')[0]));
});

async function payInCash(): Promise<void> {
  const sale = await TestBed.inject(SaleCartService).snapshot();
  const cash = { id: 1, name: 'Cash', type: 'Cash' } as const;
  const payments = [{ PaymentMethod: cash, amount: sale.totals.total }];
  const facts = await TestBed.inject(SaleFactsService).get();
  const request = buildSaleRequest(sale, {
    ...facts,
    customer: null,
    dateOfSupply: null,
    payments,
    change: 0,
  });
  await TestBed.inject(SalePaymentService).pay(request, { share: 0 });
}

async function printedPage(): Promise<Document> {
  const { calls } = TestBed.inject(Simulator);
  const printed = () => calls.find(({ name }) => name === 'printScreen.open')?.details;
  await till.device.until(() => expect(printed()).toBeDefined());
  return new DOMParser().parseFromString(String(printed()), 'text/html');
}

/** The values in the tax authority’s code, read from its picture. */
async function codeIn(page: Document): Promise<string[]> {
  const picture = new Image(320, 320);
  picture.src = page.querySelector<HTMLImageElement>('.qr-code')?.src ?? '';
  await picture.decode();
  const view = new OffscreenCanvas(360, 360).getContext('2d');
  if (!view) throw new Error('No canvas.');
  view.fillStyle = 'white';
  view.fillRect(0, 0, 360, 360);
  view.drawImage(picture, 20, 20, 320, 320);

  prepareZXingModule({ overrides: { locateFile: () => decoderUrl } });
  const [code] = await readBarcodes(view.getImageData(0, 0, 360, 360), { formats: ['QRCode'] });
  const bytes = Uint8Array.from(atob(code?.text ?? ''), (character) => character.charCodeAt(0));
  const values: string[] = [];
  for (let at = 0; at < bytes.length; at += 2 + (bytes[at + 1] ?? 0)) {
    expect(bytes[at]).toBe(values.length + 1);
    values.push(new TextDecoder().decode(bytes.subarray(at + 2, at + 2 + (bytes[at + 1] ?? 0))));
  }
  return values;
}
