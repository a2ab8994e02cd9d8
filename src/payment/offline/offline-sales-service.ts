import { inject, Service, signal } from '@angular/core';
import { Store } from '@ngxs/store';
import type { InvoiceLimit } from '../../components/offline-mode/offline-mode-component';
import { ApiConfigKey } from '../../core/app-constants';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import { roundAmount } from '../../core/money/money-helpers';
import { ApiFamily } from '../../core/session/api-family';
import { injectText } from '../../core/text/inject-text';
import { ProductVariantStoreService } from '../../offline/catalogue/variants/product-variant-store-service';
import type { ConfigRow } from '../../offline/database/database-schema';
import { LocalDatabase } from '../../offline/database/local-database';
import { readSyncCursor } from '../../offline/database/read-sync-cursor';
import { lowerStock } from '../../offline/sales/lower-stock';
import { OfflineUploadService } from '../../offline/sales/offline-upload-service';
import { PosSellService } from '../../sale/look-ups/pos-sell-service';
import { SharedState } from '../../state/shared-state';
import type { SaleAnswer, SaleRecord, SaleRequest } from '../request/sale-request';
import type { DeviceSale } from './device-sale';
import { hasStorageSpace } from './has-storage-space';
import { prepareNewerSale } from './newer-device-sale';
import { getOfflineInvoiceUsagePercent } from './offline-invoice-limit';
import { type OlderDeviceSale, prepareOlderSale } from './older-device-sale';
import { counterOf, raiseLastNumbers, readLastNumbers, setOfflineOrderNumberStart } from './sale-numbers';
import { toSoldVariant } from './sold-variant';
import { storeSale } from './store-sale';
import { OfflineRefusal, validateOfflineSale } from './validate-offline-sale';

/** Stores sales on the device until the back end has accepted them. */
@Service()
export class OfflineSalesService {
  private readonly store = inject(Store);
  private readonly apiFamily = inject(ApiFamily);
  private readonly connection = inject(OnlineOfflineService);
  private readonly variants = inject(ProductVariantStoreService);
  private readonly posSell = inject(PosSellService);
  private readonly uploads = inject(OfflineUploadService);
  private readonly text = injectText();

  private readonly fullness = signal<InvoiceLimit | undefined>(undefined);
  /**
   * How full the queue of offline sales was when `getInvoiceLimitDetails` was last called. `undefined` if there was
   * enough room.
   */
  readonly invoiceLimit = this.fullness.asReadonly();

  /** Whether the app can sell without a network. It can't if the queue of offline sales is full. */
  get isReady(): boolean {
    return this.connection.offlineMode() && this.fullness() !== 'danger';
  }

  /** Returns "warning" if the queue of offline sales is nearly full, and "danger" if it is full. */
  async getInvoiceLimitDetails(): Promise<InvoiceLimit | undefined> {
    const { sell } = await LocalDatabase.getDB();
    const percent = this.apiFamily.isNewer ? 0 : getOfflineInvoiceUsagePercent(await sell.count());
    this.fullness.set(percent >= 100 ? 'danger' : percent >= 89 ? 'warning' : undefined);
    return this.fullness();
  }

  /** Call this before the customer pays. Returns a message for the cashier if the sale can't be made offline. */
  async findProblem(request: SaleRequest): Promise<string | undefined> {
    try {
      await this.check(request);
      return undefined;
    } catch (error) {
      console.error('The sale can’t be made offline.', error);
      return error instanceof OfflineRefusal
        ? this.text(error.message, error.values)
        : this.text('This sale needs the internet, so nothing was charged. Connect, then pay again.');
    }
  }

  /**
   * Stores a paid sale until it is uploaded, and deletes `record`, the progress of its payment. If this fails, keeps
   * `record` and returns `undefined`.
   */
  async queueSale(
    record: SaleRecord,
    /** Returns other data to store with the sale, such as a receipt that still has to be printed. */
    notesOf: (record: SaleRecord) => readonly ConfigRow[],
  ): Promise<SaleAnswer | undefined> {
    try {
      const database = await LocalDatabase.getDB();
      const answer = await storeSale(database, await this.prepare(record.request), record, notesOf);
      if (this.connection.isOnline) void this.uploads.start();
      return answer;
    } catch (error) {
      console.error('failed to save the sell invoice due to error: ', error);
      return undefined;
    }
  }

  /**
   * Called after the back end has stored a sale. Updates the stock figures and the last invoice and payment numbers on
   * the device.
   */
  async updateAfterOnlineSale(request: SaleRequest, { number, invoice }: SaleAnswer): Promise<void> {
    try {
      const database = await LocalDatabase.getDB();
      const { config, offlineProductVariants } = database;
      // If the stock changes can't be calculated, leave the stock as it is until the next sync corrects it.
      const stock = await this.prepare(request).then(
        (sale) => sale.stock,
        () => [],
      );
      const settings = request.family === 'older' ? request.receipt.settings : request.body.templateSettings;
      const paymentCount = request.body.payments?.length ?? 0;
      const posSettings = this.store.selectSnapshot(SharedState.getPosSettings);
      await database.transaction('rw', config, offlineProductVariants, async () => {
        const { payment } = await readLastNumbers(database);
        await raiseLastNumbers(database, { invoice: counterOf(number), payment: payment + paymentCount });
        await setOfflineOrderNumberStart(database, posSettings, settings);
        if (!(await hasStockSince(database, invoice))) await lowerStock(database, stock);
      });
    } catch (error) {
      console.error('The invoice numbers and stock on this device could not be updated after a sale.', error);
    }
    await this.uploads.start();
  }

  private async check(request: SaleRequest): Promise<void> {
    if ((await this.getInvoiceLimitDetails()) === 'danger')
      throw new OfflineRefusal(
        'You reached the maximum allowed offline sales, try to reconnect to complete your sale',
      );
    if (!(await hasStorageSpace(await LocalDatabase.getDB())))
      throw new OfflineRefusal('This device is out of storage. Free up space to go on.');
    const sale = await this.prepare(request);
    if (roundAmount(sale.total) !== request.total)
      throw new OfflineRefusal('The cart has changed, so nothing was charged. Check it and pay again.');
    if (!('invoice' in sale)) return;
    const posSettings = this.store.selectSnapshot(SharedState.getPosSettings);
    const invoice = { ...sale.invoice, payments: request.body.payments ?? [] };
    validateOfflineSale(invoice, sale.goods, posSettings);
  }

  /**
   * Calculates the data to store for a sale. Don't call this inside a database transaction, because it reads more
   * tables than the transaction allows.
   */
  private async prepare(request: SaleRequest): Promise<DeviceSale | OlderDeviceSale> {
    if (request.family === 'newer') return prepareNewerSale(request);
    const { register, goods: inCart = [] } = request.receipt;
    const rows = await this.variants.findByVariantSkus(request.body.products.map(({ sku }) => sku));
    const onDevice = (await this.posSell.loadFullVariants(rows)).map((variant) =>
      toSoldVariant(variant, register.stockLocationId),
    );
    const known = new Set(onDevice.map(({ sku }) => sku));
    return prepareOlderSale(request, [...onDevice, ...inCart.filter(({ sku }) => !known.has(sku))]);
  }
}

/**
 * Returns whether the device has loaded new stock figures since this sale. If so, they already include the sale, so
 * don't subtract it again.
 */
async function hasStockSince(database: LocalDatabase, invoice: SaleAnswer['invoice']): Promise<boolean> {
  const cursor = await readSyncCursor(database, ApiConfigKey.ProductApiConfig);
  const storedAt = new Date('completedAt' in invoice ? invoice.completedAt : invoice.createdAt);
  return !!cursor?.updatedAt && storedAt < new Date(cursor.updatedAt);
}
