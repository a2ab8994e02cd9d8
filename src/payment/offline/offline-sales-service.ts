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

  /**
   * Whether the cashier can make sales without a network. This requires that the setting "Offline mode" is on and that
   * the queue of offline sales isn't full.
   */
  get isReady(): boolean {
    return this.connection.offlineMode() && this.fullness() !== 'danger';
  }

  /**
   * Checks how full the offline queue is. Returns "warning" if it is nearly full, and "danger" if it is full. Only the
   * queue for the back end's older API has a limit.
   */
  async getInvoiceLimitDetails(): Promise<InvoiceLimit | undefined> {
    const { sell } = await LocalDatabase.getDB();
    const percent = this.apiFamily.isNewer ? 0 : getOfflineInvoiceUsagePercent(await sell.count());
    this.fullness.set(percent >= 100 ? 'danger' : percent >= 89 ? 'warning' : undefined);
    return this.fullness();
  }

  /**
   * Returns a message for the cashier if the sale can't be made without a network, and `undefined` if it can. Call this
   * method before the customer pays.
   */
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
   * Stores a paid sale in the offline queue, from which the app uploads it later. Also deletes `record`, the stored
   * progress of the payment, because the payment is now complete. `notesOf` returns other data to store with the sale,
   * such as the receipt that still has to be printed.
   *
   * Returns the answer that the back end would have given if the sale had been made online. Returns `undefined` if the
   * sale can't be stored, for example because the device is full. In this case, `record` stays on the device.
   */
  async queueSale(
    record: SaleRecord,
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
   * Updates the stock figures and the last invoice and payment numbers on the device after the back end has stored a
   * sale. Offline sales then continue from these numbers.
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
   * Calculates the data that the device stores for a sale. Call this method before the database transaction that stores
   * the sale. Inside this transaction, reading other tables, such as the promotions, would fail.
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
 * Returns whether the device has loaded new stock figures since the back end stored this sale. If so, the sold products
 * are already subtracted from these figures, and the device must not subtract them again.
 */
async function hasStockSince(database: LocalDatabase, invoice: SaleAnswer['invoice']): Promise<boolean> {
  const cursor = await readSyncCursor(database, ApiConfigKey.ProductApiConfig);
  const storedAt = new Date('completedAt' in invoice ? invoice.completedAt : invoice.createdAt);
  return !!cursor?.updatedAt && storedAt < new Date(cursor.updatedAt);
}
