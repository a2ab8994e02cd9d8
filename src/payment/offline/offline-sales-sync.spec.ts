/*
 * Drives a test till through sales whose answers or uploads go missing, and checks that each sale
 * is counted once. Each test opens a till, pays, and switches the simulated back end between
 * failing and working, so the order of these switches decides which request is hit. Uploads and
 * stock loads run in the background, so the tests poll with `until` instead of checking at once.
 * The tests share the `till` variable so that one hook can close it after each of them.
 */
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { afterEach, expect, it, vi } from 'vitest';
import { expectInConsole } from '../../core/console.testing';
import { VariantCacheService } from '../../offline/catalogue/variants/variant-cache-service';
import { waitingSales } from '../../offline/sales/waiting-sales';
import { SaleCartService } from '../../sale/cart/sale-cart-service';
import { SalePaymentService } from '../sale-payment-service';
import { newer, older, TestTill } from '../till.testing';
import {
  openOfflineTill,
  pay,
  queued,
  setOnline,
  stockAtBackEnd,
  stockOnDevice,
  upload,
} from './offline-till.testing';

let till: TestTill;
afterEach(() => till.close());

it.each([older, newer])(
  'queues an unanswered sale when the cashier switches to another register, and uploads it later ($email)',
  async (seller) => {
    till = await openOfflineTill(seller);
    await till.add('1001');
    const { total } = TestBed.inject(SaleCartService).totals();
    // This hook stays in place until the test ends. The later uploads still get through, because
    // it rejects only paths that end in "/sell".
    till.device.beforeRequest = (path) =>
      path.endsWith('/sell') ? Promise.reject(new Error('Not sent.')) : undefined;
    await pay(till);
    await till.device.callDevSwitch('refuse-uploads', { every: 1 });
    const warning = vi.spyOn(console, 'warn').mockReturnValue();
    await TestBed.inject(SalePaymentService).queueOpenSales();
    const waiting = () => firstValueFrom(waitingSales(seller.registerId));
    await till.device.until(async () => expect(await waiting()).toHaveLength(1));
    const number = String(till.receipts.at(-1)?.invoiceNumber);
    expect(await waiting()).toEqual([{ number, amount: total }]);

    const text = 'The back end has refused these offline sales. The app will send them again:';
    const refused = [text, [expect.any(String)]];
    // The list of calls has to equal exactly one warning, so a second warning for the same refusal
    // would make this wait fail.
    await till.device.until(() => expect(warning.mock.calls).toEqual([refused]));
    warning.mockRestore();
    expect(await till.closeRegister()).toEqual({ sales: 0 });
    await till.device.callDevSwitch('refuse-uploads', { every: 0 });
    await upload(till);
    expect(await waiting()).toEqual([]);
  },
);

it('a sale reduces the stock on the device only once, even if the back end’s response to the sale is lost', async () => {
  till = await openOfflineTill();
  await till.add('1001');
  await till.device.callDevSwitch('lose-sale-answers', { next: 99 });
  await pay(till);
  // Wait for more than a second, so that the new stock gets a later timestamp than the sale. The back end's timestamps
  // are in whole seconds. With equal timestamps, the app couldn't tell whether the new stock already includes the sale.
  await new Promise((resolve) => setTimeout(resolve, 1_100));
  TestBed.inject(VariantCacheService).loadProductVariants();
  const isInStep = async () =>
    expect(await stockOnDevice(till, '1001', older)).toEqual(await stockAtBackEnd('1001', older));
  await till.device.until(isInStep);

  await till.device.callDevSwitch('lose-sale-answers', { next: 0 });
  // The app writes the invoice counter in the same database transaction as the stock. Once the
  // counter matches the end of the receipt's number, such as 941 for "S620300131-1-6-941", any
  // stock change for this sale is stored too.
  await till.device.until(async () => {
    const last = await till.database.config.get('invoiceIncrementalNumber');
    expect(String(till.receipts[0]?.invoiceNumber)).toMatch(new RegExp(`-${String(last?.value)}$`));
  });
  // No polling here: a second subtraction would already be visible, and waiting could hide it
  // behind a later stock load.
  await isInStep();
});

it.each([
  { family: 'older', seller: older, path: '/api/pos-service/invoices' },
  { family: 'newer', seller: newer, path: '/api/vostane/invoices/sync' },
])(
  'subtracts sales that aren’t uploaded yet from the stock that the back end sends ($family API)',
  async ({ seller, path }) => {
    expectInConsole(
      'Error while syncing offline invoices:',
      'A background sync failed. The app will run it again.',
    );
    till = await openOfflineTill(seller);
    await till.add('4006', 2);
    setOnline(false);
    await pay(till);
    await till.device.callDevSwitch('product', { sku: '4001', quantity: 500 });
    // For a product that isn't a gift card, `stockOnDevice` returns a list that starts with the
    // number of units.
    const unitsOnDevice = async () => ((await stockOnDevice(till, '4001', seller)) as number[])[0];
    const unitsInPacks = 100 - Number(await unitsOnDevice());
    // Two packs were sold, so a result above 2 shows that the stock falls by the units inside the
    // packs. If it is 12, for example, the device must show 488 after loading the new stock of
    // 500.
    expect(unitsInPacks).toBeGreaterThan(2);

    // Refusing the upload keeps the sale in the queue while the device is online and loads the new
    // stock.
    await till.device.callDevSwitch('status', { path, status: 403 });
    setOnline(true);
    TestBed.inject(VariantCacheService).loadProductVariants();
    await till.device.until(async () => expect(await unitsOnDevice()).toBe(500 - unitsInPacks));

    // From now on, the back end no longer refuses the uploaded sale, but the first response gets lost. The device
    // therefore has to upload the sale a second time.
    await till.device.callDevSwitch('status', { path });
    let isLost = false;
    till.device.beforeAnswer = (asked) => {
      if (asked !== path || isLost) return;
      // Set this before throwing, so that the response to the second upload gets through.
      isLost = true;
      throw new Error('Lost.');
    };
    await till.device.until(async () => {
      // Checking `isLost` as well ensures that the queue didn't become empty without a lost
      // response.
      expect([isLost, await queued(till)]).toEqual([true, 0]);
      expect(await stockOnDevice(till, '4001', seller)).toEqual(await stockAtBackEnd('4001', seller));
    });
  },
);
