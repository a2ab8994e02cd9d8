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
import { DashboardState } from '../sale/look-ups/dashboard-state';
import { HERE } from '../products/variant-data.testing';
import { LocalDatabase } from '../offline/database/local-database';
import { providePlatform } from '../platform/platform';
import { SharedState } from '../state/shared-state';

/**
 * Prepares a test: a new database with one category, the services of a sell page, and HTTP requests that the test
 * answers.
 */
export async function openTestShop(schema: string, provided: Type<unknown>): Promise<void> {
  localStorage.clear();
  // Each test needs a new database, because the old one still has the cart of the last test.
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
