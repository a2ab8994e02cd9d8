import { provideHttpClient, withInterceptors } from '@angular/common/http';
import { createApplication } from '@angular/platform-browser';
import { provideRouter } from '@angular/router';
import { provideIonicAngular } from '@ionic/angular/provide';
import { provideTranslateService } from '@ngx-translate/core';
import { provideStore } from '@ngxs/store';
import { AuthTokenInterceptor } from '../../src/core/http/auth-token-interceptor';
import { GzipJsonInterceptor } from '../../src/core/http/gzip-json-interceptor';
import { HostInterceptor } from '../../src/core/http/host-interceptor';
import { SecureStorageService } from '../../src/core/storage/secure-storage-service';
import { LocalKey, SecureKey } from '../../src/core/storage/storage-keys';
import { ProductVariantStoreService } from '../../src/offline/catalogue/variants/product-variant-store-service';
import { VariantCacheService } from '../../src/offline/catalogue/variants/variant-cache-service';
import { CustomerCacheService } from '../../src/offline/customers/customer-cache-service';
import { LocalDatabase } from '../../src/offline/database/local-database';
import { providePlatform } from '../../src/platform/platform';
import { SharedState } from '../../src/state/shared-state';

/* These measurements run in the browser with the app's real services. `offline-bench.ts` calls them. */

const { injector } = await createApplication({
  providers: [
    provideRouter([]),
    provideIonicAngular({}),
    provideStore([SharedState]),
    provideTranslateService(),
    providePlatform(),
    provideHttpClient(withInterceptors([HostInterceptor, AuthTokenInterceptor, GzipJsonInterceptor])),
  ],
});
const variants = injector.get(ProductVariantStoreService);
const variantCache = injector.get(VariantCacheService);
const customerCache = injector.get(CustomerCacheService);

export interface Load {
  readonly milliseconds: number;
  /** The longest time in milliseconds during which the page couldn't react. */
  readonly longestBlock: number;
  /**
   * The time in milliseconds from a barcode scan until the app has found the product, measured while the app is
   * downloading products or customers. This is the 95th percentile of all scans.
   */
  readonly scan: number;
  /**
   * How long the product search takes to respond to a typed letter while the app is downloading products or customers,
   * in milliseconds (95th percentile).
   */
  readonly typedLetter: number;
}

export interface Comparison {
  readonly app: number;
  readonly bare: number;
}

const bench = {
  async signIn(token: string, schemaName: string): Promise<void> {
    await injector.get(SecureStorageService).setItem(SecureKey.idToken, token);
    localStorage.setItem(LocalKey.userSchema, JSON.stringify(schemaName));
  },

  loadProducts(): Promise<Load> {
    return load(async () => {
      variantCache.loadProductVariants();
      await until(() => variantCache.isLoadingProducts);
      await until(() => !variantCache.isLoadingProducts);
    });
  },

  async loadCustomers(): Promise<Load> {
    const { config } = await LocalDatabase.getDB();
    return load(async () => {
      customerCache.fetchCustomersOnInterval();
      await until(() => config.get('customerLastTime'));
    });
  },

  /**
   * Copies a table to an empty IndexedDB database without the app's own code, and returns how many milliseconds the
   * writing takes. The benchmark compares this time with the time that the app needs to load and store the same rows.
   */
  async writeBare(table: string): Promise<number> {
    const { name } = await LocalDatabase.getDB();
    const worker = new Worker(new URL('./bare-write.worker', import.meta.url), { type: 'module' });
    const answer = new Promise<number>((resolve) => {
      worker.addEventListener('message', ({ data }: MessageEvent<number>) => resolve(data));
    });
    worker.postMessage({ from: name, table });
    const milliseconds = await answer;
    worker.terminate();
    return milliseconds;
  },

  /** Measures how long the app takes to find a product, and how long IndexedDB alone takes to read the same row. */
  async lookUps(): Promise<Record<string, Comparison>> {
    const database = await LocalDatabase.getDB();
    const ids = await database.offlineProductVariants.toCollection().primaryKeys();
    const sample = (await database.offlineProductVariants.bulkGet(spread(ids, 300))).flatMap(
      (row) => row ?? [],
    );
    const table = () => {
      const name = database.offlineProductVariants.name;
      return database.backendDB().transaction(name).objectStore(name);
    };
    const withBarcode = sample.filter(({ barCode }) => barCode);
    return {
      id: await compare(
        sample,
        ({ id }) => variants.findByVariantIds([id]),
        ({ id }) => table().get(id),
      ),
      SKU: await compare(
        sample,
        ({ sku }) => variants.findBySkus([sku]),
        ({ sku }) => table().index('sku').get(sku),
      ),
      barcode: await compare(
        withBarcode,
        ({ barCode }) => variants.findBySkuOrBarcode(barCode ?? ''),
        ({ barCode }) =>
          table()
            .index('barCode')
            .get(barCode ?? ''),
      ),
    };
  },

  /** Compares how fast the app loads the products of a category with how fast IndexedDB alone reads the same rows. */
  async category(products: number): Promise<Comparison> {
    const database = await LocalDatabase.getDB();
    const { name } = database.offlineProductVariants;
    const ids = await database.offlineProductVariants.orderBy('productId').uniqueKeys();
    const shown = spread(ids as number[], products);
    return compare(
      Array.from({ length: 10 }, () => shown),
      (tiles) => variants.findByIds(tiles),
      (tiles) => {
        const index = database.backendDB().transaction(name).objectStore(name).index('productId');
        return tiles.map((id) => index.getAll(id)).at(-1) as IDBRequest;
      },
    );
  },

  scan: () => medianTime(15, scan),

  searchProducts: (text: string) => medianTime(75, () => variantCache.searchVariants(1, text, [])),

  searchCustomers: (text: string) => medianTime(7, () => customerCache.searchCustomers(text)),

  /** Returns how many megabytes of memory the page uses, or `undefined` if the browser can't measure this. */
  async megabytesUsed(): Promise<number | undefined> {
    // TypeScript's types for the browser don't include this function yet.
    const { measureUserAgentSpecificMemory: measure } = performance as unknown as {
      measureUserAgentSpecificMemory: () => Promise<{ bytes: number }>;
    };
    try {
      return (await measure.call(performance)).bytes / 1e6;
    } catch (error) {
      if (error instanceof DOMException && error.name === 'SecurityError') return undefined;
      throw error;
    }
  },
};
export type Bench = typeof bench;
Object.assign(globalThis, { bench });

async function load(work: () => Promise<void>): Promise<Load> {
  const scans: number[] = [];
  const letters: number[] = [];
  let longestBlock = 0;
  let lastBeat = performance.now();
  const start = lastBeat;
  const heart = setInterval(() => {
    longestBlock = Math.max(longestBlock, performance.now() - lastBeat);
    lastBeat = performance.now();
  }, 4);
  const cashier = setInterval(() => {
    void time(scan).then((ms) => scans.push(ms));
    void time(() => variantCache.searchVariants(1, 'g1', [])).then((ms) => letters.push(ms));
  }, 250);
  await work();
  clearInterval(heart);
  clearInterval(cashier);
  const milliseconds = performance.now() - start;
  return { milliseconds, longestBlock, scan: percentile95(scans), typedLetter: percentile95(letters) };
}

/** Looks up a product in the same way as the app does after a scan. */
async function scan(): Promise<void> {
  const variant = await variants.findBySkuOrBarcode('6290000000012');
  if (variant) await variantCache.searchVariants(1, '', [variant.sku]);
}

function percentile95(times: number[]): number {
  return times.sort((a, b) => a - b)[Math.floor(times.length * 0.95)] ?? NaN;
}

async function until(isSo: () => unknown): Promise<void> {
  while (!(await isSo())) await new Promise((resolve) => setTimeout(resolve, 10));
}

/**
 * Alternates between measuring the app and measuring a direct read from IndexedDB, so that other work on the machine
 * slows down both equally.
 */
async function compare<Row>(
  rows: readonly Row[],
  app: (row: Row) => Promise<unknown>,
  bare: (row: Row) => IDBRequest,
): Promise<Comparison> {
  const times: Record<keyof Comparison, number[]> = { app: [], bare: [] };
  for (const row of [...rows, ...rows]) {
    times.app.push(await time(() => app(row)));
    times.bare.push(await time(() => settled(bare(row))));
  }
  return { app: mean(times.app), bare: mean(times.bare) };
}

/**
 * Returns the mean of the times without the slowest 10 %, which may have been slowed down by other work on the machine.
 */
function mean(times: number[]): number {
  const usual = times.sort((a, b) => a - b).slice(0, Math.ceil(times.length * 0.9));
  return usual.reduce((sum, one) => sum + one, 0) / usual.length;
}

/** Returns the median time of `work` in milliseconds. */
async function medianTime(rounds: number, work: () => Promise<unknown>): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < rounds; round++) times.push(await time(work));
  return times.sort((a, b) => a - b)[rounds >> 1] ?? NaN;
}

async function time(work: () => Promise<unknown>): Promise<number> {
  const start = performance.now();
  await work();
  return performance.now() - start;
}

function settled(request: IDBRequest): Promise<void> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve();
    request.onerror = () => reject(request.error ?? new Error('The IndexedDB request failed.'));
  });
}

function spread<T>(list: readonly T[], count: number): T[] {
  return list.filter((_, index) => index % Math.ceil(list.length / count) === 0);
}
