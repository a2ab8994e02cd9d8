import '@angular/compiler';
import { provideHttpClient, withInterceptors } from '@angular/common/http';
import { createEnvironmentInjector, type EnvironmentInjector } from '@angular/core';
import { createApplication } from '@angular/platform-browser';
import { provideRouter } from '@angular/router';
import { provideIonicAngular } from '@ionic/angular';
import { provideTranslateService } from '@ngx-translate/core';
import { AuthTokenInterceptor } from '../../src/core/http/auth-token-interceptor';
import { GzipJsonInterceptor } from '../../src/core/http/gzip-json-interceptor';
import { HostInterceptor } from '../../src/core/http/host-interceptor';
import { SecureStorageService } from '../../src/core/secure-storage-service';
import { LocalKey, SecureKey } from '../../src/core/storage-keys';
import { CustomerCacheService } from '../../src/offline/customer-cache-service';
import { LocalDatabase } from '../../src/offline/local-database';
import { ProductVariantStoreService } from '../../src/offline/product-variant-store-service';
import { VariantCacheService } from '../../src/offline/variant-cache-service';
import { providePlatform } from '../../src/platform/platform.local';

/* Runs in the browser, with the app's real services; the measuring side calls it by name. */

const LOCATION_ID = 1;

const app = await createApplication({
  providers: [
    provideRouter([]),
    provideIonicAngular({}),
    provideTranslateService(),
    providePlatform(),
    provideHttpClient(withInterceptors([HostInterceptor, AuthTokenInterceptor, GzipJsonInterceptor])),
  ],
});
const { injector } = app;

/** Signs in on a device that knows nothing yet. */
async function signIn(email: string): Promise<void> {
  const answer = await fetch('/cloud/user-pool', {
    method: 'POST',
    headers: { 'X-Amz-Target': 'AWSCognitoIdentityProviderService.InitiateAuth' },
    body: JSON.stringify({
      AuthFlow: 'USER_PASSWORD_AUTH',
      ClientId: 'local-till',
      AuthParameters: { USERNAME: email, PASSWORD: 'Demo-1234' },
    }),
  });
  const { AuthenticationResult: tokens } = (await answer.json()) as { AuthenticationResult: { IdToken: string } };
  await injector.get(SecureStorageService).setItem(SecureKey.idToken, tokens.IdToken);
  const headers = { Authorization: `Bearer ${tokens.IdToken}` };
  const merchant = await fetch(`/api/merchants?email=${email}`, { headers });
  const { schemaName } = (await merchant.json()) as { schemaName: string };
  localStorage.setItem(LocalKey.userSchema, JSON.stringify(schemaName));
}

/** How long the work took, and for how long at most it kept the page from doing anything else. */
async function timed(work: () => Promise<unknown>): Promise<{ ms: number; longestBlock: number }> {
  let longestBlock = 0;
  let last = performance.now();
  const beat = setInterval(() => {
    const now = performance.now();
    longestBlock = Math.max(longestBlock, now - last - 4);
    last = now;
  }, 4);
  const start = performance.now();
  await work();
  const ms = performance.now() - start;
  clearInterval(beat);
  return { ms, longestBlock };
}

async function until(isDone: () => unknown): Promise<void> {
  while (!(await isDone())) await new Promise((resolve) => setTimeout(resolve, 20));
}

const marker = async (key: string) => (await (await LocalDatabase.getDB()).config.get(key))?.value;

function loadProducts() {
  const cache = injector.get(VariantCacheService);
  return timed(async () => {
    cache.loadProductVariants();
    await until(() => cache.isLoadingProducts);
    await until(() => !cache.isLoadingProducts);
  });
}

function loadCustomers() {
  return timed(async () => {
    injector.get(CustomerCacheService).fetchCustomersOnInterval();
    await until(() => marker('customerLastTime'));
  });
}

/** Writes the same rows once more, in a worker that does nothing else. */
async function writeBare(table: string): Promise<number> {
  const { name } = await LocalDatabase.getDB();
  const worker = new Worker('bare-write.js', { type: 'module' });
  const answer = new Promise<number>((resolve) => (worker.onmessage = ({ data }) => resolve(data as number)));
  worker.postMessage({ from: name, table });
  const ms = await answer;
  worker.terminate();
  return ms;
}

function settled<T>(request: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error ?? new Error('The request failed.'));
  });
}

async function median(times: number, work: (turn: number) => Promise<unknown>): Promise<number> {
  const durations: number[] = [];
  for (let turn = 0; turn < times; turn++) {
    const start = performance.now();
    await work(turn);
    durations.push(performance.now() - start);
  }
  return durations.sort((a, b) => a - b)[times >> 1] ?? NaN;
}

async function lookUps(): Promise<Record<string, { app: number; bare: number }>> {
  const database = await LocalDatabase.getDB();
  const store = injector.get(ProductVariantStoreService);
  const ids = await database.offlineProductVariants.toCollection().primaryKeys();
  const sample = await database.offlineProductVariants.bulkGet(
    Array.from({ length: 200 }, (_, index) => ids[Math.floor((index * ids.length) / 200)] ?? 0),
  );
  const name = 'offlineProductVariants';
  const table = () => database.backendDB().transaction(name).objectStore(name);
  const row = (turn: number) => sample[(turn * 37) % sample.length];
  const kinds = {
    id: {
      app: (turn: number) => store.findById(row(turn)?.id ?? 0),
      bare: (turn: number) => settled(table().get(row(turn)?.id ?? 0)),
    },
    SKU: {
      app: (turn: number) => store.findBySkus([row(turn)?.sku ?? '']),
      bare: (turn: number) => settled(table().index('sku').get(row(turn)?.sku ?? '')),
    },
    barcode: {
      app: (turn: number) => store.findBySkuOrBarcode(row(turn)?.barCode ?? ''),
      bare: (turn: number) => settled(table().index('barCode').get(row(turn)?.barCode ?? '')),
    },
  };
  const figures: Record<string, { app: number; bare: number }> = {};
  for (const [kind, { app, bare }] of Object.entries(kinds)) {
    await median(100, app);
    await median(100, bare);
    figures[kind] = { app: await median(400, app), bare: await median(400, bare) };
  }
  return figures;
}

async function search(texts: readonly string[]) {
  const cache = injector.get(VariantCacheService);
  const store = injector.get(ProductVariantStoreService);
  const out: Record<string, unknown> = {};
  for (const text of texts) {
    const found = await cache.searchVariants(LOCATION_ID, text, []);
    out[text] = {
      found: found?.length,
      store: await median(15, () => store.search(text)),
      all: await median(15, () => cache.searchVariants(LOCATION_ID, text, [])),
    };
  }
  return out;
}

async function searchCustomers(text: string) {
  const cache = injector.get(CustomerCacheService);
  return median(9, () => cache.searchCustomers(text));
}

Object.assign(globalThis, {
  bench: { signIn, loadProducts, loadCustomers, writeBare, lookUps, search, searchCustomers },
});
