import { provideHttpClient } from '@angular/common/http';
import { provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { provideIonicAngular } from '@ionic/angular/provide';
import { provideTranslateService } from '@ngx-translate/core';
import { provideStore } from '@ngxs/store';
import { expect, it, vi } from 'vitest';
import { SellType } from '../core/app-constants';
import { SharedState } from '../state/shared-state';
import { LocalKey } from '../core/storage/storage-keys';
import { CategoryStoreService } from '../offline/catalogue/category-store-service';
import { HERE } from '../offline/catalogue/variants/variant-test-data';
import { LocalDatabase } from '../offline/database/local-database';
import { providePlatform } from '../platform/platform';
import { sellItem } from '../sale/cart/cart-test-data';
import { SaleCartService } from '../sale/cart/sale-cart-service';
import { SellScreen } from './sell-screen';

it('keeps a wholesale cart through a lost network, and sells the next one at retail until it is back', async () => {
  localStorage.clear();
  localStorage.setItem(LocalKey.userSchema, '"sell-screen"');
  localStorage.setItem(LocalKey.locationId, String(HERE));
  await new CategoryStoreService().putMerchantCategories(await LocalDatabase.getDB(), [
    { id: 7, name: 'Tea' },
  ]);
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      provideRouter([]),
      provideStore([SharedState]),
      provideTranslateService(),
      provideIonicAngular(),
      providePlatform(),
      SellScreen,
    ],
  });
  const isOnline = vi.spyOn(navigator, 'onLine', 'get');
  const turnNetwork = (state: 'on' | 'off') => {
    isOnline.mockReturnValue(state === 'on');
    window.dispatchEvent(new Event(`${state}line`));
    TestBed.tick();
  };
  turnNetwork('on');
  TestBed.inject(SellScreen);
  const cart = TestBed.inject(SaleCartService);
  await cart.setPriceMode(SellType.Wholesale);
  await cart.add(sellItem(1, 100, { wholeSalePrice: 80 }));

  turnNetwork('off');
  expect((await cart.snapshot()).lines).toMatchObject([{ price: 80 }]);
  cart.clear();
  TestBed.tick();
  expect((await cart.snapshot()).priceMode).toBe(SellType.Retail);
  turnNetwork('on');
  expect((await cart.snapshot()).priceMode).toBe(SellType.Wholesale);
  isOnline.mockRestore();
});
