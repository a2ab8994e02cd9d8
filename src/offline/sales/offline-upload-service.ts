import { inject, Service } from '@angular/core';
import { OFFLINE_SYNC_BATCH_SIZE } from '../../core/app-constants';
import { BackgroundSync } from '../background-sync';
import { MerchantLeftError, type MerchantRun } from '../merchant-run';
import { PosRebornApiService } from '../pos-reborn-api-service';
import { OfflineInvoiceService } from './offline-invoice-service';
import { sendQueue } from './send-queue';

const NAME = 'offline sales';
/** Sales of the newer API family include their receipts, so fewer of them fit into one request. */
const NEWER_BATCH_SIZE = 5;
/** The time after which refused sales are sent again, unless another upload starts earlier. */
const INTERVAL_MS = 600_000;
const MAX_WAIT_MS = 10_000;

/**
 * Uploads the sales that were made offline, with both API families. This runs in the background, so no cashier waits
 * for it.
 */
@Service()
export class OfflineUploadService {
  private readonly older = inject(OfflineInvoiceService);
  private readonly newer = inject(PosRebornApiService);
  private readonly sync = new BackgroundSync(NAME, INTERVAL_MS, (run) => this.upload(run));
  /** Whether the back end has answered for every sale of the last run. */
  private areAllAnswered = true;

  /** Uploads all waiting sales, whichever API family the user has. Does nothing while an upload is in progress. */
  start(): Promise<void> {
    return this.sync.start();
  }

  /**
   * Waits for the upload of offline sales, for at most ten seconds. Call this before copying the back end's stock.
   * Returns `false` if the back end may have received sales for which this device got no answer.
   */
  async waitForUpload(run: MerchantRun): Promise<boolean> {
    await this.start();
    return (await run.whenEnded(NAME, MAX_WAIT_MS)) && this.areAllAnswered;
  }

  private async upload(run: MerchantRun): Promise<void> {
    this.areAllAnswered = false;
    const isOlderSent = await this.syncOfflineSellInvoices(run);
    const isNewerSent = await this.syncOfflineSales(run);
    // This error makes the upload run again soon, with a longer pause after each failure.
    if (!isOlderSent || !isNewerSent) throw new Error('Some offline sales could not be sent.');
    this.areAllAnswered = true;
  }

  private syncOfflineSellInvoices(run: MerchantRun): Promise<boolean> {
    return sendQueue(run, {
      table: run.database.sell,
      batchSize: OFFLINE_SYNC_BATCH_SIZE,
      send: (sales) => this.older.syncOfflineInvoices(sales),
    });
  }

  private syncOfflineSales(run: MerchantRun): Promise<boolean> {
    return sendQueue(run, {
      table: run.database.sales,
      batchSize: NEWER_BATCH_SIZE,
      send: (sales) => this.newer.syncOfflineInvoices(sales),
      prepare: (keys) => this.syncOfflineInvoiceNumbers(run, keys),
    });
  }

  /**
   * Reports the invoice numbers of offline sales to the back end, separately for each shift. Returns the keys of the
   * sales that may be uploaded. If the report fails, the sales of that shift have to wait.
   */
  private async syncOfflineInvoiceNumbers(
    run: MerchantRun,
    keys: readonly string[],
  ): Promise<readonly string[]> {
    const sales: { key: string; shiftId: number; invoiceNumber?: string }[] = [];
    await run.database.sales
      .where(':id')
      .anyOf([...keys])
      .each((sale: NewerSale, { primaryKey: key }) => {
        const { shiftId, offlineData } = sale;
        sales.push({ key, shiftId: Number(shiftId), invoiceNumber: offlineData?.invoiceNumber });
      });
    const shifts = [...Map.groupBy(sales, ({ shiftId }) => shiftId)];
    const announced = await Promise.all(
      shifts.map(async ([shiftId, ofShift]) => {
        const invoiceNumbers = ofShift.flatMap(({ invoiceNumber }) => invoiceNumber ?? []);
        try {
          await run.request(this.newer.syncOfflineInvoiceNumbers({ shiftId, invoiceNumbers }));
          return ofShift.map(({ key }) => key);
        } catch (error) {
          if (error instanceof MerchantLeftError) throw error;
          console.error(`The invoice numbers of shift ${shiftId} can’t be announced; its sales wait.`, error);
          return [];
        }
      }),
    );
    return announced.flat();
  }
}

/** The fields of a sale in the newer queue that are read here. */
interface NewerSale {
  readonly shiftId?: number | null;
  readonly offlineData?: { readonly invoiceNumber: string };
}
