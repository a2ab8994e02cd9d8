import { inject, Service, signal } from '@angular/core';
import { Store } from '@ngxs/store';
import { ApiConfigKey } from '../../core/app-constants';
import type { InvoiceLimit } from '../../components/offline-mode/offline-mode-component';
import { CommonService } from '../../core/common-service';
import { roundAmount } from '../../core/money/money-helpers';
import { injectText } from '../../core/text/inject-text';
import { SharedState } from '../../state/shared-state';
import type { SaleAnswer, SaleRecord, SaleRequest } from '../request/sale-request';
import { getOfflineInvoiceUsagePercent } from './offline-invoice-limit';
import { PosSellService } from '../../sale/look-ups/pos-sell-service';
import { ProductVariantStoreService } from '../../offline/catalogue/variants/product-variant-store-service';
import type { ConfigRow } from '../../offline/database/database-schema';
import { LocalDatabase } from '../../offline/database/local-database';
import { readSyncCursor } from '../../offline/database/read-sync-cursor';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import type { DeviceSale } from './device-sale';
import { hasRoom } from './has-room';
import { lowerStock } from '../../offline/sales/lower-stock';
import { prepareNewerSale } from './newer-device-sale';
import { OfflineUploadService } from '../../offline/sales/offline-upload-service';
import { type OlderDeviceSale, prepareOlderSale } from './older-device-sale';
import { counterOf, raiseLastNumbers, readLastNumbers, setOfflineOrderNumberStart } from './sale-numbers';
import { toSoldVariant } from './sold-goods';
import { storeSale } from './store-sale';
import { OfflineRefusal, validateOfflineSale } from './validate-offline-sale';

/** Sales that wait on the device until the back end takes them. */
@Service()
export class OfflineSalesService {
  private readonly store = inject(Store);
  private readonly common = inject(CommonService);
  private readonly connection = inject(OnlineOfflineService);
  private readonly variants = inject(ProductVariantStoreService);
  private readonly posSell = inject(PosSellService);
  private readonly uploads = inject(OfflineUploadService);
  private readonly text = injectText();

  private readonly fullness = signal<InvoiceLimit | undefined>(undefined);
  /** As it was when somebody last asked for it. */
  readonly invoiceLimit = this.fullness.asReadonly();

  /** Whether a sale can be made without a network. */
  get isReady(): boolean {
    return this.connection.isOfflineMode && this.fullness() !== 'danger';
  }

  /** Only sales for the older back end have a limit. */
  async getInvoiceLimitDetails(): Promise<InvoiceLimit | undefined> {
    const { sell } = await LocalDatabase.getDB();
    const percent = this.common.checkIsPosReborn() ? 0 : getOfflineInvoiceUsagePercent(await sell.count());
    this.fullness.set(percent >= 100 ? 'danger' : percent >= 89 ? 'warning' : undefined);
    return this.fullness();
  }

  /** Why a sale can't be made without a network, for the cashier; asked before any money moves. */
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
   * Stores a paid sale on the device: its row goes in and the payment's record out in one transaction, with
   * its numbers and its stock. Gives what an online sale is answered; nothing when the record itself has to
   * wait for the back end, such as on a full device.
   */
  async takeOver(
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

  /** Keeps numbers and stock on the device up with a sale that the back end has stored. */
  async followOnlineSale(request: SaleRequest, { number, invoice }: SaleAnswer): Promise<void> {
    try {
      const database = await LocalDatabase.getDB();
      const { config, offlineProductVariants } = database;
      // What can't be reckoned here, the next sync brings.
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
      console.error('The next sync has to bring the device up to date.', error);
    }
    await this.uploads.start();
  }

  private async check(request: SaleRequest): Promise<void> {
    if ((await this.getInvoiceLimitDetails()) === 'danger')
      throw new OfflineRefusal(
        'You reached the maximum allowed offline sales, try to reconnect to complete your sale',
      );
    if (!(await hasRoom(await LocalDatabase.getDB())))
      throw new OfflineRefusal('This device is out of storage. Free up space to go on.');
    const sale = await this.prepare(request);
    if (roundAmount(sale.total) !== request.total)
      throw new OfflineRefusal('The cart has changed, so nothing was charged. Check it and pay again.');
    if (!('invoice' in sale)) return;
    const posSettings = this.store.selectSnapshot(SharedState.getPosSettings);
    const invoice = { ...sale.invoice, payments: request.body.payments ?? [] };
    validateOfflineSale(invoice, sale.goods, posSettings);
  }

  /** Everything that has to be looked up for a sale, so that storing it waits for nothing. */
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
 * Whether a sync has brought the stock that the sale had left: its answer may come much later, after a
 * restart for instance.
 */
async function hasStockSince(database: LocalDatabase, invoice: SaleAnswer['invoice']): Promise<boolean> {
  const cursor = await readSyncCursor(database, ApiConfigKey.ProductApiConfig);
  const storedAt = new Date('completedAt' in invoice ? invoice.completedAt : invoice.createdAt);
  return !!cursor?.updatedAt && storedAt < new Date(cursor.updatedAt);
}
