import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { expect, vi } from 'vitest';
import { PaymentMethodType } from '../../core/app-constants';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import { VariantCacheService } from '../../offline/catalogue/variants/variant-cache-service';
import { OfflineUploadService } from '../../offline/sales/offline-upload-service';
import type { OfflineECard, ProductVariant, VariantTrack } from '../../products/variant-types';
import { ReceiptDocuments, type StoredInvoice } from '../../receipts/receipt-documents';
import { RegisterService } from '../../registers/register-service';
import { SaleCartService } from '../../sale/cart/sale-cart-service';
import { buildSaleRequest } from '../request/build-sale-request';
import { SaleFactsService } from '../request/sale-facts-service';
import { SalePaymentService } from '../sale-payment-service';
import { older, TestTill } from '../till.testing';

const isOnline = vi.spyOn(navigator, 'onLine', 'get');

/**
 * Opens a test app that is ready for offline sales: the setting "Offline mode" is on, and the shop's products are in
 * the app's database. The device is online at first.
 */
export async function openOfflineTill(seller = older): Promise<TestTill> {
  isOnline.mockReturnValue(true);
  const till = await TestTill.open(seller);
  await till.device.callDevSwitch('settings', { 'sell.on.price.lt.cost': '1' });
  await till.device.callDevSwitch('product', { sku: '4001', quantity: 100 });
  TestBed.inject(OnlineOfflineService).setOfflineMode(true);
  await TestBed.inject(ReceiptDocuments).prepare();
  TestBed.inject(VariantCacheService).loadProductVariants();
  await till.device.until(async () => {
    const cursor = await till.database.config.get('ProductApiConfig');
    expect(cursor?.value).toMatch(/"updatedAt":"/);
  });
  return till;
}

export function setOnline(online: boolean): void {
  isOnline.mockReturnValue(online);
  window.dispatchEvent(new Event(online ? 'online' : 'offline'));
}

/**
 * Pays for the cart in cash, except for the amount `owed`, which the customer will pay later. Returns the invoice whose
 * receipt the app has sent to the printer.
 */
export async function pay(till: TestTill, owed = 0): Promise<StoredInvoice | undefined> {
  const sale = await TestBed.inject(SaleCartService).snapshot();
  const PaymentMethod = { id: 1, name: 'Cash', type: PaymentMethodType.CASH };
  const request = buildSaleRequest(sale, {
    ...(await TestBed.inject(SaleFactsService).get()),
    customer: owed > 0 ? { id: 4, name: 'خالد العتيبي', vatNumber: '310000000004003' } : null,
    dateOfSupply: '2030-01-31',
    payments: [{ PaymentMethod, amount: sale.totals.total - owed }],
    change: 0,
    missing: owed,
  });
  await TestBed.inject(SalePaymentService).pay(request, { share: 0 });
  return till.receipts.at(-1);
}

export async function upload(till: TestTill): Promise<void> {
  await till.device.until(async () => {
    await TestBed.inject(OfflineUploadService).start();
    expect(await queued(till)).toBe(0);
  });
}

export async function queued({ database }: TestTill): Promise<number> {
  return (await database.sell.count()) + (await database.sales.count());
}

/**
 * Returns the stock of a variant in a form that tests can compare. For a gift card, this is the list of unsold codes.
 * For any other product, it is the number of units, followed by the serial numbers or batches that are left.
 */
function stockOf(
  row?: { readonly quantity: number },
  tracks: readonly VariantTrack[] = [],
  codes: readonly OfflineECard[] = [],
): unknown {
  const left = tracks
    .filter(({ quantity }) => quantity > 0)
    .map(({ trackNo, quantity }) => [trackNo, quantity]);
  const unsold = codes.filter(({ isSold }) => !isSold).map(({ code }) => code);
  return unsold.length > 0 ? unsold : [row?.quantity, ...left];
}

export async function stockOnDevice(
  till: TestTill,
  sku: string,
  { stockLocationId }: typeof older,
): Promise<unknown> {
  const variant = await till.database.offlineProductVariants.where({ sku }).first();
  const row = variant?.productVariantToStockLocations.find(
    (place) => place.stockLocationId === stockLocationId,
  );
  return stockOf(row, row?.variantToTracks, variant?.ecards);
}

export async function stockAtBackEnd(sku: string, { stockLocationId }: typeof older): Promise<unknown> {
  const { ProductVariantToStockLocations: rows, Ecards } = await scan(sku, stockLocationId);
  return stockOf(rows[0], rows[0]?.VariantToTracks, Ecards);
}

export async function scan(sku: string, stockLocationId: number): Promise<ProductVariant> {
  const answer = TestBed.inject(RegisterService).getVariantByScannerCode(sku, stockLocationId);
  return (await firstValueFrom(answer)) as ProductVariant;
}
