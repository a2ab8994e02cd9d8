import { provideHttpClient } from '@angular/common/http';
import { provideHttpClientTesting } from '@angular/common/http/testing';
import type { Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { provideIonicAngular } from '@ionic/angular/provide';
import { provideTranslateService } from '@ngx-translate/core';
import { provideStore } from '@ngxs/store';
import { LocalKey } from '../core/storage/storage-keys';
import { CategoryStoreService } from '../offline/catalogue/category-store-service';
import { LocalDatabase } from '../offline/database/local-database';
import { providePlatform } from '../platform/platform';
import { HERE } from '../products/variant-data.testing';
import { DashboardState } from '../sale/look-ups/dashboard-state';
import { SharedState } from '../state/shared-state';

/**
 * Prepares a test of a sell page. Creates a database with one category and no products, and provides the services of
 * the app. The test has to answer the HTTP requests of these services itself.
 */
export async function openTestShop(schema: string, provided: Type<unknown>): Promise<void> {
  localStorage.clear();
  // Use a new database for each test, because the old one still contains the cart of the previous test.
  localStorage.setItem(LocalKey.userSchema, JSON.stringify(`${schema}/${crypto.randomUUID()}`));
  localStorage.setItem(LocalKey.locationId, String(HERE));
  await new CategoryStoreService().putMerchantCategories(await LocalDatabase.getDB(), [
    { id: 7, name: 'Tea' },
  ]);
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      provideRouter([]),
      provideStore([SharedState, DashboardState]),
      provideTranslateService(),
      provideIonicAngular(),
      providePlatform(),
      provided,
    ],
  });
}
