import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { PaymentMethodType } from '../../core/app-constants';
import { LocalKey } from '../../core/storage-keys';
import { buildSaleRequest } from '../../payment/request/build-sale-request';
import { SaleFactsService } from '../../payment/request/sale-facts-service';
import type { SaleAnswer } from '../../payment/request/sale-request';
import { SalePaymentService } from '../../payment/sale-payment-service';
import { newer, older, TestTill } from '../../payment/test-till';
import { SaleCartService } from '../../sale/cart/sale-cart-service';
import { VariantCacheService } from '../catalogue/variant-cache-service';
import { OfflineSalesService } from './offline-sales-service';

let till: TestTill;
const isOnline = vi.spyOn(navigator, 'onLine', 'get');
const stored = vi.spyOn(OfflineSalesService.prototype, 'takeOver');
const sold = vi.spyOn(OfflineSalesService.prototype, 'followOnlineSale');

beforeEach(() => {
  isOnline.mockReturnValue(true);
  stored.mockClear();
  sold.mockClear();
});
afterEach(() => till.close());

/** A till with the shop's goods on it, and offline mode on. */
async function openTill(seller = older): Promise<void> {
  till = await TestTill.open(seller);
  await till.device.dev('catalogue', { variants: 300 });
  localStorage.setItem(LocalKey.offlineMode, 'true');
  TestBed.inject(VariantCacheService).loadProductVariants();
  await till.device.until(async () => {
    const cursor = await till.database.config.get('ProductApiConfig');
    expect(cursor?.value).toContain('updatedAt');
  });
}

function setOnline(online: boolean): void {
  isOnline.mockReturnValue(online);
  window.dispatchEvent(new Event(online ? 'online' : 'offline'));
}

/** Taps on Pay for the cart, and gives what the receipt prints. */
async function pay(open = 0): Promise<SaleAnswer | undefined> {
  const sale = await TestBed.inject(SaleCartService).snapshot();
  const PaymentMethod = { id: 1, name: 'Cash', type: PaymentMethodType.CASH };
  const request = buildSaleRequest(sale, {
    ...(await TestBed.inject(SaleFactsService).get()),
    customer: open > 0 ? { id: 4, name: 'Nasser' } : null,
    dateOfSupply: null,
    payments: [{ PaymentMethod, amount: sale.totals.total - open }],
    change: 0,
  });
  await TestBed.inject(SalePaymentService).pay(request, { share: 0 });
  return sold.mock.lastCall?.[1] ?? (await stored.mock.results.at(-1)?.value as SaleAnswer | undefined);
}

it.each([older, newer])('a sale made offline: %o', async (seller) => {
  await openTill(seller);
  const goods = [['1001', 2], ['2014', 1]] as const;
  for (const [sku, quantity] of goods) await till.add(sku, quantity);
  const online = await pay(10);
  sold.mockClear();

  for (const [sku, quantity] of goods) await till.add(sku, quantity);
  setOnline(false);
  const offline = await pay(10);
  console.log(JSON.stringify(online, null, 1));
  console.log(JSON.stringify(offline, null, 1));
  console.log(JSON.stringify(await till.database.config.toArray()));
  setOnline(true);
  await till.device.until(async () => expect([await till.database.sell.count(), await till.database.sales.count()]).toEqual([0,0]));
  console.log(await till.books());
});
